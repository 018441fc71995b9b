import { environment } from '../environment.ts';
import { type PickerConfig, PickerField, type PickerFieldEvents } from '../fields/PickerField.ts';
import { DatePicker } from './DatePicker.ts';
import { DayRange } from './DayRange.ts';
import { startOfDay } from './days.ts';
import { readTypedDate } from './typedDates.ts';

export interface DateFieldEvents extends PickerFieldEvents<Date | null> {
  /** The user has picked a day in the calendar. */
  select: [field: DateField, date: Date];
}

export interface DateFieldConfig extends PickerConfig<Date | null> {
  minDate?: Date | null;
  maxDate?: Date | null;
  /**
   * For birthdays, searches and their like: a day that is typed without its year has passed. In other fields it lies ahead,
   * unless the field holds a day that has passed; over an empty field or today it may lie in the last month if its month
   * is typed.
   */
  looksBack?: boolean;
}

/** A day, typed or picked: at midnight, or `null`. A text that is no date stays as typed, and marks the field. */
export class DateField extends PickerField<Date | null, DatePicker> {
  static override readonly alias: string = 'datefield';
  static override readonly cls: string = 'field pickerField dateField';
  declare readonly events: DateFieldEvents;

  protected override readonly pickerHasOwnWidth = true;
  protected override readonly readsText = true;
  /** A day that is typed without its year doesn't lie before this one, or not by more than a month if its month is typed. */
  countsFrom: Date | undefined;
  /** What gets another day here has passed: when "4" has put it off to 1/4, "12/4" still means the last one. */
  hasPassed = false;
  readonly #looksBack: boolean;
  #range: DayRange;
  /** The last date that the field has shown whole. While the user types, the value is that of half a text. */
  #shown: Date | null;

  constructor(config: DateFieldConfig = {}) {
    super({ ...config, value: config.value ? startOfDay(config.value) : null }, null);
    this.#looksBack = config.looksBack ?? false;
    this.#range = new DayRange(config.minDate, config.maxDate);
    this.#shown = this.getValue();
    this.input.value = textOf(this.#shown);
    this.input.setAttribute('aria-haspopup', 'grid');
    this.trigger.firstElementChild?.classList.replace('menuArrow', 'pickDate');
  }

  setMinDate(date: Date | null | undefined): void {
    this.#range = new DayRange(date, this.#range.max);
  }

  setMaxDate(date: Date | null | undefined): void {
    this.#range = new DayRange(this.#range.min, date);
  }

  override expand(): void {
    if (this.isExpanded) return;
    const picker = this.getPicker();
    picker.setRange(this.#range.min, this.#range.max);
    picker.setValue(this.getValue());
    super.expand();
    this.#nameActiveDay();
  }

  protected createPicker(): DatePicker {
    const picker = new DatePicker({ takesFocus: false });
    picker.on('select', (_, date) => {
      this.collapse();
      this.setValue(date);
      this.fire('select', this, date);
    });
    return picker;
  }

  protected parse(text: string): Date | null {
    const { countsFrom, hasPassed } = this;
    const context = { shown: this.#shown, range: this.#range, looksBack: this.#looksBack, countsFrom, hasPassed };
    return readTypedDate(text, context) ?? null;
  }

  protected format(value: Date | null): string {
    return textOf(value);
  }

  protected override showValue(value: Date | null): void {
    super.showValue(value);
    this.#shown = value;
  }

  protected override toValue(value: Date | null | undefined): Date | null {
    return value ? startOfDay(value) : null;
  }

  protected override textErrors(text: string): string[] {
    const { fields } = environment.texts;
    const { max, min } = this.#range;
    const date = this.parse(text);
    if (!date) return [fields.invalidDate.replace('{0}', () => text.trim())];
    if (date < min) return [fields.minDate.replace('{0}', textOf(min))];
    return date > max ? [fields.maxDate.replace('{0}', textOf(max))] : [];
  }

  protected override onInput(event: InputEvent): void {
    this.collapse(); // gives the arrow keys and Enter back to the text
    super.onInput(event);
  }

  protected override usesKey(event: KeyboardEvent): boolean {
    const picker = this.getPicker();
    if (this.isExpanded && picker.handleKey(event)) {
      this.#nameActiveDay();
      picker.update();
      document.getElementById(picker.activeId)?.scrollIntoView({ block: 'nearest' }); // it scrolls in a low window
      return true;
    }
    if (event.key !== ' ' || this.editable) return super.usesKey(event);
    this.expand();
    return true;
  }

  #nameActiveDay(): void {
    if (this.isExpanded) this.input.setAttribute('aria-activedescendant', this.getPicker().activeId);
  }
}

const textOf = (date: Date | null): string => (date ? environment.formatDate(date, environment.datePattern) : '');

declare global {
  interface ComponentAliases {
    datefield: DateField;
  }
}
