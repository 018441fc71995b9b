import type * as api from '../../api/api.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { parseDate } from '../../locale/parseDate.ts';

export type ItemReminder = Omit<api.Reminder, 'date'> & { date?: Date };

/**
 * The reminder of an event or task. It keeps only what counts for its type: the server sends the other members, too, and
 * with them a reminder that the user has just saved would look like one that others have changed.
 */
export const reminderField = {
  defaultValue: { isSet: false },

  convert(given: api.Reminder | ItemReminder | null): ItemReminder {
    if (!given?.isSet) return { isSet: false };
    const { type, minutesBeforeStart } = given;
    const date = (typeof given.date === 'string' ? parseDate(given.date, 'iso') : given.date) ?? undefined;
    return { isSet: true, type, ...(type === 'ReminderAbsolute' && date ? { date } : { minutesBeforeStart }) };
  },

  deconvert: ({ date, ...reminder }: ItemReminder) =>
    date ? { ...reminder, date: formatDate(date, 'iso') } : reminder,
};
