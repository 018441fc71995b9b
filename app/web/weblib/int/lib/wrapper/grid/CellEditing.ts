/*
 * Lets one text editor wander over the cells of a grid. Clicks and keys on the view choose a row
 * and a column, and the editor is laid over that cell. When the editor completes, the value goes
 * into the row, then the store is told, and then the owner through `onChange`. The remembered cell
 * links the two halves, so it must change only after the previous edit is completed.
 */
import { Editor } from '../../../../../ui/fields/Editor.ts';
import { TextField } from '../../../../../ui/fields/TextField.ts';
import type { Column } from '../../../../../ui/lists/Column.ts';
import type { Grid } from '../../../../../ui/lists/Grid.ts';
import { Source } from '../../../../../ui/Source.ts';
import type { GridRow, GridStore } from './GridStore.ts';

export interface CellEditingConfig {
  grid: Grid<GridRow>;
  store: GridStore;
  /** The ids of the columns that can be edited. */
  columns: readonly string[];
  editsAtOneClick(): boolean;
  onChange(): void;
}

/** Edits cells in place: by a double click, a tap, Enter or F2. Tab goes on to the next cell of the row. */
export class CellEditing extends Source {
  readonly #config: CellEditingConfig;
  readonly #editor = this.own(new Editor({ matchesWidth: true, field: new TextField({ selectOnFocus: true }) }));
  #cell: { row: GridRow; column: Column<GridRow> } | undefined;

  constructor(config: CellEditingConfig) {
    super();
    this.#config = config;
    const view = config.grid.getView();
    this.listen(view, 'itemdblclick', (_, row, element, __, event) => this.#startAt(row, element, event));
    this.listen(view, 'itemclick', (_, row, element, __, event) => {
      const isTap = event instanceof PointerEvent && event.pointerType === 'touch';
      if (isTap || config.editsAtOneClick()) this.#startAt(row, element, event);
    });
    this.listen(view.el, 'keydown', (event) => {
      const row = view.selection.getLastFocused();
      if (!row || (event.key !== 'Enter' && event.key !== 'F2')) return;
      event.preventDefault();
      this.#start(row, this.#editable[0]);
    });
    this.#editor.on('specialkey', (_, event) => event.key === 'Tab' && this.#moveOn(event));
    this.#editor.on('complete', (_, value) => this.#take(value));
  }

  complete(): void {
    this.#editor.completeEdit();
  }

  /**
   * Hidden columns are left out because positions in this list are used as positions among a row's
   * cells: with B hidden in A, B, C, the cell of C is child 1.
   */
  get #shown(): Column<GridRow>[] {
    return this.#config.grid.columns.filter((column) => !column.hidden);
  }

  get #editable(): Column<GridRow>[] {
    return this.#shown.filter((column) => this.#config.columns.includes(column.id));
  }

  #startAt(row: GridRow, element: HTMLElement, { clientX }: MouseEvent): void {
    // by position, because a cell is only as high as its text
    const at = [...element.children].findIndex((cell) => clientX < cell.getBoundingClientRect().right);
    // A click to the right of the last cell gives -1, hence undefined, which is never among the
    // editable columns.
    const column = this.#shown[at];
    if (this.#editable.includes(column)) this.#start(row, column);
  }

  #start(row: GridRow, column: Column<GridRow> | undefined): void {
    // Must come before `#cell` is replaced, or the old text would be written to the new cell.
    this.complete();
    const view = this.#config.grid.getView();
    // The view draws only rows near the visible ones, so the node is looked up after scrolling.
    view.scrollToRow(row);
    const cell = column && view.getNode(row)?.children[this.#shown.indexOf(column)]?.firstElementChild;
    if (!column || !(cell instanceof HTMLElement)) return;
    this.#cell = { row, column };
    this.#editor.field.input.ariaLabel = column.text;
    this.#editor.startEdit(cell, String(row.value(column.id) ?? ''));
    this.#editor.field.selectText();
  }

  #moveOn(event: KeyboardEvent): void {
    if (!this.#cell) return;
    event.preventDefault();
    const columns = this.#editable;
    // Past either end this is undefined, for example index 0 with Shift gives -1; `#start` then
    // completes the edit and opens no other.
    const next = columns[columns.indexOf(this.#cell.column) + (event.shiftKey ? -1 : 1)];
    this.#start(this.#cell.row, next);
  }

  #take(value: string): void {
    if (!this.#cell || value === this.#editor.startValue) return;
    const { column, row } = this.#cell;
    // The row comes first, so that whoever is notified below already reads the new value. Typing
    // the original text again removes the change, but is still reported.
    row.edit(column.id, value);
    this.#config.store.changed(row, column.id);
    this.#config.onChange();
  }
}
