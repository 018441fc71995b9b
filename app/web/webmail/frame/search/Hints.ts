import { keyed } from 'lit-html/directives/keyed.js';
import { Component, type ComponentConfig } from '../../../ui/Component.ts';
import type { Query } from '../../../ui/fields/ListField.ts';
import { layer } from '../../../ui/floating/layer.ts';
import { windowRect } from '../../../ui/floating/placement.ts';
import { child, html, nothing } from '../../../ui/render.ts';
import type { Off } from '../../../ui/Source.ts';
import { tr } from '../../locale/translate.ts';
import { groupBy } from '../utils/groupBy.ts';
import type { Input } from './Input.ts';
import './search.css';
import type { HintRecord, SavedSearch, SearchChoice, SearchTarget } from './searchTypes.ts';

const HIDE_DELAY = 200;
/** Pixels between the box and the list, and between the list and the window's edge. */
const GAP = 4;
const MIN_WIDTH = 320;
/** A list that would be lower, about three rows, opens above its box if there is more room. */
const MIN_HEIGHT = 120;

let made = 0;

/**
 * The list of suggestions below a search field; the focus stays in the field. A module derives its own and gives the
 * rows in `fillStore`. Rows that arrive later go through `setRows`, and a pager or a panel is the `footer`.
 */
export abstract class Hints extends Component {
  static override readonly cls: string = 'searchHints';

  /** Set by the input after Enter, until the next key. */
  doNotOpen = false;
  /** The pause in typing after which the rows follow, in milliseconds; the input's own when missing. */
  readonly queryDelay: number | undefined;
  /** The magnifier of the box has an arrow: the list has something to offer without a text. */
  readonly opensByButton: boolean = false;

  protected quicksearch: Input | undefined;
  protected footer: Component | undefined;
  /** The focus may have come back to the field meanwhile. */
  protected readonly hideTask = this.timer(
    () => document.activeElement === this.quicksearch?.field.input || this.hide(),
  );

  readonly #id = `hints-${++made}`;
  /** Runs for the query delay after a hide: the focus that returns to the field mustn't open the list again. */
  readonly #justHidden = this.timer();
  #rows: readonly HintRecord[] = [];
  #selected = -1;
  #enabled = false;
  #shownText = '';
  #searchTargets: readonly SearchChoice<SearchTarget>[] | undefined;
  #useFulltext = false;
  #whileOpen: Off[] = [];

  constructor(config: ComponentConfig = {}) {
    super({ ...config, hidden: true });
    this.el.id = this.#id;
  }

  // --- for the module and the box

  setQuicksearch(input: Input): void {
    this.quicksearch = input;
  }

  enable(): void {
    this.#enabled = true;
  }

  disable(): void {
    this.hide();
    this.#enabled = false;
  }

  getSearchTargets(): readonly SearchChoice<SearchTarget>[] | undefined {
    return this.#searchTargets;
  }

  setSearchTargets(targets: readonly SearchChoice<SearchTarget>[] | undefined): void {
    this.#searchTargets = targets;
  }

  isUseFulltext(): boolean {
    return this.#useFulltext;
  }

  setUseFulltext(useFulltext: boolean): void {
    this.#useFulltext = useFulltext;
  }

  /** True for a list that shows the results itself: the box then asks no store. */
  searchFromHints(): boolean {
    return false;
  }

  /** A list that searches by itself gives its saved search here, and drops it in `reset`. */
  getLastSearchText(): string | SavedSearch | undefined {
    return undefined;
  }

  reset(): void {}

  // --- opening and closing

  isVisible(): boolean {
    return !this.hidden;
  }

