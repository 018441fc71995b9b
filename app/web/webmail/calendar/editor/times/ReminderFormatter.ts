import { addDays } from '../../../../ui/dates/days.ts';
import type { ItemReminder } from '../../../common/items/reminderField.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import { minutesBetween } from '../../data/times.ts';

export interface RemindedEvent {
  start: Date;
  reminder: ItemReminder;
}

/** The codes of the reminder list. Zero and positive codes are minutes. */
export const NO_REMINDER = -1;
export const ON_LEAVING = -2;
export const DAY_BEFORE = -10;
/** The codes that remind at nine o'clock, with the number of days before the start. */
export const MORNING_PRESETS: ReadonlyMap<number, number> = new Map([
  [-9, 0],
  [DAY_BEFORE, 1],
  [-11, 2],
  [-12, 7],
]);

const HOUR = 60;
const DAY = 24 * HOUR;
const WEEK = 7 * DAY;

/** Nine o'clock, so many calendar days before the start. */
export function morningBefore(start: Date, days: number): Date {
  const date = addDays(start, -days);
  date.setHours(9, 0, 0, 0);
  return date;
}

export function minutesBeforeStart({ start, reminder }: RemindedEvent): number {
  const { type, date, minutesBeforeStart = 0 } = reminder;
  return type === 'ReminderAbsolute' && date ? Math.round(minutesBetween(date, start)) : minutesBeforeStart;
}

/** The nine o'clock preset that the reminder falls on, if any. */
export function morningCodeOf(event: RemindedEvent): number | undefined {
  const minutes = minutesBeforeStart(event);
  const fits = ([, days]: [number, number]) =>
    minutesBetween(morningBefore(event.start, days), event.start) === minutes;
  return [...MORNING_PRESETS].find(fits)?.[0];
}

/** The texts of reminders, for the editor's list, the read-only display and printing. */
export const ReminderFormatter = {
  /** The presets as pairs of code and text. */
  getStoreReminders(travelTimeIncluded: boolean): [code: number, text: string][] {
    return presets().map(([code, text]) => [
      code,
      code > 0 ? ReminderFormatter.inList(text, travelTimeIncluded) : text,
    ]);
  },

  /** The short text of a preset. */
  getStoreReminderFor(code: number): string | null {
    return presets().find(([one]) => one === code)?.[1] ?? null;
  },

  /** Whether the list has an entry for so many minutes. */
  hasMinutes(minutes: number): boolean {
    return minutes >= 0 && ReminderFormatter.getStoreReminderFor(minutes) !== null;
  },

  /** A duration as an entry of the list. */
  inList(duration: string, travelTimeIncluded: boolean): string {
    return travelTimeIncluded
      ? tr('%1 before leaving', 'calendar', { t_args: [duration] })
      : tr('%1 before event start', 'calendar', {
          t_args: [duration],
          t_comment: '%1 is a duration such as "45 minutes"',
        });
  },

  /** "45 minutes", or with `includeBefore` "45 minutes before". The caller tests whether the reminder is set. */
  getHumanString(event: RemindedEvent, includeBefore = false): string {
    const minutes = minutesBeforeStart(event);
    const code = morningCodeOf(event) ?? (minutes === 0 ? 0 : undefined);
    const preset = code === undefined ? null : ReminderFormatter.getStoreReminderFor(code);
    if (preset) return preset;
    const duration = ReminderFormatter.humanizeMinutes(minutes);
    return includeBefore
      ? tr('%1 before', 'calendar', { t_args: [duration], t_comment: '%1 is a duration such as "45 minutes"' })
      : duration;
  },

  /** In the largest unit that gives a whole number. */
  humanizeMinutes(minutes: number): string {
    if (minutes >= WEEK && minutes % WEEK === 0) return tr('%1 [week|weeks]', 'calendar', counted(minutes / WEEK));
    if (minutes >= DAY && minutes % DAY === 0) return tr('%1 [day|days]', 'calendar', counted(minutes / DAY));
    return ReminderFormatter.humanizeTravelTime(minutes);
  },

  /** In whole hours where possible. */
  humanizeTravelTime(minutes: number): string {
    return minutes >= HOUR && minutes % HOUR === 0
      ? tr('%1 [hour|hours]', 'calendar', counted(minutes / HOUR))
      : tr('%1 [minute|minutes]', 'calendar', counted(minutes));
  },

  isAvailableAsDefault(code: number): boolean {
    return code >= NO_REMINDER;
  },
};

const counted = (count: number) => ({ t_args: [count], t_pluralityBy: Math.abs(count) });

function presets(): [code: number, text: string][] {
  const atNine = { t_args: [formatDate(new Date(2001, 0, 15, 9), 'time')] };
  return [
    [NO_REMINDER, tr('None', 'calendar', { t_comment: 'no reminder is set' })],
    [ON_LEAVING, tr('When I need to leave', 'calendar')],
    [0, tr('On event start', 'calendar')],
    [5, tr('5 minutes', 'calendar')],
    [15, tr('15 minutes', 'calendar')],
    [30, tr('30 minutes', 'calendar')],
    [60, tr('1 hour', 'calendar')],
    [120, tr('2 hours', 'calendar')],
    [240, tr('4 hours', 'calendar')],
    [-9, tr('on the same day at %1', 'calendar', atNine)],
    [DAY_BEFORE, tr('a day before at %1', 'calendar', atNine)],
    [-11, tr('two days before at %1', 'calendar', atNine)],
    [-12, tr('a week before at %1', 'calendar', atNine)],
  ];
}
