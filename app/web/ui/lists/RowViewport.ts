import type { Component } from '../Component.ts';
import { Timer } from '../timers.ts';
import type { Line, Lines, LinesConfig } from './Lines.ts';
import type { ListData, ListRecord } from './ListData.ts';

// lines drawn beyond the edges at once, and once the list rests
const NEAR = 3;
const SPARE = 20;
// drawn lines stay so far beyond the edges: a screen reader loses its place in the list with each that goes
const KEPT = 60;
const REST = 100;

/** The scroll position by a record: it lies so far below the upper edge. */
export interface Anchor<R> {
  readonly record: R;
  readonly offset: number;
}

export interface ViewportConfig<R extends ListRecord> {
  /** The rows of one kind are equally high. */
  kindOf(record: R): string;
  /** Fills an element like that of a line, to be measured. */
  sample(line: Line<R>, element: HTMLElement): void;
  /** Draws the lines in range: all of them anew, or only those that have come. */
  draw(redraws: boolean): void;
  /** The user, not code, has scrolled: the first and the last record in view. */
  scrolled(first: number, last: number, isAtEnd: boolean): void;
}

/** The visible part of a long list. Only lines near it are drawn, each at its place. */
export class RowViewport<R extends ListRecord> {
  readonly #heights = new Map<string | undefined, number>();
  readonly #kinds = new WeakMap<Element, string | undefined>();
  /** One unseen line of each kind: when its height changes, with the width of the list or the look, so do all others. */
  readonly #samples = document.createElement('div');
  readonly #sizes = new ResizeObserver((entries) => this.#onSampleSizes(entries));
  readonly #places = new WeakMap<HTMLElement, { height: number; top: number }>();
  readonly #rest = new Timer(() => this.#fill());
  #lines: Lines<R> | undefined;
  #first = 0;
  #end = 0;
  #fills = false;
  #pivot: R | undefined;
  /** The position to which code has scrolled, so that its scroll event isn't taken for the user's. */
  #expected: number | undefined;
  // as last read: asking the page again after something was drawn would lay it out anew
  #top = 0;
  #height = 0;
  readonly #view: Component;
  readonly #body: HTMLElement;
  readonly #config: ViewportConfig<R>;

