export const enums = {
  'tasks.TaskStatus': ['tsNotStarted', 'tsCompleted', 'tsInProgress', 'tsWaiting', 'tsDeferred'],
} as const;

export const searchFields = [
  'messageId',
  'summary',
  'location',
  'due',
  'start',
  'end',
  'reminder',
  'status',
  'rule',
  'attendees',
  'done',
  'priority',
  'receiveDate',
  'modifiedDate',
] as const;

export const records = {
  Task: {
    id: 'string',
    folderId: 'string',
    watermark: 'int',
    access: 'calendars.EventAccess',
    summary: 'string',
    location: 'string',
    description: 'string',
    status: 'tasks.TaskStatus',
    start: 'date',
    due: 'date',
    end: 'date',
    /** Per cent. */
    done: 'int',
    priority: 'PriorityType',
    rule: 'RecurrenceRule',
    attendees: 'Attendee[]',
    reminder: 'Reminder',
    /** The user's own order, ascending, up to 2^31 - 1. */
    sortOrder: 'int',
    isPrivate: 'boolean',
    isCancelled: 'boolean',
  },
} as const;

export const methods = {
  'Tasks.get': {
    input: { folderIds: 'string[]', query: 'SearchQuery?' },
    output: { list: 'Task[]', totalItems: 'int' },
  },
  'Tasks.getById': { input: { ids: 'string[]' }, output: { errors: 'Error[]?', result: 'Task[]' } },
  'Tasks.remove': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Tasks.copy': {
    input: { ids: 'string[]', folder: 'string' },
    output: { errors: 'Error[]?', result: 'CreateResult[]' },
  },
  'Tasks.create': { input: { tasks: 'Task[]' }, output: { errors: 'Error[]?', result: 'CreateResult[]' } },
  /** Another `folderId` moves the task. */
  'Tasks.set': { input: { tasks: 'Task[]' }, output: { errors: 'Error[]?', result: 'SetResult[]' } },
  'Tasks.move': {
    input: { ids: 'string[]', folder: 'string' },
    output: { errors: 'Error[]?', result: 'CreateResult[]' },
  },
} as const;