  showMe(): void {
    const input = this.quicksearch;
    if (!input || !this.#enabled || this.doNotOpen || this.isVisible() || this.#justHidden.isPending) return;
    if (!this.#fill()) return;
    layer.open(this);
    const align = () => this.alignToField();
    // the box also moves when something beside it comes or goes
    const observer = new ResizeObserver(align);
    observer.observe(input.anchor.parentElement ?? input.anchor);
    this.#whileOpen = [
      () => observer.disconnect(),
      this.listen(window, 'resize', align),
      // the field may be in an element that scrolls
      this.listen(document, 'scroll', ({ target }) => target !== this.el && align(), { capture: true, passive: true }),
      // not by `hideTask`, which ends when the focus comes back to the field after the press
      layer.onPressOutside(this, ({ target }) => this.isOwn(target) || this.after(HIDE_DELAY, () => this.hide())),
    ];
    align();
    this.selectFirst();
    this.fire('show', this);
  }

  override hide(): void {
    this.hideTask.cancel();
    if (!this.isVisible()) return;
    this.#justHidden.restart(this.quicksearch?.field.queryDelay ?? 0);
    for (const off of this.#whileOpen.splice(0)) off();
    if (layer.isWithin(this, document.activeElement)) this.quicksearch?.focus();
    layer.close(this, false);
    this.#describe();
    this.fire('hide', this);
  }

  /** Hangs the list from the box, at the box's width, or puts it on top of it. */
  alignToField(): void {
    const box = this.quicksearch?.anchor.getBoundingClientRect();
    if (!box) return;
    const page = windowRect(GAP);
    const frame = layer.el.getBoundingClientRect();
    const width = Math.min(Math.max(box.width, MIN_WIDTH), page.right - page.left);
    const [above, below] = [box.top - page.top, page.bottom - box.bottom].map((room) => room - GAP);
    const opensUp = below < MIN_HEIGHT && above > below;
    Object.assign(this.el.style, {
      width: `${width}px`,
      left: `${Math.max(page.left, Math.min(box.left, page.right - width))}px`,
      top: opensUp ? 'auto' : `${box.bottom + GAP - frame.top}px`,
      bottom: opensUp ? `${frame.bottom - box.top + GAP}px` : 'auto',
      maxHeight: `${opensUp ? above : below}px`,
    });
  }

  override destroy(): void {
    for (const off of this.#whileOpen.splice(0)) off();
    super.destroy();
  }

  // --- for the input

  /** False when the list has dealt with Enter. */
  comboEnter(): boolean {
    const record = this.isVisible() ? this.selected : undefined;
    if (record) this.onRecordAction(record);
    else this.hide();
    return !record;
  }

  comboKeyDown(): void {
    this.#justHidden.cancel();
    if (this.isVisible()) this.changeSelected(1);
    else this.showMe();
  }

  comboKeyUp(): void {
    this.changeSelected(-1);
  }

  /** True when Tab has led the focus into the list's footer. */
  comboTab(): boolean {
    return false;
  }

  comboFocus(): void {
    this.hideTask.cancel();
    if (this.text) this.showMe();
  }

  comboBlur(): void {
    this.hideTask.restart(HIDE_DELAY);
  }

  /** The field has lost the focus for good. */
  comboPostBlur(_event: FocusEvent): void {}

  comboChanged({ isAll, text }: Query): void {
    if (isAll) return;
    const query = text.trim();
    this.#justHidden.cancel();
    if (!query) this.hide();
    else if (!this.isVisible()) {
      // the pause may end after the user has gone elsewhere
      if (this.isOwn(document.activeElement)) this.showMe();
    } else if (query !== this.#shownText) {
      if (this.#fill()) this.selectFirst();
      else this.hide();
    }
  }

  // --- for derived lists

  /** Gives `setRows` the rows for the text; false when there is nothing to show. */
  protected abstract fillStore(text: string): boolean;

  /** The typed text, trimmed. */
  protected get text(): string {
    return this.quicksearch?.text.trim() ?? '';
  }

  protected get selected(): HintRecord | undefined {
    return this.#rows[this.#selected];
  }

  /** Replaces the rows, and selects none. */
  protected setRows(rows: readonly HintRecord[]): void {
    this.#rows = rows;
    this.#selected = -1;
    this.requestUpdate();
  }

  /** Fills the open list again, unless the user has moved to a row of it. */
  protected refill(): void {
    if (this.isVisible() && this.#selected <= 0 && this.#fill()) this.selectFirst();
  }

  protected selectFirst(): void {
    this.#select(this.isVisible() && this.#rows.length > 0 ? 0 : -1);
  }

  /** Moves the selection down (1) or up (-1), round at both ends. */
  protected changeSelected(step: 1 | -1): void {
    const count = this.#rows.length;
    if (count === 0) return;
    const from = this.#selected < 0 && step < 0 ? 0 : this.#selected;
    this.#select((count + from + step) % count);
    this.el.querySelector('.hint.selected')?.scrollIntoView({ block: 'nearest' });
  }

  protected onRecordAction({ display, search }: HintRecord): void {
    const input = this.quicksearch;
    this.hide();
    if (search === true) input?.runSearch();
    else if (search) {
      input?.clearCombo();
      input?.addBubble({ display: typeof display === 'string' ? display : undefined, ...search });
    }
  }

  /** Whether a node lies in the list, in the box, or in something that either has opened. */
  protected isOwn(target: EventTarget | null): boolean {
    const input = this.quicksearch;
    if (!input || !(target instanceof Node)) return false;
    return input.anchor.contains(target) || layer.isWithin(this, target) || layer.isWithin(input, target);
  }

  protected override draw(): void {
    super.draw();
    this.#describe();
  }

  protected override template() {
    const groups = groupBy(this.#rows.keys(), (index) => this.#rows[index].category);
    return html`<div
        class="hintRows"
        id="${this.#id}-rows"
        role="listbox"
        aria-label=${tr('Suggestions', 'common')}
        ?hidden=${groups.size === 0}
        @mousedown=${(event: Event) => event.preventDefault()}
      >
        ${[...groups].map(
          ([category, indexes]) =>
            html`<div role="group" aria-label=${category || nothing}>
              ${category ? html`<div class="hintGroup" aria-hidden="true">${category}</div>` : nothing}
              ${indexes.map((index) => keyed(this.#rowId(index), this.#row(index)))}
            </div>`,
        )}
      </div>
      ${child(this.footer)}`;
  }

  #row(index: number) {
    const record = this.#rows[index];
    const isSelected = index === this.#selected;
    const choose = () => {
      this.quicksearch?.focus();
      this.onRecordAction(record);
    };
    return html`<div
      class="hint ${record.cls ?? ''} ${isSelected ? 'selected' : ''}"
      id=${this.#rowId(index)}
      role="option"
      aria-selected=${isSelected}
      @click=${choose}
    >${record.display}</div>`;
  }

  /** Another record in the same place has another id and element, or screen readers wouldn't read it. */
  #rowId(index: number): string {
    return `${this.#id}-${index}-${this.#rows[index].id ?? ''}`;
  }

  #fill(): boolean {
    this.#shownText = this.text;
    return this.fillStore(this.text);
  }

  #select(index: number): void {
    this.#selected = index;
    this.update();
  }

  /** Describes the list and its active row to screen readers, by attributes of the field. */
  #describe(): void {
    const input = this.quicksearch?.field.input;
    const isOpen = this.isVisible();
    const set = (name: string, value: string | false) =>
      value ? input?.setAttribute(name, value) : input?.removeAttribute(name);
    set('aria-expanded', String(isOpen));
    set('aria-controls', isOpen && (this.#rows.length > 0 ? `${this.#id}-rows` : this.#id));
    set('aria-activedescendant', isOpen && this.#selected >= 0 && this.#rowId(this.#selected));
  }
}
