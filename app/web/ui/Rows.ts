import { place } from './place.ts';
import { type Markup, render } from './render.ts';

export interface RowsConfig<T> {
  /** What stays the same while a row is redrawn or moves; any value, an empty text too. */
  key(item: T): unknown;
  template(item: T, index: number): Markup;
  /** The classes of the row's own element. */
  cls?(item: T, index: number): string;
  /** Sets roles, state and positions on the row's element, after each drawing. */
  decorate?(element: HTMLElement, item: T, index: number): void;
}

interface Row<T> {
  element: HTMLElement;
  item: T;
  index: number;
}

/**
 * The rows of a list, each in an element of its own: one can be redrawn alone, and reordering keeps the elements, with
 * an editor that may be open in one. Their parent element must have no other content.
 */
export class Rows<T> {
  readonly #rows = new Map<unknown, Row<T>>();
  readonly #byElement = new WeakMap<Element, Row<T>>();
  readonly #parent: HTMLElement;
  readonly #config: RowsConfig<T>;

  constructor(parent: HTMLElement, config: RowsConfig<T>) {
    this.#parent = parent;
    this.#config = config;
  }

  /**
   * Shows exactly these items, in this order; `from` is the index of the first one in the whole list. Without `redraws`
   * only rows that come in are drawn, as when a long list is scrolled.
   */
  show(items: readonly T[], from = 0, redraws = true): void {
    const gone = new Set(this.#rows.keys());
    const added = redraws ? undefined : new Set<Row<T>>();
    const next: Row<T>[] = items.map((item, n) => {
      const key = this.#config.key(item);
      gone.delete(key);
      let row = this.#rows.get(key);
      if (!row) {
        row = this.#make(key, item);
        added?.add(row);
      }
      row.item = item;
      row.index = from + n;
      return row;
    });
    for (const key of gone) {
      this.#rows.get(key)?.element.remove();
      this.#rows.delete(key);
    }
    // from the end, so that each row finds its follower in place; rows that stay in order aren't touched
    let before: Element | null = null;
    for (const row of next.reverse()) {
      place(this.#parent, row.element, before);
      before = row.element;
    }
    for (const row of added ?? next) this.#draw(row);
  }

  /** Draws one row again; nothing when it isn't shown. */
  redraw(item: T): void {
    const row = this.#rows.get(this.#config.key(item));
    if (!row) return;
    row.item = item;
    this.#draw(row);
  }

  /** Sets the classes and attributes of one row again, and leaves its content alone. */
  updateClasses(item: T): void {
    const row = this.#rows.get(this.#config.key(item));
    if (row) this.#updateClasses(row);
  }

  elementOf(item: T): HTMLElement | undefined {
    return this.#rows.get(this.#config.key(item))?.element;
  }

  /** The item whose row holds this node; a row that has left is still known. */
  find(node: Node | null): { item: T; index: number; element: HTMLElement } | undefined {
    let at = node instanceof Element ? node : (node?.parentElement ?? null);
    while (at && !this.#byElement.has(at)) at = at.parentElement;
    return at ? this.#byElement.get(at) : undefined;
  }

  #make(key: unknown, item: T): Row<T> {
    const row = { element: document.createElement('div'), item, index: -1 };
    this.#rows.set(key, row);
    this.#byElement.set(row.element, row);
    return row;
  }

  #draw(row: Row<T>): void {
    render(this.#config.template(row.item, row.index), row.element);
    this.#updateClasses(row);
  }

  #updateClasses({ element, item, index }: Row<T>): void {
    const { cls, decorate } = this.#config;
    if (cls) {
      const name = cls(item, index);
      if (element.className !== name) element.className = name;
    }
    decorate?.(element, item, index);
  }
}
