import type { DateTime } from '../../../../ui/dates/DateTime.ts';
import { addDays, areSameDays, combineDateAndTime, startOfDay } from '../../../../ui/dates/days.ts';
import { environment } from '../../../../ui/environment.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { region } from '../../../locale/region.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import { addMinutes, type EventTimes, lastDayOf, minutesBetween } from '../../data/times.ts';
import { WORKING_DAY } from '../../days.ts';
import { type EditedEvent, EditorPart, type EditorPartEvents, fillField, type Invalid } from '../EditorPart.ts';
import type { EditorFields } from '../form/fields.ts';
import { isOverNight, isSameRange, settleTimes } from './timeRules.ts';

export interface StartEndEvents extends EditorPartEvents {
  /**
   * The meeting's time has changed: by the user, the all-day switch included, by a drag or on the server. Not raised
   * by `fill`, nor while a field is invalid.
   */
  timechange: [times: EventTimes];
  /** The user has switched the all-day box; `timechange` follows. */
  alldayswitch: [isAllDay: boolean];
}

/** Start, end and the all-day box. */
export class StartEndFields extends EditorPart {
  declare readonly events: StartEndEvents;

  readonly #fields: EditorFields;
  /** As the server holds them. */
  #stored: EventTimes = { start: new Date(0), end: new Date(0), isAllDay: false };
  /** The event is stored as a stay over night. */
  #isStay = false;
  /** The last times that the rules have accepted. */
  #accepted = this.#stored;
  /** The times that come back when all-day is switched off, in minutes since the first and the last day began. */
  #hours = WORKING_DAY;
  /** The minutes by which a clock change has put off the start that was typed. */
  #startDelay = 0;

