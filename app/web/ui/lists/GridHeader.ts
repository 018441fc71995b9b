/*
 * Draws the header row of a grid and turns clicks, keys, drags and the menu into changes of its
 * columns. Sorting and widths are set on the Column itself, while order, visibility and the news
 * of a chosen width go through HeaderRequests to the owner of the list. The header keeps no copy
 * of the columns: it asks for them anew at each drawing and each action, so the owner must request
 * an update when they change.
 */
import { Component } from '../Component.ts';
import { trackDrag } from '../drag/trackDrag.ts';
import { environment } from '../environment.ts';
import { Menu, type MenuEntry } from '../floating/Menu.ts';
import { followPointer } from '../panel/followPointer.ts';
import { html, type Markup, nothing } from '../render.ts';
import type { Column } from './Column.ts';

/** What the user does with the columns; the grid carries it out. */
export interface HeaderRequests {
  show(column: Column, isShown: boolean): void;
  /**
   * Without `before` the column goes to the end.
   */
  move(column: Column, before: Column | undefined): void;
  /** A width was chosen. */
  resized(column: Column): void;
}

// narrower ones could hardly be caught again
const MIN_WIDTH = 10;
// pixels by which a key widens
const STEP = 10;

/** The names of the columns: a click sorts, the edges widen, a drag puts in another order, a right click offers more. */
export class GridHeader extends Component {
  static override readonly cls: string = 'gridHeader';

  #menu: Menu | undefined;
  /**
   * A function and not an array, because the grid puts a new array in place of the old one with
   * every move.
   */
  readonly #columns: () => readonly Column[];
  readonly #requests: HeaderRequests;

  constructor(columns: () => readonly Column[], requests: HeaderRequests) {
    super();
    this.#columns = columns;
    this.#requests = requests;
    this.el.setAttribute('role', 'group');
  }

  protected override template(): Markup {
    const shown = this.#columns().filter((column) => !column.hidden);
    return html`<div class="gridColumns">
      ${shown.map((column) => this.#cell(column))}
    </div>`;
  }

