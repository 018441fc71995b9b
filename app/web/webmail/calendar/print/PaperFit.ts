/*
 * Builds the paper controls and sets the page size, the shown hours and the scale in the print
 * window. The chosen paper, orientation and reduction are the shared state: a control writes one
 * of them and calls `fit`, which works everything out anew. `fit` measures elements, so it does
 * nothing until the page is written. The legend is fitted first, and the calendar gets the height
 * that is left.
 */
import { html, type Markup } from '../../../ui/render.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { shrinkLetters } from '../../frame/utils/zoomedLetters.ts';
import { tr } from '../../locale/translate.ts';
import type { Hours } from './gridSheets.ts';

export type Orientation = 'portrait' | 'landscape';

const INCH = 25.4;
/** Width and height in millimetres. */
const PAPERS = new Map([
  ['A4', [210, 297]],
  ['A5', [148, 210]],
  ['US Executive', [7.5 * INCH, 10 * INCH]],
  ['US Letter', [8.5 * INCH, 11 * INCH]],
  ['US Legal', [8.5 * INCH, 14 * INCH]],
]);
// millimetres
const MARGIN = 12;
/** Of the height, for the margins and the lines that the browser prints in them. */
const KEPT_FREE = 50;
/** Of the height, the most that the legend of many calendars may take. */
const LEGEND_SHARE = 0.25;
const ALL_HOURS: Hours = { from: 0, to: 24 };

/** The paper controls of one print window, which shrink its day or week until it fits one sheet. */
export class PaperFit {
  readonly #page: Document;
  readonly #usedHours: Hours;
  readonly #pageRule: HTMLStyleElement;
  #paper = settings.get('webmail.langExtension') === 'en-us' ? 'US Letter' : 'A4';
  #orientation: Orientation;
  #isReduced = true;

  constructor(page: Document, orientation: Orientation, usedHours: Hours) {
    this.#page = page;
    this.#orientation = orientation;
    this.#usedHours = usedHours;
    this.#pageRule = page.createElement('style');
  }

  get controls(): Markup {
    // the elements belong to another window, so `instanceof` doesn't work
    const onChange = (take: (field: HTMLInputElement) => void) => (event: Event) => {
      take(event.target as HTMLInputElement);
      // Comes after `take`, because `fit` reads the value that `take` has just stored.
      this.fit();
    };
    const orientation = (id: string, value: Orientation, name: string) =>
      html`<label class="orientation ${value}" title=${name}>
        <input type="radio" name="orientation" id=${id} aria-label=${name} ?checked=${value === this.#orientation}
          @change=${onChange(() => (this.#orientation = value))} /><span aria-hidden="true">A</span>
      </label>`;
    return html`<label>${tr('Paper size:', 'print')}
        <select id="paperSize" @change=${onChange(({ value }) => (this.#paper = value))}>
          <option value="">${tr('Not specified', 'common', { t_comment: 'the size of the paper' })}</option>
          ${[...PAPERS.keys()].map((name) => html`<option ?selected=${name === this.#paper}>${name}</option>`)}
        </select>
      </label>
      <div class="orientations">
        ${orientation('orPortrait', 'portrait', tr('Portrait', 'print', { t_comment: 'paper that is higher than wide' }))}
        ${orientation('orLandscape', 'landscape', tr('Landscape', 'print', { t_comment: 'paper that is wider than high' }))}
      </div>
      <label>
        <input type="checkbox" id="reduceEmptySpace" checked @change=${onChange(({ checked }) => (this.#isReduced = checked))} />
        ${tr('Reduce empty spaces', 'calendar', { t_comment: 'check box: print fewer empty hours' })}
      </label>`;
  }

  fit(): void {
    const [sheet, legend, calendar] = ['.sheet', '.legend', '.calendar'].map((name) =>
      this.#page.querySelector<HTMLElement>(name),
    );
    if (!sheet || !legend || !calendar) return;
    // The style sheet gets the hours as numbers, and the height measured below depends on them, so
    // they are set before the shrinking.
    const { from, to } = this.#isReduced ? this.#usedHours : ALL_HOURS;
    calendar.style.setProperty('--from', `${from}`);
    calendar.style.setProperty('--to', `${to}`);
    // Undefined for `Not specified`. Then only the orientation is given to the browser, and the
    // room is infinite, so the scale stays 1.
    const size = PAPERS.get(this.#paper);
    // `toReversed` makes a copy. Reversing in place would turn the entry in `PAPERS` with each
    // call.
    const [width, height] = (this.#orientation === 'portrait' ? size : size?.toReversed()) ?? [];
    this.#pageRule.textContent = `@page { size: ${size ? `${width}mm ${height}mm` : this.#orientation}; margin: ${MARGIN}mm }`;
    // Appending an element that is already there only moves it, so repeated calls leave a single
    // rule.
    this.#page.head.append(this.#pageRule);
    // The width between the side margins: 210 - 2 * 12 = 186 mm for upright A4.
    sheet.style.setProperty('--sheet-width', size ? `${width - 2 * MARGIN}mm` : 'none');

    // In CSS pixels, 96 to the inch. Upright A4 gives (297 - 50) / 25.4 * 96, about 933.
    const room = size ? ((height - KEPT_FREE) / INCH) * 96 : Number.POSITIVE_INFINITY;
    // The inner call runs first and gives the height that the legend really takes. Of 933 pixels
    // it may have 233; a legend of 100 leaves 833 for the calendar.
    shrink(calendar, room - shrink(legend, room * LEGEND_SHARE));
  }
}

/** Gives the height that the element has then. */
function shrink(element: HTMLElement, room: number): number {
  // The scale of an earlier call would falsify the measured height.
  element.style.removeProperty('--scale');
  const { height } = element.getBoundingClientRect();
  // Shrinks but never enlarges: 1200 pixels in a room of 900 give 0.75, and 600 pixels stay at 1.
  const scale = Math.min(1, room / height);
  element.style.setProperty('--scale', `${scale}`);
  shrinkLetters(element);
  // Calculated from the full height, not measured again.
  return height * scale;
}
