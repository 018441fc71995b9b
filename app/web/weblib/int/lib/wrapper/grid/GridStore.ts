import type { SortDirection } from '../../../../../ui/lists/Column.ts';
import { type ListRecord, MemoryList } from '../../../../../ui/lists/ListData.ts';
import type { PagedData } from '../../../../../ui/lists/Pager.ts';
import { isRecord, type Tree } from '../../values/tree.ts';
import { type AjaxResponse, type RequestOwner, t_ajax } from '../ajax.ts';

export interface RemoteData {
  t_jsonRpc: { method: string; params?: object };
  /** The member of the result that holds the rows. */
  t_root: string;
  /** True by default. */
  t_isAutoLoaded?: boolean;
}

/** The column that the user has chosen, and then those that order its equal values. */
export interface Sorting {
  columns: readonly string[];
  direction: SortDirection;
}

export class GridRow implements ListRecord {
  index?: number;
  /** What the user has typed, by column; the caller's record stays as it is. */
  changes: Map<string, unknown> | undefined;

  constructor(
    readonly id: string,
    readonly data: Tree,
  ) {}

  value(column: string): unknown {
    return this.changes?.has(column) ? this.changes.get(column) : this.data[column];
  }

  /** A value that is the original one again is no change. */
  edit(column: string, text: string): void {
    this.changes ??= new Map();
    if (text === String(this.data[column] ?? '')) this.changes.delete(column);
    else this.changes.set(column, text);
  }

  get isChanged(): boolean {
    return Boolean(this.changes?.size);
  }

  get values(): Tree {
    return { ...this.data, ...Object.fromEntries(this.changes ?? []) };
  }
}

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'accent' });

/** The rows of a grid: given by the page and sorted here, or read from the server a page at a time. */
export class GridStore extends MemoryList<GridRow> implements PagedData, RequestOwner {
  _t_ajaxRequestStack: (() => void)[] = [];
  /** Page and sorting are those of the rows that are shown, so a failed load changes neither. */
  currentPage = 1;
  sorting: Sorting | undefined;
  /** The last load brought other rows, not newer values of the same ones. */
  hasMoved = false;

  readonly #remote: RemoteData | undefined;
  #total = 0;
  #pending: { isSilent: boolean } | undefined;

  constructor(
    remote: RemoteData | undefined,
    readonly pageSize: number,
  ) {
    super();
    this.#remote = remote;
  }

  getTotalCount(): number {
    return this.#total;
  }

  /** A refresh doesn't count, so that it shows no mask. */
  override isLoading(): boolean {
    return this.#pending?.isSilent === false;
  }

  setData(records: readonly Tree[], total = records.length): void {
    const rows = records.map((data, position) => new GridRow(String(data.id ?? position), data));
    this.#total = total;
    this.loadRecords(this.#remote ? rows : this.#sorted(rows));
  }

  sort(sorting: Sorting): void {
    if (this.#remote) {
      this.#load(1, sorting, false);
      return;
    }
    this.sorting = sorting;
    this.hasMoved = true;
    this.loadRecords(this.#sorted(this.getRange()));
  }

  loadPage(page: number): void {
    this.#load(page, this.sorting, false);
  }

  /** Reads the shown page again. A load that is under way is left to finish, or a slow server would never answer. */
  reload(): void {
    if (!this.#pending) this.#load(this.currentPage, this.sorting, this.getCount() > 0);
  }

  #load(page: number, sorting: Sorting | undefined, isSilent: boolean): void {
    const remote = this.#remote;
    if (!remote) return;
    const pending = { isSilent };
    this.#pending = pending;
    t_ajax.t_abortAllPendingRequests(this);
    this.ask('beforeload', this, undefined);
    const orderBy = sorting?.columns.map((columnName) => ({ columnName, direction: sorting.direction })) ?? [];
    const query = { start: (page - 1) * this.pageSize, limit: this.pageSize, orderBy };
    t_ajax.t_request({
      t_jsonRpc: { method: remote.t_jsonRpc.method, params: { ...remote.t_jsonRpc.params, query } },
      t_requestOwner: this,
      t_callback: (response) => {
        if (this.#pending !== pending) return;
        this.#pending = undefined;
        this.#take(response, remote.t_root, page, sorting);
      },
    });
  }

  #take({ t_result }: AjaxResponse, root: string, page: number, sorting: Sorting | undefined): void {
    const list = t_result?.[root];
    if (!Array.isArray(list)) {
      this.fire('load', this, [], false);
      return;
    }
    const total = Number(t_result?.totalItems ?? list.length);
    const lastPage = Math.max(Math.ceil(total / this.pageSize), 1);
    if (page > lastPage) {
      this.#load(lastPage, sorting, true); // the list has shrunk
      return;
    }
    this.hasMoved = page !== this.currentPage || sorting !== this.sorting;
    this.currentPage = page;
    this.sorting = sorting;
    this.setData(list.filter(isRecord), total);
  }

  #sorted(rows: readonly GridRow[]): readonly GridRow[] {
    if (!this.sorting) return rows;
    const { columns, direction } = this.sorting;
    return rows.toSorted((one, other) => {
      for (const column of columns) {
        const difference = compare(one.value(column), other.value(column));
        if (difference !== 0) return direction === 'Asc' ? difference : -difference;
      }
      return 0;
    });
  }
}

function compare(a: unknown, b: unknown): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : collator.compare(String(a ?? ''), String(b ?? ''));
}
