import { environment } from '../environment.ts';
import { ListField, type ListFieldEvents } from '../fields/ListField.ts';
import type { PickerConfig } from '../fields/PickerField.ts';
import { type ListRecord, MemoryList } from '../lists/ListData.ts';
import { RowSelectionModel } from '../lists/RowSelectionModel.ts';
import { RowView } from '../lists/RowView.ts';
import { html } from '../render.ts';
import { readTypedTime } from './typedDates.ts';

export interface TimeFieldEvents extends ListFieldEvents<Date | null> {
  /** The user has picked a time from the list, perhaps the present one again. */
  select: [field: TimeField, time: Date];
}

/** A date of which only the time is used, or a text such as "17:30". */
export type TimeLimit = Date | string | null | undefined;

export interface TimeFieldConfig extends PickerConfig<Date | null> {
  minTime?: TimeLimit;
  maxTime?: TimeLimit;
}

interface TimeRow extends ListRecord {
  /** Since midnight. */
  readonly minutes: number;
}

const STEP = 30; // minutes
const DAY = 24 * 60;
/** Where the list of an empty field opens, and what a date without a time gets. */
export const DEFAULT_TIME = timeAt(9 * 60);

/** A time of day, typed or picked. Only the hours and minutes of its value are used; `null` while it is empty. */
export class TimeField extends ListField<Date | null, TimeRow> {
  static override readonly alias: string = 'timefield';
  static override readonly cls: string = 'field pickerField timeField';
  declare readonly events: TimeFieldEvents;

  protected override readonly readsText = true;
  /** A time that is typed without AM or PM, where the clock has them, is the first such time from this one on. */
  countsFrom: Date | undefined;
  readonly #list = this.own(new MemoryList<TimeRow>());
  #min: number;
  #max: number;
  #listStart = 0;

  constructor(config: TimeFieldConfig = {}) {
    // typing never opens the list: "1" means one o'clock, not the first entry that begins with it
    super({ ...config, value: timeOf(config.value), minChars: Number.POSITIVE_INFINITY }, null);
    this.#min = limitOf(config.minTime) ?? 0;
    this.#max = limitOf(config.maxTime) ?? DAY;
    this.input.value = textOf(this.getValue());
    this.input.setAttribute('aria-autocomplete', 'none');
  }

  setMinTime(time: TimeLimit): void {
    this.#min = limitOf(time) ?? 0;
  }

  setMaxTime(time: TimeLimit): void {
    this.#max = limitOf(time) ?? DAY;
  }

  /** The list begins at this time and runs on past midnight, as for the end of a meeting. `null`: at midnight. */
  setListStart(time: Date | null): void {
    this.#listStart = time ? minutesOf(time) : 0;
  }

  override expand(): void {
    if (this.isExpanded) return;
    super.expand();
    const nearest = this.isExpanded && this.#nearestRow;
    if (nearest) this.getPicker().getNode(nearest)?.scrollIntoView({ block: 'center' });
  }

  protected createPicker(): RowView<TimeRow> {
    return new RowView<TimeRow>({
      store: this.#list,
      selection: new RowSelectionModel({ mode: 'SINGLE' }),
      keys: false,
      row: ({ minutes }) => html`<span class="text">${textOf(timeAt(minutes))}</span>`,
      rowCls: () => 'choice',
    });
  }

  protected doQuery(): void {
    const times = Array.from({ length: DAY / STEP }, (_, n) => (this.#listStart + n * STEP) % DAY);
    const offered = times.filter((minutes) => minutes >= this.#min && minutes <= this.#max);
    this.#list.loadRecords(offered.map((minutes) => ({ id: String(minutes), minutes })));
  }

  protected override rowToHighlight(): TimeRow | undefined {
    const value = this.getValue();
    return this.#list.getRange().find(({ minutes }) => value && minutes === minutesOf(value));
  }

  protected pick({ minutes }: TimeRow): void {
    const time = timeAt(minutes);
    this.setValue(time);
    this.fire('select', this, time);
  }

  protected parse(text: string): Date | null {
    return timeOf(readTypedTime(text, this.countsFrom));
  }

  protected format(value: Date | null): string {
    return textOf(value);
  }

  protected override toValue(value: Date | null | undefined): Date | null {
    return timeOf(value);
  }

  protected override textErrors(text: string): string[] {
    const { fields } = environment.texts;
    const time = this.parse(text);
    if (!time) return [fields.invalidTime];
    if (minutesOf(time) < this.#min) return [fields.minTime.replace('{0}', textOf(timeAt(this.#min)))];
    return minutesOf(time) > this.#max ? [fields.maxTime.replace('{0}', textOf(timeAt(this.#max)))] : [];
  }

  protected override onInput(event: InputEvent): void {
    super.onInput(event);
    this.collapse();
  }

  protected override usesKey(event: KeyboardEvent): boolean {
    const { key } = event;
    if (key === ' ' && !this.editable) {
      if (this.highlighted) this.choose(this.highlighted);
      else this.expand();
      return true;
    }
    if (!this.isExpanded || this.highlighted) return super.usesKey(event);
    // the time lies between two entries, or there is none yet
    if (key === 'ArrowDown' || key === 'ArrowUp') this.highlight(this.#nearestRow);
    else if (key === 'Enter') this.collapse();
    else return super.usesKey(event);
    return true;
  }

  get #nearestRow(): TimeRow | undefined {
    const wanted = minutesOf(this.getValue() ?? DEFAULT_TIME);
    const distance = ({ minutes }: TimeRow) => Math.abs(minutes - wanted);
    return [...this.#list.getRange()].sort((one, other) => distance(one) - distance(other))[0];
  }
}

/** On a day without a clock change, so that every time exists. */
function timeAt(minutes: number): Date {
  return new Date(2001, 0, 15, 0, minutes);
}

const minutesOf = (time: Date): number => time.getHours() * 60 + time.getMinutes();
const timeOf = (date: Date | null | undefined): Date | null => (date ? timeAt(minutesOf(date)) : null);
const textOf = (time: Date | null): string => (time ? environment.formatDate(time, environment.timePattern) : '');

function limitOf(limit: TimeLimit): number | undefined {
  const time = typeof limit === 'string' ? readTypedTime(limit) : limit;
  return time ? minutesOf(time) : undefined;
}

declare global {
  interface ComponentAliases {
    timefield: TimeField;
  }
}
