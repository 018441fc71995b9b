/** Events, their single occurrences, reminders and availability. */
export const enums = {
  'calendars.FreeBusyStatus': ['Busy', 'Tentative', 'Free', 'OutOfOffice', 'NotAvailable'],
  'calendars.EventLabel': [
    'None',
    'Important',
    'Business',
    'Personal',
    'Vacation',
    'MustAttend',
    'TravelRequired',
    'NeedsPreparation',
    'BirthDay',
    'Anniversary',
    'PhoneCall',
  ],
  'calendars.AttendeeRole': [
    'RoleOrganizer',
    'RoleRequiredAttendee',
    'RoleOptionalAttendee',
    'RoleRoom',
    'RoleEquipment',
  ],
  'calendars.PartStatus': ['PartNotResponded', 'PartAccepted', 'PartDeclined', 'PartDelegated', 'PartTentative'],
  'calendars.ReminderType': ['ReminderRelative', 'ReminderAbsolute'],
  'calendars.FrequencyType': ['Daily', 'Weekly', 'Monthly', 'Yearly'],
  'calendars.EndByType': ['ByRecurrenceNever', 'ByRecurrenceDate'],
  'calendars.EventAccess': ['EAccessCreator', 'EAccessInvitee', 'EAccessReadOnly'],
  'events.EventUpdateType': ['EUpdateRequest', 'EUpdateReply', 'EUpdateCancel'],
  'events.EventActionType': [
    'EActionCreate',
    'EActionChangedTime',
    'EActionChangedSummary',
    'EActionChangedLocation',
    'EActionChangedDescription',
  ],
  'occurrences.ModificationType': ['modifyAll', 'modifyThis', 'modifyAllFollowing', 'modifyMasterEvent'],
} as const;

export const eventSearchFields = [
  'QUICKSEARCH',
  'uid',
  'summary',
  'location',
  'start',
  'end',
  'reminder',
  'attendees',
  'organizer',
  'isAllDay',
  'hasReminder',
  'rule',
] as const;

export const occurrenceSearchFields = [...eventSearchFields, 'searchTime'] as const;

/** What an event and each of its occurrences say. */
const appointment = {
  access: 'calendars.EventAccess',
  summary: 'string',
  location: 'string',
  description: 'string',
  descriptionHtml: 'string',
  label: 'calendars.EventLabel',
  categories: 'string[]',
  start: 'date',
  end: 'date',
  travelMinutes: 'int',
  freeBusy: 'calendars.FreeBusyStatus',
  isPrivate: 'boolean',
  isAllDay: 'boolean',
  priority: 'PriorityType',
  rule: 'RecurrenceRule',
  attendees: 'Attendee[]',
  reminder: 'Reminder',
} as const;

export const records = {
  PartStatusResponse: { status: 'calendars.PartStatus', message: 'string' },
  Attendee: {
    displayName: 'string',
    emailAddress: 'string',
    role: 'calendars.AttendeeRole',
    isNotified: 'boolean',
    partStatus: 'calendars.PartStatus',
    proposedStartTime: 'date',
    proposedEndTime: 'date',
  },
  Reminder: { isSet: 'boolean', type: 'calendars.ReminderType', minutesBeforeStart: 'int', date: 'date' },
  EndBy: { type: 'calendars.EndByType', date: 'date' },
  PreciseBy: {
    /** 0 Sunday to 6 Saturday. */
    byDay: 'int[]',
    /** From 1; -1 is the last day of the month. */
    byMonthDay: 'int[]',
    /** From 1. */
    byMonth: 'int[]',
    /** Which of the matching days of the period: 1 to 4, or -1 for the last. */
    byPosition: 'int[]',
    byInterval: 'int',
  },
  /** `isSet` false stands alone. */
  RecurrenceRule: {
    isSet: 'boolean',
    frequency: 'calendars.FrequencyType',
    endBy: 'EndBy',
    preciseBy: 'PreciseBy',
  },
  /** A reminder of an occurrence (`start`, `end`) or of a task (`due`); `baseId` is the event or the task. */
  Alarm: {
    type: 'ItemType',
    itemId: 'string',
    baseId: 'string',
    summary: 'string',
    location: 'string',
    start: 'date',
    end: 'date',
    due: 'date',
    isAllDay: 'boolean',
    reminderTime: 'date',
  },
  /** A whole series, with its rule. */
  Event: {
    id: 'string',
    folderId: 'string',
    watermark: 'int',
    ...appointment,
    isCancelled: 'boolean',
    attachments: 'Attachment[]',
  },
  /** An invitation, answer or cancellation that waits in the calendar's inbox. */
  EventUpdate: {
    id: 'string',
    eventId: 'string',
    eventFolderId: 'string',
    occurrenceId: 'string',
    isException: 'boolean',
    seqNumber: 'int',
    isObsolete: 'boolean',
    deliveryTime: 'date',
    type: 'events.EventUpdateType',
    summary: 'string',
    location: 'string',
    start: 'date',
    end: 'date',
    /** The end of the whole series; empty when it never ends. */
    totalEnd: 'date',
    /** In a reply: the attendee's comment. */
    description: 'string',
    attendee: 'Attendee',
    actions: 'events.EventActionType[]',
  },
  /** One instance of an event. */
  Occurrence: {
    id: 'string',
    eventId: 'string',
    folderId: 'string',
    watermark: 'int',
    ...appointment,
    /** Changed apart from its series. */
    isException: 'boolean',
    hasReminder: 'boolean',
    isRecurrent: 'boolean',
    isCancelled: 'boolean',
    seqNumber: 'int',
    /** On a write: how much of the series it is meant for. */
    modification: 'occurrences.ModificationType',
    attachments: 'Attachment[]',
  },
  FreeBusyInterval: { status: 'calendars.FreeBusyStatus', start: 'date', end: 'date' },
} as const;

