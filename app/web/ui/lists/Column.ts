import type { Markup } from '../render.ts';
import { type Question, Source, type SourceEvents } from '../Source.ts';
import type { ListRecord } from './ListData.ts';

export type SortDirection = 'Asc' | 'Desc';

export interface ColumnConfig<R extends ListRecord = ListRecord> {
  /** The field that the cells show, and by which a click on the header sorts. */
  dataIndex: string;
  itemId?: string;
  text?: string;
  /** What the column is called in the list of columns, where its header has no text. */
  menuText?: string;
  headerCls?: string;
  headerTooltip?: string;
  /** Style classes of the cells. */
  cls?: string;
  /** In pixels; without it, and without a share in the free room, as wide as an icon. */
  width?: number;
  flex?: number;
  minWidth?: number;
  align?: 'start' | 'center' | 'end';
  hidden?: boolean;
  hideable?: boolean;
  resizable?: boolean;
  sortable?: boolean;
  /** The property to sort by, where it isn't the field. */
  sortIndex?: string;
  /** The first click sorts downwards: newest, largest, marked ones first. */
  isDefaultDesc?: boolean;
  /** What else changes when the column shows another field. */
  dataIndexMap?: { readonly [dataIndex: string]: { headerText?: string; sortIndex?: string } };
  /** The markup of a cell; without it the value as text. */
  renderer?(value: unknown, record: R, index: number): Markup;
}

export interface ColumnEvents<R extends ListRecord = ListRecord> extends SourceEvents {
  /** Something that the header or the cells show has changed. */
  change: [column: Column<R>];
  beforesort: Question<[column: Column<R>]>;
  changesort: [column: Column<R>, property: string, direction: SortDirection];
}

const ICON_WIDTH = 26;

/** One column of a grid, which may show another field, width or order at any time. */
export class Column<R extends ListRecord = ListRecord> extends Source {
  declare readonly events: ColumnEvents<R>;

  /** Under this name the grid keeps the column's width and place. */
  readonly id: string;
  readonly config: ColumnConfig<R>;
  readonly minWidth: number;
  #dataIndex = '';
  #sortIndex: string | undefined;
  #text: string;
  #width: number | undefined;
  #hidden: boolean;
  #direction: SortDirection | undefined;

  constructor(config: ColumnConfig<R>) {
    super();
    this.config = config;
    this.itemId = config.itemId;
    this.id = config.itemId ?? config.dataIndex;
    this.minWidth = config.minWidth ?? ICON_WIDTH;
    this.#text = config.text ?? '';
    this.#sortIndex = config.sortIndex;
    this.#width = config.flex === undefined ? (config.width ?? ICON_WIDTH) : undefined;
    this.#hidden = config.hidden ?? false;
    this.#show(config.dataIndex);
  }

  get dataIndex(): string {
    return this.#dataIndex;
  }

  setDataIndex(dataIndex: string): void {
    if (dataIndex === this.#dataIndex) return;
    this.#show(dataIndex);
    this.#notify();
  }

  get text(): string {
    return this.#text;
  }

  get sortProperty(): string {
    return this.#sortIndex ?? this.#dataIndex;
  }

  get hidden(): boolean {
    return this.#hidden;
  }

  setHidden(hidden: boolean): void {
    if (hidden === this.#hidden) return;
    this.#hidden = hidden;
    this.#notify();
  }

  /** None while the column takes its share of the free room. */
  get width(): number | undefined {
    return this.#width;
  }

  setWidth(width: number): void {
    this.#width = Math.round(Math.max(width, this.minWidth));
    this.#notify();
  }

  /** The column's entry in the style sheet's row of columns. */
  get track(): string {
    return this.#width === undefined ? `minmax(${this.minWidth}px, ${this.config.flex}fr)` : `${this.#width}px`;
  }

  get direction(): SortDirection | undefined {
    return this.#direction;
  }

  /** Shows the sort mark of a direction. Unless `isInitial`, `changesort` is raised, whose listener has to sort. */
  setSortState(direction: SortDirection | undefined, isInitial = false): void {
    if (direction === this.#direction) return;
    this.#direction = direction;
    this.#notify();
    if (direction && !isInitial) this.fire('changesort', this, this.sortProperty, direction);
  }

  /** Sorts as the next click on the header does. */
  toggleSort(): void {
    if (this.config.sortable === false || !this.ask('beforesort', this)) return;
    const [first, second] = this.config.isDefaultDesc ? (['Desc', 'Asc'] as const) : (['Asc', 'Desc'] as const);
    this.setSortState(this.#direction === first ? second : first);
  }

  #show(dataIndex: string): void {
    this.#dataIndex = dataIndex;
    const meaning = this.config.dataIndexMap?.[dataIndex];
    this.#text = meaning?.headerText ?? this.#text;
    this.#sortIndex = meaning?.sortIndex ?? this.#sortIndex;
  }

  #notify(): void {
    this.fire('change', this);
  }
}
