import type * as api from '../api/api.ts';
import type { Field, Fields } from '../frame/data/fields.ts';
import { Model } from '../frame/data/Model.ts';
import { parseDate } from '../locale/parseDate.ts';

export interface ReminderFields {
  /** The task, or the occurrence of an event. */
  itemId: string;
  /** The task, or the event: all occurrences of a series share it. */
  baseId: string;
  type?: api.ItemType;
  summary: string;
  location: string;
  isAllDay: boolean;
  reminderTime?: Date;
  start?: Date;
  /** Of an all-day event: the midnight that begins its last day. */
  end?: Date;
  due?: Date;
}

const read = (value: string | Date | undefined, format: 'iso' | 'isoDate') =>
  typeof value === 'string' ? parseDate(value, format) : value;
const eventTime: Field<Date, ReminderFields> = {
  convert: (value: string | Date | undefined, reminder) => read(value, reminder.get('isAllDay') ? 'isoDate' : 'iso'),
};

/** The reminder of a task or of one occurrence of an event. It is never written: `Alarms.*` change it by its id. */
export class ReminderModel extends Model<ReminderFields> {
  static override readonly idProperty = 'itemId';
  static override readonly fields: Fields<ReminderFields> = {
    itemId: {},
    baseId: { defaultValue: '' },
    type: {},
    summary: { defaultValue: '' },
    location: { defaultValue: '' },
    isAllDay: { defaultValue: false },
    reminderTime: { convert: (value?: string | Date) => read(value, 'iso') },
    start: eventTime,
    end: eventTime,
    due: { convert: (value?: string | Date) => read(value, 'isoDate') },
  };

  // as of the last `splitReminders`
  isRunning = false;
  isUnderMinute = false;
  isMissed = false;

  t_isTypeTask(): boolean {
    return this.get('type') === 'itTask';
  }
}