export const methods = {
  'Alarms.dismiss': { input: { itemIds: 'string[]' }, output: { errors: 'Error[]?' } },
  'Alarms.get': { input: { since: 'date', until: 'date' }, output: { list: 'Alarm[]' } },
  'Alarms.set': { input: { nextTime: 'date', itemIds: 'string[]' }, output: { errors: 'Error[]?' } },

  'Events.get': {
    input: { ids: 'string[]', query: 'SearchQuery?' },
    output: { list: 'Event[]', totalItems: 'int' },
  },
  'Events.getById': { input: { id: 'string' }, output: { result: 'Event' } },
  'Events.getEventUpdates': {
    input: { ids: 'string[]' },
    output: { errors: 'Error[]?', eventUpdates: 'EventUpdate[]' },
  },
  'Events.getEventUpdateList': { input: {}, output: { eventUpdates: 'EventUpdate[]' } },
  'Events.getSharedEventUpdateList': {
    input: { mailboxIds: 'string[]' },
    output: { errors: 'Error[]?', eventUpdates: 'EventUpdate[]' },
  },
  'Events.remove': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Events.removeEventUpdates': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Events.copy': {
    input: { ids: 'string[]', folder: 'string' },
    output: { errors: 'Error[]?', result: 'CreateResult[]' },
  },
  'Events.create': { input: { events: 'Event[]' }, output: { errors: 'Error[]?', result: 'CreateResult[]' } },
  'Events.createFromAttachment': { input: { attachmentId: 'string' }, output: { result: 'CreateResult' } },
  'Events.set': { input: { events: 'Event[]' }, output: { errors: 'Error[]?', result: 'SetResult[]' } },
  'Events.move': {
    input: { ids: 'string[]', folder: 'string' },
    output: { errors: 'Error[]?', result: 'CreateResult[]' },
  },

  'Occurrences.get': {
    input: { folderIds: 'string[]', query: 'SearchQuery?' },
    output: { list: 'Occurrence[]', totalItems: 'int' },
  },
  'Occurrences.getById': { input: { ids: 'string[]' }, output: { errors: 'Error[]?', result: 'Occurrence[]' } },
  'Occurrences.getFromAttachment': { input: { attachmentId: 'string' }, output: { result: 'Occurrence' } },
  /** Each entry needs `id` and `modification` only. */
  'Occurrences.remove': { input: { occurrences: 'Occurrence[]' }, output: { errors: 'Error[]?' } },
  'Occurrences.set': {
    input: { occurrences: 'Occurrence[]' },
    output: { errors: 'Error[]?', result: 'SetResult[]' },
  },
  /** `id` is an occurrence, or the event for the whole series. */
  'Occurrences.setPartStatus': { input: { id: 'string', response: 'PartStatusResponse' }, output: {} },

  /** One list of intervals for each address, in the order of the addresses. */
  'FreeBusy.get': {
    input: { userAddresses: 'string[]', start: 'date', end: 'date' },
    output: { list: 'FreeBusyInterval[][]' },
  },
} as const;