  constructor(fields: EditorFields) {
    super();
    this.#fields = fields;
    for (const field of [fields.start, fields.end]) {
      this.listen(field, 'change', () => this.commit());
      // Enter saves, but not from a text that is no date or time
      this.listen(field, 'keydown', (_, event) => event.key === 'Enter' && !field.validate() && event.preventDefault());
    }
    this.listen(fields.isAllDay, 'change', (_, isAllDay) => this.#switchAllDay(isAllDay));
  }

  /** Missing while a field is empty or unreadable. The end may lie before the start. */
  getTimes(): EventTimes | undefined {
    const isAllDay = this.#fields.isAllDay.checked;
    const [start, end] = [this.#fields.start.getValue(), this.#fields.end.getValue()];
    if (!start || !end) return undefined;
    return isAllDay ? { start, end, isAllDay } : { start: onUsersClock(start), end: onUsersClock(end), isAllDay };
  }

  setStartEndFields(start: Date, end: Date): void {
    this.#change(inFields({ start, end, isAllDay: this.#fields.isAllDay.checked }));
  }

  fill(event: EditedEvent): void {
    this.#setStored(event);
    this.#hours = WORKING_DAY;
    this.#startDelay = 0;
    this.#show(inFields(this.#stored));
  }

  follow(event: EditedEvent): void {
    const isTouched = this.isChanged();
    this.#setStored(event);
    if (!isTouched && this.isChanged()) this.#change(inFields(this.#stored));
  }

  restore({ start, end, isAllDay = this.#stored.isAllDay }: OccurrenceValues): void {
    if (start && end) this.#change(inFields({ start, end, isAllDay }));
  }

  getValues(): OccurrenceValues & EventTimes {
    const stored = this.#stored;
    // an unchanged time keeps its seconds
    return this.isChanged() || stored.isAllDay ? (this.getTimes() ?? this.#accepted) : stored;
  }

  getChanges(): OccurrenceValues {
    return this.isChanged() ? this.getValues() : {};
  }

  override isChanged(): boolean {
    const times = this.getTimes();
    return !times || !isSameTimes(times, inFields(this.#stored));
  }

  override commit(): void {
    const typed = this.getTimes();
    if (!typed || isSameTimes(typed, this.#accepted)) return;
    if (typed.start.getTime() !== this.#accepted.start.getTime()) {
      this.#startDelay = timeOfDay(typed.start) - timeOfDay(this.#fields.start.timeField.getValue() ?? typed.start);
    }
    this.#change({ ...typed, ...settleTimes(this.#accepted, typed, this.#startDelay, this.#isStay) });
  }

  override validate(): Invalid {
    const { start, end } = this.#fields;
    const count = [start, end].filter((field) => !field.validate()).length;
    const times = this.getTimes();
    if (!times || times.end >= times.start) return { count };
    const { minDate, minTime } = environment.texts.fields;
    if (areSameDays(times.start, times.end))
      end.timeField.markInvalid(minTime.replace('{0}', formatDate(times.start, 'time')));
    else end.dateField.markInvalid(minDate.replace('{0}', formatDate(times.start, 'date')));
    return { count: 1 };
  }

  #setStored({ record: { start, end, isAllDay }, rights }: EditedEvent): void {
    this.#stored = { start, end, isAllDay };
    this.#isStay = !rights.isNew && isOverNight(this.#stored);
    this.#fields.start.dateField.hasPassed = start < startOfDay(getCurrentDate());
  }

  #switchAllDay(isAllDay: boolean): void {
    const shown = (name: 'start' | 'end') => {
      const { dateField, timeField } = this.#fields[name];
      const accepted = this.#accepted[name];
      return combineDateAndTime(dateField.getValue() ?? accepted, timeField.getValue() ?? accepted);
    };
    const [start, end] = [shown('start'), shown('end')];
    const [first, last] = [startOfDay(start), lastDayOf({ start, end, isAllDay: !isAllDay })];
    if (isAllDay) this.#hours = { from: minutesBetween(first, start), to: minutesBetween(last, end) };
    const { from, to } = isAllDay ? { from: 0, to: 0 } : this.#hours;
    this.fire('alldayswitch', isAllDay);
    this.#change({ start: addMinutes(first, from), end: addMinutes(last, to), isAllDay });
  }

  #change(times: EventTimes): void {
    const isNew = !isSameTimes(times, this.#accepted);
    this.#show(times);
    if (!isNew) return;
    this.fire('timechange', times);
    this.notifyChange();
  }

  #show(times: EventTimes): void {
    const { start, end, isAllDay } = this.#fields;
    this.#accepted = times;
    fillField(isAllDay, times.isAllDay);
    showIn(start, times.start, times.isAllDay);
    showIn(end, times.end, times.isAllDay);
    end.dateField.countsFrom = times.start; // from 7/15 until "2"
    end.timeField.countsFrom = this.#firstEnd(times);
    end.timeField.setListStart(areSameDays(times.start, times.end) ? times.start : null);
  }

  /**
   * From when on an end counts that is typed without AM or PM: from 2 PM until "3:30". A stay over night has no such start,
   * and the time that is nearer to its present end is meant.
   */
  #firstEnd({ start, end }: EventTimes): Date | undefined {
    if (this.#isStay && !areSameDays(start, end)) return addMinutes(end, -6 * 60);
    return end < addDays(start, 1) ? start : undefined;
  }
}

function showIn(field: DateTime, value: Date, isAllDay: boolean): void {
  field.timeField.setVisible(!isAllDay);
  field.clearInvalid();
  const time = field.timeField.getValue();
  // a time that a clock change skips has the value of a later one
  if (field.getValue()?.getTime() === value.getTime() && time && timeOfDay(time) === timeOfDay(value)) return;
  field.setValue(value);
  // Tab has brought the user here already, and the next key must still replace the text
  for (const half of [field.dateField, field.timeField]) if (half.input === document.activeElement) half.selectText();
}

/** A time that a clock change skips becomes the one that the clock shows then. */
function onUsersClock(typed: Date): Date {
  const { zone } = region();
  return zone.toWall(zone.toInstant(typed));
}

/** In minutes. */
const timeOfDay = (date: Date) => date.getHours() * 60 + date.getMinutes();

/** As the fields show them: without seconds, and without the time of day for an all-day event. */
function inFields({ start, end, isAllDay }: EventTimes): EventTimes {
  const cut = (date: Date) => (isAllDay ? startOfDay(date) : combineDateAndTime(date, date));
  return { start: cut(start), end: cut(end), isAllDay };
}

const isSameTimes = (one: EventTimes, other: EventTimes) => one.isAllDay === other.isAllDay && isSameRange(one, other);
