// Between a stored reminder and the entries of the editor's reminder list.

import type { ItemReminder } from '../../../common/items/reminderField.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import { minutesBetween } from '../../data/times.ts';
import {
  MORNING_PRESETS,
  morningBefore,
  morningCodeOf,
  NO_REMINDER,
  ON_LEAVING,
  type RemindedEvent,
  ReminderFormatter,
} from './ReminderFormatter.ts';

/** A stored reminder that fits no preset. It is no number, so that it can't be taken for one of the codes. */
export type CustomReminder = { readonly date: Date } | { readonly minutes: number; readonly addsTravel: boolean };
export type ReminderChoice = number | CustomReminder;

export interface ReminderContext {
  start: Date;
  travelMinutes: number;
  isRepeating: boolean;
}

export function choiceOf(event: RemindedEvent & { travelMinutes: number; isAllDay: boolean }): ReminderChoice {
  const { reminder, travelMinutes, isAllDay } = event;
  if (!reminder.isSet) return NO_REMINDER;
  // A date that falls on no nine o'clock preset is kept as it is.
  if (reminder.type === 'ReminderAbsolute' && reminder.date) return morningCodeOf(event) ?? { date: reminder.date };

  const stored = reminder.minutesBeforeStart ?? 0;
  const beforeLeaving = stored - travelMinutes;
  // Stored 30 with 30 minutes of travel. Without travel the difference is 0 as well, but means the
  // event's start.
  if (beforeLeaving === 0 && travelMinutes > 0 && !isAllDay) return ON_LEAVING;
  if (stored === 0) return 0;
  // Stored 20 with 30 minutes of travel gives -10, the code of a preset; `hasMinutes` turns
  // negative numbers down.
  if (ReminderFormatter.hasMinutes(beforeLeaving)) return beforeLeaving;
  // Stored 50 with 30 minutes of travel becomes 20 plus travel and follows later changes of it.
  // Stored 20 stays 20 without travel.
  const addsTravel = beforeLeaving >= 1;
  // For a start at 10:00, a stored 1500 minutes is nine o'clock the day before.
  return morningCodeOf(event) ?? { minutes: addsTravel ? beforeLeaving : stored, addsTravel };
}

export function reminderOf(
  choice: ReminderChoice,
  { start, travelMinutes, isRepeating }: ReminderContext,
): ItemReminder {
  // a fixed date would remind of one occurrence only
  const at = (date: Date): ItemReminder =>
    isRepeating ? relative(Math.round(minutesBetween(date, start))) : { isSet: true, type: 'ReminderAbsolute', date };

  // Has to precede the comparisons with codes, which hold for numbers only.
  if (typeof choice !== 'number') {
    return 'date' in choice ? at(choice.date) : relative(choice.minutes + (choice.addsTravel ? travelMinutes : 0));
  }
  if (choice === NO_REMINDER) return { isSet: false };
  // Without travel this stores 0, which `choiceOf` reads back as "On event start".
  if (choice === ON_LEAVING) return relative(travelMinutes);
  const days = MORNING_PRESETS.get(choice);
  if (days !== undefined) return at(morningBefore(start, days));
  // "15 minutes" with 30 minutes of travel is stored as 45, but "On event start" leaves travel
  // out.
  return relative(choice === 0 ? 0 : choice + travelMinutes);
}

export function customText(custom: CustomReminder, hasTravel: boolean): string {
  if ('date' in custom) {
    return tr('on %1 at %2', 'calendar', {
      t_args: [formatDate(custom.date, 'date'), formatDate(custom.date, 'time')],
      t_comment: 'when to be reminded: a date and a time',
    });
  }
  // The text speaks of leaving only if the minutes exclude the travel time and there is some.
  return ReminderFormatter.inList(ReminderFormatter.humanizeMinutes(custom.minutes), hasTravel && custom.addsTravel);
}

/** The code under which the choice can be stored as the default of new events. */
export function defaultCodeOf(choice: ReminderChoice): number | undefined {
  // Lets through minutes and "None", but no code below -1.
  if (typeof choice === 'number') return ReminderFormatter.isAvailableAsDefault(choice) ? choice : undefined;
  // A fixed date belongs to one event and has no code.
  return 'minutes' in choice && choice.minutes > 0 ? choice.minutes : undefined;
}

const relative = (minutesBeforeStart: number): ItemReminder => ({
  isSet: true,
  type: 'ReminderRelative',
  minutesBeforeStart,
});
