/*
 * Draws a calendar of 42 day cells around one active day and reports the day that the user
 * chooses. Keys, the step buttons and the month picker move the active day through `#moveTo`,
 * which clamps it to the range and asks for a redraw; the month on screen is derived from it. A
 * click on a day, Enter, Space and the Today button go through `#select`, the one place that fires
 * `select`. The focus is either in the grid or with an outer field, which passes its keys to
 * `handleKey` and reads `activeId`. While a month picker is open, both of these answer for it
 * instead.
 */
import { Component, type ComponentConfig, type ComponentEvents } from '../Component.ts';
import { environment } from '../environment.ts';
import { child, html, nothing } from '../render.ts';
import { DayRange } from './DayRange.ts';
import { addDays, addMonths, areSameDays, nthDayFrom, startOfDay, startOfWeek } from './days.ts';
import { MonthPicker } from './MonthPicker.ts';
import './DatePicker.css';

export interface DatePickerEvents extends ComponentEvents {
  /** The user has chosen a day, perhaps the present one again. The date is at midnight. */
  select: [picker: DatePicker, date: Date];
}

export interface DatePickerConfig extends ComponentConfig {
  value?: Date | null;
  minDate?: Date | null;
  maxDate?: Date | null;
  /** Style classes of a day's cell; `index` counts the 42 cells in order. Call `requestUpdate` when they change. */
  dateCls?(date: Date, index: number): string;
  /** False: the focus stays with a field, which passes its keys to `handleKey`. */
  takesFocus?: boolean;
}

/**
 * Column offsets, not weekdays: with a `firstWeekday` of 1, column 0 is weekday 1 and column 6 is
 * weekday 0.
 */
const WEEK = [0, 1, 2, 3, 4, 5, 6];
// always six rows, so that the picker keeps its height from month to month
const ROWS = [0, 1, 2, 3, 4, 5];

/**
 * Counts the pickers of the page, so that the cell ids of two pickers that show the same month
 * don't clash.
 */
let made = 0;

/**
 * One month to choose a day from. Arrows move by day and week, Home and End to the ends of the week, Page Up and Page
 * Down by month, with Shift by year; Enter and Space choose.
 */
export class DatePicker extends Component {
  static override readonly alias: string = 'datepicker';
  static override readonly cls: string = 'datePicker';
  declare readonly events: DatePickerEvents;

  readonly #config: DatePickerConfig;
  readonly #id = `datePicker-${++made}`;
  /**
   * The chosen day, or `null`. It isn't clamped, so it may lie outside the range, while `#active`
   * goes through `clamp` whenever it is set.
   */
  #value: Date | null;
  #range: DayRange;
  /** The day that the keys move; its month is the one shown. */
  #active: Date;
  /**
   * Set only while the month picker is open; its presence makes the month inert and redirects the
   * keys.
   */
  #monthPicker: MonthPicker | undefined;

  constructor(config: DatePickerConfig = {}) {
    super(config);
    this.#config = config;
    this.#range = new DayRange(config.minDate, config.maxDate);
    this.#value = config.value ? startOfDay(config.value) : null;
    // Needs the range and the value from the lines above. Without a value the picker opens on the
    // present day.
    this.#active = this.#range.clamp(this.#value ?? environment.now());
  }

  getValue(): Date | null {
    return this.#value;
  }

  /** Marks a day and shows its month, without an event. */
  setValue(date: Date | null): void {
    this.#value = date && startOfDay(date);
    // A month picker left open would still cover the month that is to be shown.
    this.#closeMonthPicker();
    this.#moveTo(date ?? environment.now());
  }

  setRange(minDate?: Date | null, maxDate?: Date | null): void {
    this.#range = new DayRange(minDate, maxDate);
    // Passes the active day through the new range; the chosen day stays as it is.
    this.#moveTo(this.#active);
  }