  #cell(column: Column): Markup {
    const { align = 'start', headerCls = '', headerTooltip, menuText, resizable = true } = column.config;
    const { direction, text } = column;
    const { sortAscending, sortDescending } = environment.texts;
    return html`<div
      class="gridHeaderCell ${align} ${text ? '' : 'onlyIconColumn'} ${direction ? 'sorted' : ''}"
      @pointerdown=${(event: PointerEvent) => this.#onPress(event, column)}
      @contextmenu=${(event: MouseEvent) => this.#openMenu(event, column)}
    >
      <button
        type="button"
        title=${headerTooltip ?? nothing}
        aria-label=${text ? nothing : (menuText ?? headerTooltip ?? nothing)}
        @click=${() => column.toggleSort()}
        @keydown=${(event: KeyboardEvent) => this.#onKey(event, column)}
      >
        ${headerCls ? html`<span class="icon ${headerCls}"></span>` : nothing}<span class="ellipsis">${text}</span>${
          direction
            ? html`<span
                class="icon ${direction === 'Asc' ? 'arrowUp' : 'arrowDown'}"
                role="img"
                aria-label=${direction === 'Asc' ? sortAscending : sortDescending}
              ></span>`
            : nothing
        }
      </button>
      ${resizable ? html`<span class="columnEdge" @pointerdown=${(event: PointerEvent) => this.#resize(event, column)}></span>` : nothing}
    </div>`;
  }

  /** What the pointer does by dragging: Shift and an arrow set the width, Ctrl and an arrow the place. */
  #onKey(event: KeyboardEvent, column: Column): void {
    const isBack = event.key === 'ArrowLeft';
    // Equal flags mean neither key or both, so a plain arrow and Ctrl+Shift+arrow are left alone.
    if ((!isBack && event.key !== 'ArrowRight') || event.shiftKey === event.ctrlKey) return;
    event.preventDefault();
    if (event.ctrlKey) {
      const shown = this.#columns().filter(({ hidden }) => !hidden);
      const place = shown.indexOf(column);
      const next = place + (isBack ? -1 : 1);
      if (!shown[next]) return;
      // The column is put before another, so a step forward has to name the one after the
      // neighbour. With A, B, C shown, B to the right gives place 1, next 2 and `shown[3]`, which
      // is undefined and means the end; B to the left goes before `shown[0]`.
      this.#requests.move(column, shown[isBack ? next : next + 1]);
      // Drawn at once, so that the button at the new place is already the moved column's when it
      // gets the focus.
      this.update();
      this.el.querySelectorAll<HTMLElement>('.gridHeaderCell > button')[next]?.focus();
    } else if (column.config.resizable !== false) {
      const cell = event.currentTarget as HTMLElement; // the button fills its cell
      // Measured on the page, since a column with a share of the room has no width of its own;
      // from here on it has a fixed one. `setWidth` also keeps to the column's `minWidth`: with
      // 100, a cell of 105 shrinks to 100, not 95.
      column.setWidth(Math.max(cell.offsetWidth + (isBack ? -STEP : STEP), MIN_WIDTH));
      this.#requests.resized(column);
    }
  }

  #resize(event: PointerEvent, column: Column): void {
    if (event.button !== 0) return;
    // Otherwise the press would reach the cell, whose listener starts to drag the whole column.
    event.stopPropagation();
    event.preventDefault();
    const edge = event.currentTarget as HTMLElement; // the element with the listener
    const width = edge.parentElement?.offsetWidth ?? 0;
    // From right to left the edge lies on the other side, so moving by -30 widens by 30.
    const grows = getComputedStyle(this.el).direction === 'rtl' ? -1 : 1;
    followPointer(
      event,
      (x) => column.setWidth(Math.max(width + grows * x, MIN_WIDTH)),
      () => this.#requests.resized(column),
    );
  }

  /** Dragged far enough, a column leaves its place: a line shows where it would go. */
  #onPress(press: PointerEvent, column: Column): void {
    if (press.button !== 0 || press.pointerType === 'touch') return;
    const line = document.createElement('div');
    line.className = 'columnDropLine';
    let before: Column | undefined;
    trackDrag(press, {
      endsOnEscape: true,
      start: () => this.el.append(line),
      move: ({ clientX }) => {
        const shown = this.#columns().filter(({ hidden }) => !hidden);
        const cells = [...this.el.querySelectorAll<HTMLElement>('.gridHeaderCell')];
        const edges = cells.map((cell) => cell.getBoundingClientRect());
        // The first cell whose middle lies beyond the pointer. With cells from 0 to 100 and 100 to
        // 200, 120 gives the second one, as 120 < 150; 170 gives -1, which means after the last.
        const next = edges.findIndex(({ left, width }) => clientX < left + width / 2);
        before = next < 0 ? undefined : shown[next];
        const x = next < 0 ? (edges.at(-1)?.right ?? 0) : edges[next].left;
        line.style.left = `${x - this.el.getBoundingClientRect().left}px`;
      },
      end: (event) => {
        line.remove();
        // No event means that the drag ended without a drop, and a column before itself would stay
        // where it is.
        if (event && before !== column) this.#requests.move(column, before);
      },
    });
  }

  #openMenu(event: MouseEvent, column: Column): void {
    event.preventDefault();
    event.stopPropagation();
    const { columns, sortAscending, sortDescending } = environment.texts;
    const isSortable = column.config.sortable !== false;
    // Hidden columns are listed too, as this is where they can be shown again. Those without any
    // name, or with `hideable` false, are left out.
    const named = this.#columns().filter(({ config, text }) => config.hideable !== false && (config.menuText || text));
    const entries: MenuEntry[] = [
      { text: sortAscending, iconCls: 'arrowUp', value: 'Asc', disabled: !isSortable },
      { text: sortDescending, iconCls: 'arrowDown', value: 'Desc', disabled: !isSortable },
      '-',
      { text: columns, isHeading: true },
      ...named.map((one) => ({
        text: one.config.menuText ?? one.text,
        checked: !one.hidden,
        staysOpen: true,
        value: one,
      })),
    ];
    this.#menu?.destroy();
    const menu = this.own(new Menu({ items: entries }));
    this.#menu = menu;
    menu.on('click', (_, item) => {
      const value = item?.value;
      // Sets the chosen direction directly instead of toggling; if the column already has it,
      // `setSortState` does nothing.
      if (value === 'Asc' || value === 'Desc') column.setSortState(value);
      else if (item && value) this.#requests.show(value as Column, item.checked);
    });
    menu.showAt([event.clientX, event.clientY]);
  }
}
