/*
 * Offers the months of a year beside a page of ten years and reports the day that results. Clicks
 * and keys end in `#moveTo`, which keeps the date within the range and turns the page of years to
 * it; the arrow buttons turn only the page. The template is drawn anew from `#value` and
 * `#firstYear`. Nothing is reported before `#accept` or a cancel, and hiding the picker is left to
 * whoever hears these events.
 */
import { Button } from '../buttons/Button.ts';
import { Component, type ComponentEvents } from '../Component.ts';
import { environment } from '../environment.ts';
import { child, html, nothing } from '../render.ts';
import type { DayRange } from './DayRange.ts';
import { addMonths, addYears } from './days.ts';

export interface MonthPickerEvents extends ComponentEvents {
  /** The day that it was given, moved into the chosen month. */
  select: [picker: MonthPicker, date: Date];
  cancel: [picker: MonthPicker];
}

export interface MonthPickerConfig {
  /**
   * It is taken over as it is. The first move puts it at midnight and into the range, since
   * `clamp` does both.
   */
  value: Date;
  range: DayRange;
  /** False: the focus stays with a field, which passes its keys to `handleKey`. */
  takesFocus?: boolean;
}

const YEARS_SHOWN = 10;
/** By how many months a key moves; the months are in two columns. */
const KEY_STEPS: Record<string, number | undefined> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -2,
  ArrowDown: 2,
  PageUp: -12,
  PageDown: 12,
};

/**
 * Shared by all pickers, so that the ids which `aria-activedescendant` names stay unique in the
 * page.
 */
let made = 0;

/** The choice of month and year that lies over a date picker. */
export class MonthPicker extends Component {
  static override readonly alias: string = 'monthpicker';
  static override readonly cls: string = 'monthPicker';
  declare readonly events: MonthPickerEvents;

  readonly #ok = this.own(
    new Button({ text: environment.texts.ok, isDefault: true, isSlim: true, run: () => this.#accept() }),
  );
  readonly #cancel = this.own(
    new Button({ text: environment.texts.cancel, isSlim: true, run: () => this.fire('cancel', this) }),
  );
  readonly #id = `monthPicker-${++made}`;
  readonly #range: DayRange;
  readonly #tabIndex: number;
  #value: Date;
  #firstYear: number;

  constructor({ range, takesFocus = true, value }: MonthPickerConfig) {
    super();
    this.#range = range;
    this.#tabIndex = takesFocus ? 0 : -1;
    this.#value = value;
    // Puts the given year fifth of the ten: 2027 opens the page from 2023 to 2032.
    this.#firstYear = value.getFullYear() - YEARS_SHOWN / 2 + 1;
    this.el.addEventListener('keydown', (event) => {
      // Enter and Space on a focused button have to click that button, not accept the month; only
      // Escape is handled from there.
      const isOnButton = event.target instanceof HTMLButtonElement && event.key !== 'Escape';
      if (isOnButton || !this.handleKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
    });
  }

  get activeId(): string {
    return `${this.#id}-${this.#value.getMonth()}`;
  }

  override focus(): void {
    this.el.querySelector<HTMLElement>('.months')?.focus({ preventScroll: true });
  }

  /** True when the key was used. */
  handleKey({ key, target }: KeyboardEvent): boolean {
    const step = KEY_STEPS[key];
    // Arrows in the list of years count years, so ArrowUp goes from May 2027 to May 2025, but in
    // the months to March 2027. PageUp and PageDown move twelve months in both.
    const isInYears = key.startsWith('Arrow') && target instanceof Element && target.matches('.years');
    if (step !== undefined) this.#moveTo(isInYears ? addYears(this.#value, step) : addMonths(this.#value, step));
    else if (key === 'Enter' || key === ' ') this.#accept();
    else if (key === 'Escape') this.fire('cancel', this);
    else return false;
    return true;
  }

  protected override template() {
    const { chooseMonth, earlierYears, laterYears, shortMonthNames } = environment.texts;
    const value = this.#value;
    const year = value.getFullYear();
    const years = Array.from({ length: YEARS_SHOWN }, (_, n) => this.#firstYear + n);
    const turn = (by: number, icon: string, name: string) => {
      const first = this.#firstYear + by;
      // Day 0 of January is 31 December of the year before, here the last day of the page.
      const isOff = !this.#range.overlaps(new Date(first, 0), new Date(first + YEARS_SHOWN, 0, 0));
      return html`<button type="button" class="pickerButton" tabindex="-1" title=${name} aria-label=${name}
        aria-disabled=${isOff ? 'true' : nothing} @click=${() => isOff || this.#showYearsFrom(first)}
      ><span class="icon ${icon}" aria-hidden="true"></span></button>`;
    };
    // Each month keeps the day if it can: from 31 January, February gives the 28th, and March
    // after that the 28th, too.
    return html`<div class="months" role="listbox" tabindex=${this.#tabIndex} aria-label=${chooseMonth}
        aria-activedescendant=${this.activeId}>
        ${shortMonthNames.map((name, month) =>
          this.#option('minicalMonth', month, name, addMonths(value, month - value.getMonth()), [
            new Date(year, month),
            new Date(year, month + 1, 0),
          ]),
        )}
      </div>
      <div class="yearColumn">
        ${turn(-YEARS_SHOWN, 'prev', earlierYears)}${turn(YEARS_SHOWN, 'next', laterYears)}
        <div class="years" role="listbox" tabindex=${this.#tabIndex} aria-label=${`${years[0]}–${years.at(-1)}`}
          aria-activedescendant="${this.#id}-${year}">
          ${years.map((one) =>
            this.#option('minicalYear', one, String(one), addYears(value, one - year), [
              new Date(one, 0),
              new Date(one, 11, 31),
            ]),
          )}
        </div>
      </div>
      <div class="buttons">${child(this.#ok)}${child(this.#cancel)}</div>`;
  }

  #option(cls: string, key: number, text: string, date: Date, [first, last]: [Date, Date]) {
    // An option is off only if none of its days is in the range. Its own date may still lie
    // outside, and `#moveTo` then takes the nearest day.
    const isOff = !this.#range.overlaps(first, last);
    return html`<span id="${this.#id}-${key}" class=${cls} role="option"
      aria-selected=${String(this.#value >= first && this.#value <= last)} aria-disabled=${isOff ? 'true' : nothing}
      @click=${() => isOff || this.#moveTo(date)} @dblclick=${() => isOff || this.#accept()}
    >${text}</span>`;
  }

  #moveTo(date: Date): void {
    this.#value = this.#range.clamp(date);
    // Rounding down matters before the page: from 2023, the year 2022 gives -1 and opens 2013,
    // where cutting off the fraction would give 0.
    const pages = Math.floor((this.#value.getFullYear() - this.#firstYear) / YEARS_SHOWN);
    this.#showYearsFrom(this.#firstYear + pages * YEARS_SHOWN);
  }

  /**
   * `#moveTo` relies on this for redrawing, even when the page stays the same.
   */
  #showYearsFrom(year: number): void {
    this.#firstYear = year;
    this.requestUpdate();
  }

  #accept(): void {
    this.fire('select', this, this.#value);
  }
}

declare global {
  interface ComponentAliases {
    monthpicker: MonthPicker;
  }
}
