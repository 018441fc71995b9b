import { areSameDays } from '../../../../ui/dates/days.ts';
import type * as api from '../../../api/api.ts';
import type { DateFormat } from '../../../locale/formatDate.ts';
import type { EventRule } from '../../data/occurrenceFields.ts';
import { ALL_DAYS, hasSameNumbers, isWorkdays, type RuleDetail, WORKDAYS } from '../../data/ruleDetail.ts';
import { ruleSentence } from './ruleSentence.ts';

export interface RuleEnd {
  readonly type: api.EndByType;
  /** The last day of the series. */
  readonly date: Date | undefined;
}

/** The repeat rule of an event, with every missing member filled in. It never changes: another rule is another object. */
export class RecurrenceRule {
  static readonly WORKDAYS = WORKDAYS;

  readonly frequency: api.FrequencyType;
  readonly endBy: RuleEnd;
  readonly preciseBy: RuleDetail;
  /** The custom-repeat form can express it. Any other rule is shown as "Other" and left as it is. */
  readonly isCompatible: boolean;
  readonly #isSet: boolean;

  constructor({ isSet = false, frequency, endBy, preciseBy }: EventRule = {}) {
    this.#isSet = isSet;
    this.frequency = frequency ?? 'Daily';
    this.endBy = { type: endBy?.type ?? 'ByRecurrenceNever', date: endBy?.date };
    this.preciseBy = {
      byDay: [...(preciseBy?.byDay ?? [])],
      byInterval: preciseBy?.byInterval ?? 1,
      byMonth: [...(preciseBy?.byMonth ?? [])],
      byMonthDay: [...(preciseBy?.byMonthDay ?? [])],
      byPosition: [...(preciseBy?.byPosition ?? [])],
    };
    this.isCompatible = !isSet || isCompatible(this.frequency, this.preciseBy);
  }

  isSet(): boolean {
    return this.#isSet;
  }

  isOnWorkdays(): boolean {
    return this.#isSet && isWorkdays(this.preciseBy.byDay);
  }

  /** The last day of a series that ends. */
  get lastDay(): Date | undefined {
    return this.#isSet && this.endBy.type === 'ByRecurrenceDate' ? this.endBy.date : undefined;
  }

  /** The detail in the terms of the form, where a month's last day is the last of all seven weekdays. */
  get shownDetail(): RuleDetail {
    const { byDay, byMonth, byMonthDay, byPosition } = this.preciseBy;
    const isLastDay =
      this.frequency === 'Monthly' && hasSameNumbers(byMonthDay, [-1]) && areEmpty(byDay, byMonth, byPosition);
    return isLastDay ? { ...this.preciseBy, byMonthDay: [], byDay: ALL_DAYS, byPosition: [-1] } : this.preciseBy;
  }

  /** "every 2 weeks on Tuesday until 13/05/2015"; empty for a plain rule without its frequency, null for an unset one. */
  humanize(includeFreq = false, suppressEndDate = false, dateFormat: DateFormat = 'date'): string | null {
    if (!this.#isSet) return null;
    const { frequency, preciseBy, isCompatible } = this;
    const lastDay = suppressEndDate ? undefined : this.lastDay;
    return ruleSentence({ frequency, preciseBy, isCompatible, lastDay }, includeFreq, dateFormat);
  }

  /**
   * Two rules that the form can't express count as the same, since the user can't have changed one into the other. Nor
   * are days of the month compared: the form takes them from the event's start.
   */
  equals(other: RecurrenceRule | undefined, ignoreTime = false): boolean {
    if (!other) return false;
    if ((!this.#isSet && !other.#isSet) || (!this.isCompatible && !other.isCompatible)) return true;
    if (this.#isSet !== other.#isSet || this.frequency !== other.frequency) return false;
    if (this.endBy.type !== other.endBy.type || !isSameEnd(this.endBy.date, other.endBy.date, ignoreTime)) return false;
    const [mine, theirs] = [this.shownDetail, other.shownDetail];
    const lists = ['byDay', 'byMonth', 'byPosition'] as const;
    return mine.byInterval === theirs.byInterval && lists.every((name) => hasSameNumbers(mine[name], theirs[name]));
  }

  /** What is saved with the event. A series ends at 23:59 of its last day. */
  asJson(): EventRule {
    if (!this.#isSet) return { isSet: false };
    const { type, date } = this.endBy;
    const { byDay, byInterval, byMonth, byMonthDay, byPosition } = this.preciseBy;
    return {
      isSet: true,
      frequency: this.frequency,
      endBy: { type, date: date && lastMinuteOf(date) },
      preciseBy: {
        byDay: [...byDay],
        byInterval,
        byMonth: [...byMonth],
        byMonthDay: [...byMonthDay],
        byPosition: [...byPosition],
      },
    };
  }
}

export function lastMinuteOf(day: Date): Date {
  const end = new Date(day);
  end.setHours(23, 59, 0, 0);
  return end;
}

function isCompatible(frequency: api.FrequencyType, detail: RuleDetail): boolean {
  const { byDay, byInterval, byMonth, byMonthDay, byPosition } = detail;
  switch (frequency) {
    case 'Daily':
      return byInterval === 1 && areEmpty(byMonthDay, byMonth, byPosition) && (areEmpty(byDay) || isWorkdays(byDay));
    case 'Weekly':
      return areEmpty(byMonthDay, byMonth, byPosition);
    case 'Monthly':
      if (areEmpty(byMonth, byDay, byPosition)) return byMonthDay.length <= 1;
      if (!areEmpty(byMonth, byMonthDay) || byPosition.length !== 1) return false;
      return byDay.length === 1 ? [1, 2, 3, 4, -1].includes(byPosition[0]) : byDay.length === 7 || isWorkdays(byDay);
    case 'Yearly':
      return byInterval === 1 && areEmpty(byDay, byPosition, byMonth);
    default:
      return false;
  }
}

const areEmpty = (...lists: (readonly number[])[]) => lists.every((list) => list.length === 0);

function isSameEnd(one: Date | undefined, other: Date | undefined, ignoreTime: boolean): boolean {
  if (!one || !other) return one === other;
  return ignoreTime ? areSameDays(one, other) : one.getTime() === other.getTime();
}
