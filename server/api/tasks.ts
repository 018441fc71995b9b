/*
 * Defines the task as a kind of item: how it is seeded, listed by column, turned into a record for
 * the client, changed from a request and written as an iCalendar file. `itemMethods` builds the
 * request handlers from that definition, and the `Tasks` methods only pass their parameters on.
 * Due days are kept free of any zone and reminders as moments, so the reader's zone comes in only
 * when a record is made or a request is read.
 */
import { ErrorCodeNotPermitted } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { seedTasks } from '../data/tasks.ts';
import { component, date, escapeText, utcTime, writeCalendar } from '../files/icalendar.ts';
import { type Content, type Item, idOf } from '../world/item.ts';
import { fromWall, readStamp, writeStamp } from '../world/zone.ts';
import type { Methods } from './call.ts';
import { ServerError } from './errors.ts';
import { fieldsGiven, itemMethods, type RecordKind } from './items.ts';

export interface StoredTask extends Item {
  summary: string;
  description: string;
  location: string;
  /** Independent of each other: the client writes both. */
  status: ApiEnum<'tasks.TaskStatus'>;
  done: number;
  priority: ApiEnum<'PriorityType'>;
  sortOrder: number;
  isPrivate: boolean;
  /** A day, the same in every zone: its digits as if they were UTC. */
  due: number | undefined;
  /** A moment; none while no reminder is set. */
  remindAt: number | undefined;
}

/**
 * Upper limits that `readChanges` enforces; both fields start at 0, and sortOrder ends at
 * 2147483647, the largest signed 32-bit integer.
 */
const LARGEST = { done: 100, sortOrder: 2 ** 31 - 1 };
/**
 * Statuses without an entry are written as NEEDS-ACTION by `toFile`.
 */
const STATUS_NAMES: Partial<Record<StoredTask['status'], string>> = {
  tsCompleted: 'COMPLETED',
  tsInProgress: 'IN-PROCESS',
};

/** Midnight of the due day in the reader's zone; empty without one. */
export const dueStamp = ({ due }: StoredTask, zone: string) =>
  due === undefined ? '' : writeStamp(fromWall(due, zone), zone);

export const taskKind: RecordKind<StoredTask, ApiRecord<'Task'>> = {
  folderType: 'FTask',
  seed: seedTasks,

  columns: {
    summary: (task) => task.summary,
    location: (task) => task.location,
    status: (task) => task.status,
    done: (task) => task.done,
    priority: (task) => task.priority,
  },

  toRecord(task, call) {
    const { summary, description, location, status, done, priority, sortOrder, isPrivate, remindAt } = task;
    const zone = call.account.timeZone;
    return {
      access: call.mayChange(task) ? 'EAccessCreator' : 'EAccessReadOnly',
      ...{ summary, location, description, status, done, priority, sortOrder, isPrivate },
      start: '',
      due: dueStamp(task, zone),
      end: '',
      attendees: [],
      reminder:
        remindAt === undefined
          ? { isSet: false }
          : { isSet: true, type: 'ReminderAbsolute', date: writeStamp(remindAt, zone) },
      isCancelled: false,
    };
  },

  defaults: () => ({
    summary: '',
    description: '',
    location: '',
    status: 'tsNotStarted',
    done: 0,
    priority: 'Normal',
    sortOrder: 0,
    isPrivate: false,
    due: undefined,
    remindAt: undefined,
  }),

  readChanges(given, { account }) {
    const { due, reminder } = given;
    const changes: Partial<Content<StoredTask>> = fieldsGiven(given, [
      'summary',
      'description',
      'location',
      'status',
      'done',
      'priority',
      'sortOrder',
      'isPrivate',
    ]);
    // A field that the request leaves out counts as 0 here and so passes; done accepts 0 and 100
    // but refuses -1 and 101.
    for (const name of ['done', 'sortOrder'] as const) {
      const value = given[name] ?? 0;
      if (value < 0 || value > LARGEST[name]) throw refusal(String(value));
    }
    // Left out, the due day adds no change; empty, it becomes undefined. Otherwise only the first
    // eight characters count, read as UTC so that the user's zone can't shift the day.
    if (due !== undefined) changes.due = due ? needTime(due.slice(0, 8), 'UTC') : undefined;
    // Unlike the due day, a reminder is a moment, so its text is read in the account's zone; null
    // or a reminder that isn't set gives undefined.
    if (reminder !== undefined)
      changes.remindAt = reminder?.isSet ? needTime(reminder.date ?? '', account.timeZone) : undefined;
    return changes;
  },

  toFile(task, _, { clock }) {
    const { summary, description, location, due, remindAt } = task;
    // The trigger is an absolute time in UTC, since a reminder is kept as a moment and not as a
    // distance from the due day.
    const alarm = (time: number) =>
      component('VALARM', ['ACTION:DISPLAY', 'DESCRIPTION:Reminder', `TRIGGER;VALUE=DATE-TIME:${utcTime(time)}`]);
    const todo = component('VTODO', [
      `UID:${escapeText(idOf(task))}`,
      `DTSTAMP:${utcTime(clock.now())}`,
      `SUMMARY:${escapeText(summary)}`,
      description && `DESCRIPTION:${escapeText(description)}`,
      location && `LOCATION:${escapeText(location)}`,
      due !== undefined && `DUE;VALUE=DATE:${date(due)}`,
      `STATUS:${STATUS_NAMES[task.status] ?? 'NEEDS-ACTION'}`,
      `PERCENT-COMPLETE:${task.done}`,
      ...(remindAt === undefined ? [] : alarm(remindAt)),
    ]);
    // A task without a summary is named task.ics.
    return { name: `${summary || 'task'}.ics`, contentType: 'text/calendar', content: writeCalendar(todo) };
  },
};

const { get, getById, create, set, remove, copy } = itemMethods(taskKind);

export const tasks: Methods = {
  'Tasks.get': get,
  'Tasks.getById': getById,
  'Tasks.create': (call, params) => create(call, params.tasks),
  'Tasks.set': (call, params) => set(call, params.tasks),
  'Tasks.remove': remove,
  'Tasks.copy': copy,
};

/** A date of a request; a text that is none refuses the write. */
export function needTime(text: string, zone: string): number {
  const time = readStamp(text, zone);
  // Compared with undefined, because a time of 0 is a valid number and must pass.
  if (time === undefined) throw refusal(text);
  return time;
}

const refusal = (value: string) => new ServerError(ErrorCodeNotPermitted, "Value '%1' cannot be set.", value);
