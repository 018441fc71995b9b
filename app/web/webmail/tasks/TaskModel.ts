import type * as api from '../api/api.ts';
import { type ItemReminder, reminderField } from '../common/items/reminderField.ts';
import type { Fields } from '../frame/data/fields.ts';
import { Model } from '../frame/data/Model.ts';
import { formatDate } from '../locale/formatDate.ts';
import { parseDate } from '../locale/parseDate.ts';
import { TaskProxy } from './TaskProxy.ts';

/** The client has no percentages between open and completed. */
export type Done = 0 | 100;

export interface TaskFields {
  id: string;
  folderId?: string;
  done: Done;
  /** Kept as received until the user completes or reopens the task. */
  status: api.TaskStatus;
  summary: string;
  description: string;
  due?: Date;
  reminder: ItemReminder;
  /** The user's own order, lowest first. */
  sortOrder: number;
  access: api.EventAccess;
  location?: string;
  start?: Date;
  end?: Date;
  watermark?: number;
}

const toDate = (value?: string | Date) => (typeof value === 'string' ? parseDate(value, 'iso') : value) ?? undefined;
const toDay = (value?: string | Date) => (typeof value === 'string' ? parseDate(value, 'isoDate') : value) ?? undefined;

export class TaskModel extends Model<TaskFields> {
  static override readonly fields: Fields<TaskFields> = {
    id: { defaultValue: '' },
    folderId: {},
    done: { defaultValue: 0, convert: (done: number) => (done >= 100 ? 100 : 0) },
    status: { defaultValue: 'tsNotStarted' },
    summary: { defaultValue: '' },
    description: { defaultValue: '' },
    // no date goes out as the empty text: `undefined` would vanish from the request
    due: { convert: toDay, deconvert: (due?: Date) => formatDate(due, 'iso') },
    reminder: {
      ...reminderField,
      // other programs may call it relative, but a task has only the moment
      convert: (given: api.Reminder | ItemReminder | null) =>
        reminderField.convert(given?.date ? { ...given, type: 'ReminderAbsolute' } : given),
    },
    sortOrder: { defaultValue: 0 },
    access: { defaultValue: 'EAccessCreator', persist: false },
    location: { persist: false },
    start: { persist: false, convert: toDate },
    end: { persist: false, convert: toDate },
    watermark: { persist: false },
  };

  protected static override createProxy(): TaskProxy {
    return new TaskProxy(TaskModel);
  }

  get folderId(): string | undefined {
    return this.get('folderId');
  }

  t_isDone(): boolean {
    return this.get('done') === 100;
  }
}

/** The fields that change together when a task is completed or reopened. Reopening restores no reminder. */
export function stateOf(done: Done): Partial<TaskFields> {
  return done === 100 ? { done, status: 'tsCompleted', reminder: { isSet: false } } : { done, status: 'tsNotStarted' };
}
