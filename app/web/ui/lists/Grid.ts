import { environment } from '../environment.ts';
import { html, type Markup } from '../render.ts';
import type { Question } from '../Source.ts';
import { AbstractItemList, type ItemListConfig, type ItemListEvents } from './AbstractItemList.ts';
import { Column, type ColumnConfig, type SortDirection } from './Column.ts';
import { GridHeader } from './GridHeader.ts';
import type { ListRecord } from './ListData.ts';
import { RowView, type RowViewConfig } from './RowView.ts';
import './Grid.css';

export interface GridEvents<R extends ListRecord = ListRecord> extends ItemListEvents<R> {
  /** The user wants another order; the listener sorts or loads. */
  changesort: [column: Column<R>, property: string, direction: SortDirection];
  beforesort: Question<[column: Column<R>]>;
  columnshow: [grid: Grid<R>, column: Column<R>];
  columnhide: [grid: Grid<R>, column: Column<R>];
  /** The user has chosen a width. */
  columnresize: [grid: Grid<R>];
}

export interface GridConfig<R extends ListRecord = ListRecord> extends Omit<ItemListConfig<R>, 'view'> {
  columns: readonly ColumnConfig<R>[];
  /** The rows, apart from their markup; or a function that makes a view of its own around that markup. */
  rows: Omit<RowViewConfig<R>, 'row'> | ((row: (record: R, index: number) => Markup) => RowView<R>);
  hideHeaders?: boolean;
  /** Every second row has another background. */
  stripeRows?: boolean;
  /** Under this name widths, order and visibility of the columns are kept for the next start. */
  stateId?: string;
}

interface KeptColumn {
  id: string;
  width?: number;
  hidden: boolean;
}

/**
 * A list in columns.
 *
 *     new Grid({ rows: { store: mails }, columns: [{ dataIndex: 'subject', text: 'Subject', flex: 1 }] })
 */
export class Grid<R extends ListRecord = ListRecord> extends AbstractItemList<R> {
  static override readonly alias: string = 'grid';
  static override readonly cls: string = 'itemList grid';
  declare readonly events: GridEvents<R>;

  readonly #stateId: string | undefined;
  #columns: Column<R>[];

  constructor({ columns, hideHeaders, rows, stateId, stripeRows, ...config }: GridConfig<R>) {
    const made = columns.map((column) => new Column<R>(column));
    const cells = (record: R, index: number) => this.#row(record, index);
    super({ ...config, view: typeof rows === 'function' ? rows(cells) : new RowView<R>({ ...rows, row: cells }) });
    this.#columns = made;
    this.#stateId = stateId;
    this.#restore();
    this.el.classList.toggle('striped', stripeRows ?? false);
    for (const column of made) this.#follow(this.own(column));
    const view = this.getView();
    view.el.classList.add('gridView');
    if (!hideHeaders) {
      const header = this.add(
        new GridHeader(() => this.#columns as readonly Column[], {
          show: (column, isShown) => this.showColumn(column as Column<R>, isShown),
          move: (column, before) => this.moveColumn(column as Column<R>, before as Column<R> | undefined),
          resized: () => {
            this.#keep();
            this.fire('columnresize', this);
          },
        }),
        0,
      );
      for (const column of made) column.on('change', () => header.requestUpdate());
      this.listen(view.el, 'scroll', () => (header.el.scrollLeft = view.el.scrollLeft), { passive: true });
    }
    this.#layOut();
  }

  /** From the first to the last, hidden ones too. */
  get columns(): readonly Column<R>[] {
    return this.#columns;
  }

  getColumn(id: string): Column<R> | undefined {
    return this.#columns.find((column) => column.id === id);
  }

  /** Shows or hides a column as the user does. */
  showColumn(column: Column<R>, isShown = true): void {
    if (column.hidden !== isShown) return;
    column.setHidden(!isShown);
    this.#keep();
    this.fire(isShown ? 'columnshow' : 'columnhide', this, column);
  }

  /** Puts a column before another, or at the end. */
  moveColumn(column: Column<R>, before: Column<R> | undefined): void {
    const rest = this.#columns.filter((one) => one !== column);
    const place = before ? rest.indexOf(before) : rest.length;
    this.#columns = rest.toSpliced(place, 0, column);
    this.#keep();
    column.fire('change', column);
  }

  /** Marks the column by whose field the list is sorted now; without a property none is. */
  showSort(property?: string, direction?: SortDirection): void {
    const sorted = this.#columns.find(
      ({ dataIndex, sortProperty }) => property === dataIndex || property === sortProperty,
    );
    if (property !== undefined && !sorted) return;
    for (const column of this.#columns) column.setSortState(column === sorted ? direction : undefined, true);
  }

  #follow(column: Column<R>): void {
    column.on('change', () => {
      // only one column has a mark
      if (column.direction) for (const one of this.#columns) if (one !== column) one.setSortState(undefined);
      this.#layOut();
      this.getView().requestUpdate();
    });
    column.on('beforesort', () => this.ask('beforesort', column));
    column.on('changesort', (...sort) => this.fire('changesort', ...sort));
  }

  #row(record: R, index: number): Markup {
    const shown = this.#columns.filter((column) => !column.hidden);
    return html`${shown.map((column) => {
      const { align = 'start', cls = '', renderer } = column.config;
      const value = fieldOf(record, column.dataIndex);
      return html`<div class="gridCell ${align} ${cls}">${
        renderer ? renderer(value, record, index) : value === undefined || value === null ? '' : String(value)
      }</div>`;
    })}`;
  }

  #layOut(): void {
    const shown = this.#columns.filter((column) => !column.hidden);
    const min = shown.reduce((sum, { minWidth, width = minWidth }) => sum + width, 0);
    this.el.style.setProperty('--columns', shown.map(({ track }) => track).join(' '));
    this.el.style.setProperty('--columns-min', `${min}px`);
  }

  #keep(): void {
    if (!this.#stateId) return;
    const kept: KeptColumn[] = this.#columns.map(({ hidden, id, width }) => ({ id, hidden, width }));
    environment.viewState.set(this.#stateId, { columns: kept });
  }

  #restore(): void {
    const kept = this.#stateId ? environment.viewState.get(this.#stateId) : undefined;
    const columns = (kept as { columns?: unknown } | undefined)?.columns;
    if (!Array.isArray(columns)) return;
    const places = new Map<string, number>();
    for (const [place, one] of (columns as Partial<KeptColumn>[]).entries()) {
      const column = typeof one?.id === 'string' ? this.getColumn(one.id) : undefined;
      if (!column) continue;
      places.set(column.id, place);
      if (column.config.hideable !== false) column.setHidden(one.hidden === true);
      // a width that is a share of the free room must stay a share
      if (typeof one.width === 'number' && one.width !== column.width) column.setWidth(one.width);
    }
    const placeOf = (column: Column<R>) => places.get(column.id) ?? this.#columns.indexOf(column);
    this.#columns = [...this.#columns].sort((a, b) => placeOf(a) - placeOf(b));
  }
}

/** Records of the client answer by name; plain ones have the field itself. */
function fieldOf(record: ListRecord, name: string): unknown {
  const { value } = record as { value?: unknown };
  return typeof value === 'function' ? value.call(record, name) : (record as unknown as Record<string, unknown>)[name];
}

declare global {
  interface ComponentAliases {
    grid: Grid;
  }
}
