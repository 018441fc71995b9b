/*
 * Joins a date field and a time field into one field whose value is a single point in time. Values
 * set from code are turned into a `Date` and handed to both halves; `getValue` puts them together
 * again. The events of the halves are not passed on as they are: leaving a half, Enter or a pick
 * first fills the other half if it is empty and then may fire `change`, while dirty and validity
 * changes are merged into one verdict. `#lastValue`, `#wasDirty` and `#wasValid` hold what was
 * last known, for comparison and for the old value in `change`.
 */
import { Component, type ComponentConfig } from '../Component.ts';
import { environment } from '../environment.ts';
import type { Field, FieldEvents, SetOptions } from '../fields/Field.ts';
import { type Markup, render } from '../render.ts';
import { DateField } from './DateField.ts';
import { combineDateAndTime } from './days.ts';
import { DEFAULT_TIME, TimeField, type TimeLimit } from './TimeField.ts';
import { readTypedDate, readTypedTime } from './typedDates.ts';
import './DateTime.css';

export interface DateTimeEvents extends FieldEvents<Date | null> {
  keydown: [field: DateTime, event: KeyboardEvent];
}

/** A date, milliseconds since 1970, or a text such as "12/24/2024 6:30 PM". */
export type DateTimeValue = Date | number | string | null | undefined;

export interface DateTimeConfig extends ComponentConfig {
  name?: string;
  label?: Markup;
  labelAbove?: boolean;
  value?: DateTimeValue;
  /** False by default. */
  allowBlank?: boolean;
  /** False: both halves can only be picked. */
  editable?: boolean;
  readOnly?: boolean;
  minDate?: Date;
  maxDate?: Date;
  minTime?: TimeLimit;
  maxTime?: TimeLimit;
  dateEmptyText?: string;
  timeEmptyText?: string;
  dateMaskRe?: RegExp;
  timeMaskRe?: RegExp;
  tabIndex?: number;
  msgTarget?: 'tip' | 'none';
}

type Half = DateField | TimeField;

/**
 * A point in time as a date and a time side by side, which a form sees as one field. `change` comes only from the user:
 * after a pick, and when a half is left while both are valid.
 */
export class DateTime extends Component implements Field<Date | null> {
  static override readonly alias: string = 't_datetime';
  static override readonly cls: string = 'field dateTimeField';
  static override readonly bodyCls: string = 'fieldBody';
  declare readonly events: DateTimeEvents;

  name: string;
  readonly dateField: DateField;
  /** Hide it for a whole day; its time stays part of the value. */
  readonly timeField: TimeField;

  /**
   * The configured limit, kept for `resetMin`; `setMinDate` doesn't alter it.
   */
  readonly #minDate: Date | undefined;
  /**
   * The old value that the next `change` reports. `setValue` and `reset` renew it too, so a change
   * is measured from there.
   */
  #lastValue: Date | null;
  #wasDirty = false;
  /**
   * `undefined` until the first verdict, so that the first one is announced whatever it is.
   */
  #wasValid: boolean | undefined;