  constructor(view: Component, body: HTMLElement, config: ViewportConfig<R>) {
    this.#view = view;
    this.#body = body;
    this.#config = config;
    view.el.classList.add('virtual');
    this.#samples.className = 'listRows samples';
    this.#samples.setAttribute('aria-hidden', 'true');
    view.listen(view.el, 'scroll', () => this.#onScroll(), { passive: true });
    view.watchSize();
    view.on('resize', () => this.follow());
  }

  /** How high lines are: one of each kind is drawn and measured. */
  get heights(): Pick<LinesConfig<R>, 'rowHeight' | 'titleHeight'> {
    return {
      rowHeight: (record, index) => {
        const kind = this.#config.kindOf(record);
        return this.#heights.get(kind) ?? this.#measure(kind, { record, index, line: 0 });
      },
      titleHeight: (title) => this.#heights.get(undefined) ?? this.#measure(undefined, title),
    };
  }

  /** Whether a record has become of another kind since its line was placed. */
  changesHeight(record: R, line: number): boolean {
    const lines = this.#lines;
    return (
      lines !== undefined && this.#heights.get(this.#config.kindOf(record)) !== lines.top(line + 1) - lines.top(line)
    );
  }

  /** The record whose place is kept while the lines change. */
  anchor(): Anchor<R> | undefined {
    const lines = this.#lines;
    if (!lines?.length) return undefined;
    this.#look();
    const top = this.#top;
    if (top <= 0) return undefined;
    const first = lines.lineAt(top);
    const line = lines.at(first)?.record ? first : first + 1;
    const record = lines.at(line)?.record;
    return record && { record, offset: lines.top(line) - top };
  }

  setPivot(record: R): void {
    this.#pivot = record;
  }

  /**
   * Takes the new lines, and puts the anchor where it was. A list with other records altogether begins at its top. With
   * `keepsRows`, rows that stay are left in the page: when one goes, screen readers lose the row that has the focus.
   */
  take(lines: Lines<R>, data: ListData<R> | undefined, anchor: Anchor<R> | undefined, keepsRows: boolean): void {
    const before = this.#lines?.slice(this.#first, this.#end) ?? [];
    const isOther = !before.some((one) => one.record && data?.getById(one.record.id));
    if (keepsRows && !isOther) this.#end += lines.length - (this.#lines?.length ?? 0);
    else this.#first = this.#end = 0;
    this.#lines = lines;
    this.#body.style.height = `${lines.height}px`;
    const pivot = this.#pivot && data?.getById(this.#pivot.id);
    const record = pivot ?? (anchor && data?.getById(anchor.record.id));
    this.#pivot = undefined;
    if (record && data) {
      const line = lines.lineOf(data.indexOf(record));
      if (!pivot) this.scrollTo(lines.top(line) - (anchor?.offset ?? 0));
      else this.scrollTo(lines.top(lines.at(line - 1)?.group ? line - 1 : line));
    } else if (this.#top > 0 && isOther) this.scrollTo(0);
    // at the top nothing can have moved, and asking the page would lay it out before the new rows are there
    if (this.#top > 0 || record || (this.#height === 0 && lines.length > 0)) this.#look();
    this.#rest.restart(REST);
  }

  scrollTo(top: number): void {
    const { el } = this.#view;
    const before = el.scrollTop;
    if (Math.abs(before - top) < 1) return;
    el.scrollTop = top;
    if (el.scrollTop !== before) this.#expected = el.scrollTop;
  }

  /** Draws what the present position needs. */
  follow(): void {
    const lines = this.#lines;
    if (!lines) return;
    this.#look();
    const { end, first } = this.#needed(lines, NEAR - 1);
    if (first < this.#first || end > this.#end) this.#config.draw(false);
    this.#rest.restart(REST);
  }

  /** The lines to be drawn now. */
  range(): { first: number; end: number } {
    const lines = this.#lines;
    if (!lines) return { first: 0, end: 0 };
    const needed = this.#needed(lines, this.#fills ? SPARE : NEAR);
    const overlaps = needed.first <= this.#end && needed.end >= this.#first && this.#end > this.#first;
    if (overlaps) {
      const kept = this.#needed(lines, KEPT);
      needed.first = Math.min(needed.first, Math.max(this.#first, kept.first));
      needed.end = Math.max(needed.end, Math.min(this.#end, kept.end));
    }
    this.#first = needed.first;
    this.#end = needed.end;
    return needed;
  }

  /** Puts the element of a line in its place. */
  put(element: HTMLElement, { line }: Line<R>): void {
    const lines = this.#lines;
    if (!lines) return;
    const top = lines.top(line);
    const height = lines.top(line + 1) - top;
    const before = this.#places.get(element);
    if (before?.top === top && before.height === height) return;
    this.#places.set(element, { height, top });
    element.style.transform = `translateY(${top}px)`;
    element.style.height = `${height}px`;
  }

  visible(): { first: number; last: number } {
    this.#look();
    return this.#visible();
  }

  destroy(): void {
    this.#rest.destroy();
    this.#sizes.disconnect();
  }

  #look(): void {
    const { el } = this.#view;
    this.#top = el.scrollTop;
    this.#height = el.clientHeight;
  }

  #visible(): { first: number; last: number } {
    const position = (y: number) => this.#lines?.at(this.#lines.lineAt(y))?.index ?? -1;
    return { first: position(this.#top), last: position(this.#top + this.#height - 1) };
  }

  #needed(lines: Lines<R>, margin: number): { first: number; end: number } {
    return {
      first: Math.max(lines.lineAt(this.#top) - margin, 0),
      end: Math.min(lines.lineAt(this.#top + this.#height) + 1 + margin, lines.length),
    };
  }

  #measure(kind: string | undefined, line: Line<R>): number {
    const element = document.createElement('div');
    this.#samples.append(element);
    if (!this.#samples.isConnected) this.#view.el.append(this.#samples); // behind the real rows
    this.#config.sample(line, element);
    const { height } = element.getBoundingClientRect();
    this.#heights.set(kind, height);
    this.#kinds.set(element, kind);
    this.#sizes.observe(element);
    return height;
  }

  #fill(): void {
    if (!this.#view.live) return;
    this.#fills = true;
    this.#config.draw(false);
    this.#fills = false;
  }

  #onScroll(): void {
    this.follow();
    const isOurs = this.#expected !== undefined && Math.abs(this.#top - this.#expected) < 1;
    this.#expected = undefined;
    if (isOurs) return;
    const { first, last } = this.#visible();
    // scaled pages stop a fraction of a pixel before the end
    this.#config.scrolled(first, last, this.#top + this.#height >= (this.#lines?.height ?? 0) - 2);
  }

  #onSampleSizes(entries: readonly ResizeObserverEntry[]): void {
    let hasChanged = false;
    for (const { borderBoxSize, target } of entries) {
      const kind = this.#kinds.get(target);
      const height = borderBoxSize[0].blockSize;
      // a hidden list has no heights
      if (height === 0 || Math.abs((this.#heights.get(kind) ?? 0) - height) < 0.1) continue;
      this.#heights.set(kind, height);
      hasChanged = true;
    }
    if (hasChanged) this.#view.update();
  }
}
