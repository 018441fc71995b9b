import type { Component } from '../Component.ts';
import { Rows } from '../Rows.ts';
import { type Markup, render } from '../render.ts';
import { type Line, Lines, type LinesConfig } from './Lines.ts';
import type { ListData, ListRecord } from './ListData.ts';
import { RowViewport } from './RowViewport.ts';

/** What a list shows in its lines. */
export interface PainterConfig<R extends ListRecord> {
  store(): ListData<R> | undefined;
  markup(line: Line<R>): Markup;
  cls(line: Line<R>): string;
  decorate(element: HTMLElement, line: Line<R>): void;
  lines: LinesConfig<R>;
  /** Rows of one kind are equally high; missing: all lines are drawn, each as high as it is. */
  kindOf?(record: R): string;
  scrolled(first: number, last: number, isAtEnd: boolean): void;
}

/** Draws the lines of a list, all of them or those near the view, and knows which element shows which record. */
export class RowPainter<R extends ListRecord> {
  readonly body = document.createElement('div');

  readonly #rows: Rows<Line<R>>;
  readonly #viewport: RowViewport<R> | undefined;
  #lines = new Lines<R>(undefined);
  /** By what a drawn record's row is found. */
  readonly #keys = new WeakMap<R, unknown>();
  readonly #view: Component;
  readonly #config: PainterConfig<R>;

  constructor(view: Component, config: PainterConfig<R>) {
    this.#view = view;
    this.#config = config;
    this.body.className = 'listRows';
    this.#rows = new Rows<Line<R>>(this.body, {
      key: (line) => (line.record ? this.#keyOf(line.record) : `\u0001${line.group?.name}`),
      template: (line) => config.markup(line),
      cls: (line) => config.cls(line),
      decorate: (element, line) => {
        this.#viewport?.put(element, line);
        config.decorate(element, line);
      },
    });
    const { kindOf } = config;
    if (!kindOf) return;
    this.#viewport = new RowViewport<R>(view, this.body, {
      kindOf,
      sample: (line, element) => {
        element.className = config.cls(line);
        render(config.markup(line), element);
      },
      draw: (redraws) => this.#show(redraws),
      scrolled: (first, last, isAtEnd) => config.scrolled(first, last, isAtEnd),
    });
    view.own(this.#viewport);
  }

  get isVirtual(): boolean {
    return this.#viewport !== undefined;
  }

  get lines(): Lines<R> {
    return this.#lines;
  }

  /** Draws everything anew. */
  draw(startsAtTop: boolean): void {
    this.#takeLines(startsAtTop);
    this.#show(true);
  }

  /** Draws what has come and moves the rest, after records were added or have gone. */
  follow(redraws = false): void {
    this.#takeLines(false, !redraws);
    this.#show(redraws, true);
  }

  /** Draws one row again. */
  redraw(record: R): void {
    const index = this.#config.store()?.indexOf(record) ?? -1;
    const line = this.#lines.at(this.#lines.lineOf(index));
    if (line?.record !== record) return; // folded away, or about to be drawn with all others
    if (this.#viewport?.changesHeight(record, line.line)) this.follow();
    this.#rows.redraw(line);
  }

  /** Sets the classes and attributes of one row again. */
  updateClasses(record: R): void {
    this.#rows.updateClasses({ record, index: -1, line: -1 });
  }

  elementOf(record: R): HTMLElement | undefined {
    return this.#rows.elementOf({ record, index: -1, line: -1 });
  }

  find(node: Node | null): { line: Line<R>; element: HTMLElement } | undefined {
    const found = this.#rows.find(node);
    return found && { line: found.item, element: found.element };
  }

  /** Where a row lies in the content; `withTitle` includes the group title above the first row of a group. */
  edgesOf(index: number, withTitle = false): { top: number; bottom: number } | undefined {
    const lines = this.#lines;
    const line = lines.lineOf(index);
    if (line < 0) return undefined;
    const first = withTitle && lines.at(line - 1)?.group ? line - 1 : line;
    const { offsetTop } = this.body; // drop-downs have a gap at their edges
    if (this.#viewport) return { top: offsetTop + lines.top(first), bottom: offsetTop + lines.top(line + 1) };
    const [from, to] = [this.body.children[first], this.body.children[line]];
    if (!(from instanceof HTMLElement) || !(to instanceof HTMLElement)) return undefined;
    return { top: from.offsetTop, bottom: to.offsetTop + to.offsetHeight };
  }

  /** The first and the last record in view; -1 in an empty list. */
  visible(): { first: number; last: number } {
    if (this.#viewport) return this.#viewport.visible();
    const { bottom, top } = this.#view.el.getBoundingClientRect();
    const seen = [...this.body.children].filter((line) => {
      const edges = line.getBoundingClientRect();
      return edges.bottom > top + 1 && edges.top < bottom - 1;
    });
    const position = (element: Element | undefined) => this.find(element ?? null)?.line.index ?? -1;
    return { first: position(seen[0]), last: position(seen.at(-1)) };
  }

  scrollTo(top: number): void {
    if (!this.#viewport) {
      this.#view.el.scrollTop = top;
      return;
    }
    this.#viewport.scrollTo(top);
    this.#viewport.follow();
  }

  setPivot(record: R): void {
    this.#viewport?.setPivot(record);
  }

  #takeLines(startsAtTop: boolean, keepsRows = false): void {
    const viewport = this.#viewport;
    const store = this.#config.store();
    const anchor = startsAtTop ? undefined : viewport?.anchor();
    this.#lines = new Lines(store, { ...this.#config.lines, ...viewport?.heights });
    if (startsAtTop) this.#view.el.scrollTop = 0;
    viewport?.take(this.#lines, store, anchor, keepsRows);
  }

  #show(redraws: boolean, dresses = false): void {
    const { end, first } = this.#viewport?.range() ?? { first: 0, end: this.#lines.length };
    const lines = this.#lines.slice(first, end);
    this.#setKeys(lines);
    this.#rows.show(lines, first, redraws);
    if (dresses && !redraws) for (const line of lines) this.#rows.updateClasses(line);
  }

  #keyOf(record: R): unknown {
    return this.#keys.get(record) ?? record.id;
  }

  /**
   * A record's key is the id under which it was drawn first: a reload keeps the row, and so does the id that the server
   * gives to a new record. Ids may repeat, and then the key is the record itself.
   */
  #setKeys(lines: readonly Line<R>[]): void {
    const taken = new Set<unknown>();
    for (const { record } of lines) {
      if (!record) continue;
      const key = this.#keyOf(record);
      this.#keys.set(record, taken.has(key) ? record : key);
      taken.add(key);
    }
  }
}