  /** The 42 days on screen, in the order of their cells. */
  get days(): Date[] {
    // With weeks from Monday, May 2024 begins on a Wednesday, so the cells run from 29 April to 9
    // June.
    const first = startOfWeek(this.#firstOfMonth, environment.firstWeekday);
    return Array.from({ length: ROWS.length * WEEK.length }, (_, n) => nthDayFrom(first, n));
  }

  /** The id of the cell that the keys are on, for `aria-activedescendant`. */
  get activeId(): string {
    return this.#monthPicker?.activeId ?? this.#cellId(this.#active);
  }

  override focus(): void {
    // Draws first, because after the month picker has closed the grid is still inert in the page,
    // and an inert element can't take the focus.
    this.update();
    if (this.#monthPicker) this.#monthPicker.focus();
    else this.el.querySelector<HTMLElement>('.days')?.focus({ preventScroll: true });
  }

  /** True when the key was used. */
  handleKey(event: KeyboardEvent): boolean {
    if (this.#monthPicker) return this.#monthPicker.handleKey(event);
    // Left to the browser and the page, as in Alt with an arrow. Shift isn't among them, since it
    // turns a month's step into a year's.
    if (event.altKey || event.ctrlKey || event.metaKey) return false;
    if (event.key === 'Enter' || event.key === ' ') {
      // The key counts as used even when the day is out of range and `#select` ignores it.
      this.#select(this.#active);
      return true;
    }
    const target = dayAfterKey(this.#active, event);
    if (!target) return false;
    // Marks that the keys are in use, until a day is chosen.
    this.el.classList.add('byKeys');
    this.#moveTo(target);
    return true;
  }

  protected override draw(): void {
    super.draw();
    const title = this.el.querySelector('.monthTitle');
    // The title must be measured without the class, or a title once shortened would be judged by
    // its short form and could flip at each draw.
    title?.classList.remove('isShort');
    title?.classList.toggle('isShort', title.scrollWidth > title.clientWidth);
  }

  protected override template() {
    const { dayInitials, dayNames, chooseMonth, nextMonth, previousMonth, today } = environment.texts;
    // -1 takes the buttons and the grid out of the Tab order when an outer field keeps the focus.
    const tabIndex = this.#config.takesFocus === false ? -1 : 0;
    const month = this.#firstOfMonth;
    const title = environment.formatDate(month, environment.monthPattern);
    // A pattern "F Y" becomes "M Y". Both titles are drawn, and `draw` decides by the width which
    // class applies.
    const shortTitle = environment.formatDate(month, environment.monthPattern.replace('F', 'M'));
    const weekdays = WEEK.map((n) => (n + environment.firstWeekday) % 7);
    // Read once for the whole draw, so that all cells agree on the present day. The Today button
    // reads the clock again when clicked, as the picker may have been drawn before midnight.
    const now = environment.now();
    const { days } = this;
    const step = (months: 1 | -1, icon: string, name: string) => {
      // `month` is the first of the month on screen. With a minimum of 10 March, 1 March is not
      // after it, so there is no way back; with a maximum of 31 March, 1 April lies beyond it, so
      // there is no way on. A maximum of 1 April still allows the step.
      const isOff = months < 0 ? month <= this.#range.min : addMonths(month, 1) > this.#range.max;
      // `aria-disabled` doesn't stop clicks as `disabled` would, so the click handler checks
      // `isOff` itself.
      return html`<button type="button" class="pickerButton" tabindex=${tabIndex} title=${name} aria-label=${name}
        aria-disabled=${isOff ? 'true' : nothing}
        @click=${() => isOff || this.#moveTo(addMonths(this.#active, months))}
      ><span class="icon ${icon}" aria-hidden="true"></span></button>`;
    };
    // `inert` keeps focus and clicks away from the month while the month picker is open.
    return html`<div class="month" ?inert=${this.#monthPicker !== undefined}>
        <div class="head">
          <button type="button" class="pickerButton monthTitle" tabindex=${tabIndex} title=${chooseMonth}
            @click=${() => this.#openMonthPicker()}
          ><span aria-live="polite"><span class="long">${title}</span><span class="short">${shortTitle}</span></span></button>
          <button type="button" class="pickerButton todayButton" tabindex=${tabIndex}
            aria-disabled=${this.#range.includes(now) ? nothing : 'true'}
            @click=${() => this.#select(startOfDay(environment.now()))}
          >${today}</button>
          ${step(-1, 'prev', previousMonth)}${step(1, 'next', nextMonth)}
        </div>
        <div class="days" role="grid" tabindex=${tabIndex} aria-label=${title}
          aria-activedescendant=${this.#cellId(this.#active)} @keydown=${this.#onKey}>
          <div class="week weekdays" role="row">
            ${weekdays.map((n) => html`<span role="columnheader" aria-label=${dayNames[n]}>${dayInitials[n]}</span>`)}
          </div>
          ${ROWS.map(
            (row) =>
              html`<div class="week" role="row">${WEEK.map((n) => this.#cell(days[row * 7 + n], row * 7 + n, now))}</div>`,
          )}
        </div>
      </div>
      ${child(this.#monthPicker)}`;
  }

  #cell(date: Date, index: number, now: Date) {
    const isSelected = this.#value !== null && areSameDays(date, this.#value);
    const isToday = areSameDays(date, now);
    // Parts that don't apply are `false`, `undefined` or empty, and are filtered out below.
    // Comparing months without years is enough, since 42 days never reach the same month of
    // another year.
    const classes = [
      'day',
      date.getDate() < 10 && 'oneNumber',
      date.getMonth() !== this.#active.getMonth() && 'otherMonth',
      areSameDays(date, this.#active) && 'active',
      this.#config.dateCls?.(date, index),
    ];
    return html`<span
      id=${this.#cellId(date)}
      class=${classes.filter(Boolean).join(' ')}
      role="gridcell"
      aria-label=${environment.formatDate(date, environment.longDatePattern)}
      aria-selected=${String(isSelected)}
      aria-current=${isToday ? 'date' : nothing}
      aria-disabled=${this.#range.includes(date) ? nothing : 'true'}
      @click=${() => this.#select(date)}
    ><span class="number">${date.getDate()}</span></span>`;
  }

  get #firstOfMonth(): Date {
    // For the 15th this goes 1 - 15 = -14 days, to the 1st.
    return nthDayFrom(this.#active, 1 - this.#active.getDate());
  }

  #cellId(date: Date): string {
    // Has to be the same for a cell and for `aria-activedescendant`, which point to each other by
    // it. The month counts from 1.
    return `${this.#id}-${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
  }

  #moveTo(date: Date): void {
    this.#active = this.#range.clamp(date);
    this.requestUpdate();
  }

  #select(date: Date): void {
    // Days out of range are drawn and can be clicked, so the refusal happens here.
    if (!this.#range.includes(date)) return;
    this.setValue(date);
    this.el.classList.remove('byKeys');
    // The value is set before the event, so a listener already reads the new day from `getValue`.
    // It gets a `Date` of its own, which it may change without touching the one held by the cell.
    this.fire('select', this, new Date(date));
  }

  #openMonthPicker(): void {
    const { takesFocus } = this.#config;
    const picker = this.own(new MonthPicker({ value: this.#active, range: this.#range, takesFocus }));
    const close = () => {
      this.#closeMonthPicker();
      if (takesFocus !== false) this.focus();
    };
    // Both ways out end in `close`. A picked month only moves the active day: no day is chosen
    // yet, and no `select` is fired.
    picker.on('cancel', close);
    picker.on('select', (_, date) => {
      this.#moveTo(date);
      close();
    });
    this.#monthPicker = picker;
    // Draws at once, as the month picker must be in the page before it can take the focus.
    this.update();
    if (takesFocus !== false) picker.focus();
  }

  #closeMonthPicker(): void {
    this.#monthPicker?.destroy();
    this.#monthPicker = undefined;
    this.requestUpdate();
  }

  readonly #onKey = (event: KeyboardEvent): void => {
    // Unused keys, such as Tab, keep their effect in the page. A used one would otherwise also
    // scroll, or reach handlers further out.
    if (!this.handleKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
  };
}

function dayAfterKey(day: Date, { key, shiftKey }: KeyboardEvent): Date | undefined {
  const weekStart = startOfWeek(day, environment.firstWeekday);
  // Applies to Page Up and Page Down only; Shift changes nothing for the other keys.
  const months = shiftKey ? 12 : 1;
  const targets: Record<string, Date | undefined> = {
    ArrowLeft: addDays(day, -1),
    ArrowRight: addDays(day, 1),
    ArrowUp: addDays(day, -7),
    ArrowDown: addDays(day, 7),
    Home: weekStart,
    End: addDays(weekStart, 6),
    PageUp: addMonths(day, -months),
    PageDown: addMonths(day, months),
  };
  // Any key that isn't listed gives `undefined`, which `handleKey` reports as unused.
  return targets[key];
}

declare global {
  interface ComponentAliases {
    datepicker: DatePicker;
  }
}