  constructor(config: DateTimeConfig = {}) {
    super(config);
    const { allowBlank = false, editable, itemId, maxDate, maxTime, minDate, minTime, msgTarget, readOnly } = config;
    const value = toDate(config.value);
    // Both halves get the same full `Date`, and the date field cuts it to midnight. `isFormField:
    // false` keeps them from counting as fields of the form beside this one.
    const shared = {
      allowBlank,
      editable,
      msgTarget,
      readOnly,
      value,
      isFormField: false,
      selectOnFocus: editable !== false,
    };
    this.name = config.name ?? '';
    this.#minDate = minDate;
    this.#lastValue = value;
    // `itemId &&` leaves a half without an id when there is none here, instead of naming it
    // "undefined-date".
    this.dateField = new DateField({
      ...shared,
      itemId: itemId && `${itemId}-date`,
      emptyText: config.dateEmptyText,
      maskRe: config.dateMaskRe,
      minDate,
      maxDate,
    });
    this.timeField = new TimeField({
      ...shared,
      itemId: itemId && `${itemId}-time`,
      emptyText: config.timeEmptyText,
      maskRe: config.timeMaskRe,
      minTime,
      maxTime,
    });
    this.#addHalf(this.dateField, environment.texts.date, config.tabIndex);
    this.#addHalf(this.timeField, environment.texts.time, config.tabIndex);
    this.dateField.on('select', () => this.#picked(this.dateField));
    this.timeField.on('select', () => this.#picked(this.timeField));
    this.#addLabel(config);
  }

  // --- the value

  /** `null` unless both halves are filled and valid. */
  getValue(): Date | null {
    const date = this.dateField.getValue();
    const time = this.timeField.getValue();
    // 24 December at midnight and a time of 18:30 give 24 December, 18:30. An invalid half makes
    // the whole `null`, even if it holds a value of its own.
    return date && time && this.#halves.every((half) => half.isValid()) ? combineDateAndTime(date, time) : null;
  }

  setValue(value: DateTimeValue, options?: SetOptions): this {
    const date = toDate(value);
    // No `change` follows, since nothing here listens for that event of the halves.
    this.timeField.setValue(date, options);
    this.dateField.setValue(date, options);
    this.#lastValue = date;
    return this;
  }

  setDate(date: Date | null): void {
    // Sets one half and leaves `#lastValue` alone, so the next `change` still names the value from
    // before this call as the old one.
    this.dateField.setValue(date);
  }

  setTime(time: Date | null): void {
    this.timeField.setValue(time);
  }

  isDirty(): boolean {
    return this.#halves.some((half) => half.isDirty());
  }

  reset(): void {
    for (const half of this.#halves) half.reset();
    // Read back from the halves, which know their original values.
    this.#lastValue = this.getValue();
  }

  resetOriginalValue(): void {
    for (const half of this.#halves) half.resetOriginalValue();
    // The values stay but are now the original ones, so the dirty state may have ended without any
    // edit.
    this.#notifyDirty();
  }

  setOriginalValue(value: Date | null): void {
    for (const half of this.#halves) half.setOriginalValue(value);
  }

  forgetOriginalValue(): void {
    for (const half of this.#halves) half.forgetOriginalValue();
  }

  // --- limits and verdict

  setMinDate(date: Date | null | undefined): void {
    this.dateField.setMinDate(date);
  }

  setMaxDate(date: Date | null | undefined): void {
    this.dateField.setMaxDate(date);
  }

  /** Holds for whichever day is chosen. */
  setMinTime(time: TimeLimit): void {
    this.timeField.setMinTime(time);
  }

  setMaxTime(time: TimeLimit): void {
    this.timeField.setMaxTime(time);
  }

  /** Back to the day and time of the configured `minDate`. */
  resetMin(): void {
    // A `Date` serves as a time limit too, so the one configured value supplies both the time and
    // the day.
    this.setMinTime(this.#minDate);
    this.setMinDate(this.#minDate);
  }

  isValid(): boolean {
    // A hidden field passes without a look at its halves, so it can't hold up a form that the user
    // couldn't correct.
    return this.hidden || this.#halves.every((half) => half.isValid());
  }

  validate(): boolean {
    return this.hidden || this.#halves.every((half) => half.validate());
  }

  markInvalid(errors: string | readonly string[]): void {
    // Both halves get the same errors, as the error concerns the point in time. An empty list
    // clears them.
    for (const half of this.#halves) half.markInvalid(errors);
  }

  clearInvalid(): void {
    this.markInvalid([]);
  }

  // --- states

  setReadOnly(isReadOnly: boolean): void {
    for (const half of this.#halves) half.setReadOnly(isReadOnly);
  }

  override setDisabled(disabled: boolean): void {
    super.setDisabled(disabled);
    for (const half of this.#halves) half.setDisabled(disabled);
  }

  override focus(): void {
    this.dateField.focus();
  }

  override suspendEvents(keep?: boolean): void {
    super.suspendEvents(keep);
    // The halves are silenced as well, since their events are what sets off the events here.
    for (const half of this.#halves) half.suspendEvents(keep);
  }

  override resumeEvents(): void {
    super.resumeEvents();
    for (const half of this.#halves) half.resumeEvents();
    // A half may have become dirty or clean in silence, so the state is compared once all can be
    // heard again.
    this.#notifyDirty();
  }

  get #halves(): Half[] {
    return [this.dateField, this.timeField];
  }

  #addHalf(half: Half, name: string, tabIndex: number | undefined): void {
    const field: Pick<DateField, 'on'> = half as DateField; // both halves raise the events that are heard here
    // Makes the half part of this component.
    this.own(half);
    this.contentEl.append(half.el);
    half.input.setAttribute('aria-label', name);
    if (tabIndex !== undefined) half.input.tabIndex = tabIndex;
    // `blur` and Enter take the same path, so a value typed by hand is completed and reported
    // either way.
    field.on('blur', () => this.#left(half));
    field.on('dirtychange', () => this.#notifyDirty());
    field.on('validitychange', (_, isValid) => this.#notifyValid(isValid));
    // The half is completed and `change` fired before the key is passed on, so a listener that
    // saves on Enter reads the finished value.
    field.on('keydown', (_, event) => {
      // Enter may save the form without the half ever being left
      if (event.key === 'Enter') this.#left(half);
      this.fire('keydown', this, event);
    });
  }

  #addLabel({ label, labelAbove }: DateTimeConfig): void {
    this.el.classList.toggle('noLabel', label === undefined);
    this.el.classList.toggle('labelAbove', labelAbove === true);
    if (label === undefined) return;
    const element = document.createElement('label');
    element.className = 'fieldLabel';
    element.htmlFor = this.dateField.input.id;
    // `aria-labelledby` below lists this id and then the input's own, which brings in the
    // `aria-label` set by `#addHalf`; without the second id the two inputs would be read alike.
    element.id = `${element.htmlFor}-label`;
    render(label, element);
    this.el.prepend(element);
    // read as "Start Date" and "Start Time"
    for (const { input } of this.#halves) input.setAttribute('aria-labelledby', `${element.id} ${input.id}`);
  }

  #picked(half: Half): void {
    this.#completeOtherHalf(half);
    // A pick is always reported, with `null` if the other half is invalid. `#left` is stricter and
    // stays silent without a whole value.
    this.#notifyChange();
  }

  #left(half: Half): void {
    // The user can't have edited a read-only half, so passing through it must not fill in the
    // other one.
    if (half.readOnly) return;
    this.#completeOtherHalf(half);
    if (this.getValue()) this.#notifyChange();
  }

  #completeOtherHalf(edited: Half): void {
    const other = edited === this.dateField ? this.timeField : this.dateField;
    // Only a valid entry completes the other half, and only an empty one is filled: what the user
    // has put there stays.
    if (!edited.getValue() || !other.isEmpty()) return;
    // A date alone gets the default time, and a time alone gets the present day.
    other.setValue(other === this.timeField ? DEFAULT_TIME : environment.now());
    // Tab has brought the user here already, and the next key must replace the text
    if (document.activeElement === other.input) other.selectText();
  }

  #notifyChange(): void {
    // Taken before it is overwritten. Old and new aren't compared, so leaving a half unedited also
    // fires `change`, with equal values.
    const before = this.#lastValue;
    this.#lastValue = this.getValue();
    this.fire('change', this, this.#lastValue, before);
  }

  #notifyDirty(): void {
    // Acts only when the state of the whole flips: if the date is dirty already, a dirty time adds
    // no event, and the field stays dirty until both halves are clean.
    if (this.isDirty() === this.#wasDirty) return;
    this.#wasDirty = !this.#wasDirty;
    this.fire('dirtychange', this, this.#wasDirty);
  }

  #notifyValid(isHalfValid: boolean): void {
    // Valid before and a half still valid means no news. In other cases both halves are asked
    // again, as one that has become valid says nothing about the other; the event may then repeat
    // `false`.
    if (this.#wasValid && isHalfValid) return;
    this.#wasValid = this.isValid();
    this.fire('validitychange', this, this.#wasValid);
  }
}

function toDate(value: DateTimeValue): Date | null {
  // A number is taken as milliseconds, a `Date` is passed on as the same object, and `undefined`
  // becomes `null`.
  if (typeof value !== 'string') return typeof value === 'number' ? new Date(value) : (value ?? null);
  // "12/24/2024 6:30 PM" splits at its spaces into the day "12/24/2024" and the rest, "6:30" and
  // "PM", which are joined again for the time.
  const [day = '', ...time] = value.split(' ');
  // The pattern is fixed, so such texts from code mean the same day whatever date pattern the user
  // sees. If either part can't be read, the result is `null`.
  const [date, timeOfDay] = [readTypedDate(day, {}, 'm/d/Y'), readTypedTime(time.join(' '))];
  return date && timeOfDay ? combineDateAndTime(date, timeOfDay) : null;
}

declare global {
  interface ComponentAliases {
    t_datetime: DateTime;
  }
}
