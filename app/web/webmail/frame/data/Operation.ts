import type { CallResponse } from '../../api/calls/CallResponse.ts';
import type { CallError, Quiet } from '../../api/calls/types.ts';
import type { Filter } from './filters.ts';
import type { Model } from './Model.ts';
import { isSameDeep } from './mapping.ts';
import type { Grouper, Sorter } from './sorting.ts';

/** `create`, `read`, `update`, `destroy`, or an action that a proxy adds. */
export type Action = 'create' | 'read' | 'update' | 'destroy' | (string & {});

/**
 * What a caller says about one read or write. Members of the caller's own travel along and come back with the
 * operation; they are declared where they are used:
 *
 *     declare module '…/frame/data/Operation.ts' { interface OperationOptions { requestTime?: number } }
 */
export interface OperationOptions {
  /** The id of the one record to read. */
  id?: string;
  /** The ids of several records to read in one request. */
  ids?: readonly string[];
  /** Keeps errors from the central error display: all of them, or those with the listed codes. */
  quiet?: Quiet;
  page?: number;
  start?: number;
  limit?: number;
  /** Loaded records join those of the store instead of replacing them. */
  addRecords?: boolean;
  /** Asks for something that no list shows, so it takes the place of no other read. */
  isAside?: boolean;
  /** Further parameters that a proxy may send. */
  params?: Record<string, unknown>;
  /** Length of the plain-text preview asked for with each mail. */
  plainPreviewLimit?: number;
  /** Runs in place of every other handler when a newer read took the place of this one. */
  abort?: () => void;
  scope?: unknown;
}

export interface ResultSet<R extends Model = Model> {
  records: R[];
  /** How many there are on the server; for an answer without a total, how many came. */
  total: number;
}

let orders = 0;

/** Numbers reads and writes in the order in which they are sent. */
export function nextOrder(): number {
  return ++orders;
}

/** One read or write of a store or record through a proxy, and its outcome. */
export class Operation<out R extends Model = Model> {
  readonly order = nextOrder();
  id: string | undefined;
  page: number | undefined;
  start: number | undefined;
  limit: number | undefined;
  addRecords: boolean;
  params: Record<string, unknown>;
  filters: readonly Filter<R>[] = [];
  sorters: readonly Sorter<R>[] = [];
  groupers: readonly Grouper<R>[] = [];

  /** Set when the server has carried it out, for a write at least in part. */
  successful = false;
  /** A newer read took its place, or the request was given up: nothing is to be shown. */
  aborted = false;
  response: CallResponse | undefined;
  resultSet: ResultSet<R> | undefined;
  /** Runs in place of the callback when a newer read took the place of this one. */
  abort: (() => void) | undefined;
  readonly #errors = new Map<R, CallError | undefined>();

  constructor(
    readonly action: Action,
    /** What is written; after a write, what the server has accepted. */
    public records: R[] = [],
    readonly options: OperationOptions = {},
  ) {
    this.id = options.id;
    this.page = options.page;
    this.start = options.start;
    this.limit = options.limit;
    this.addRecords = options.addRecords ?? false;
    this.params = options.params ?? {};
    this.abort = options.abort;
  }

  /** Whether another read is about the same part of the same list. */
  asksLike(other: Operation): boolean {
    const { start, limit, filters } = this;
    return (
      start === other.start &&
      limit === other.limit &&
      filters.length === other.filters.length &&
      filters.every(({ property, value, filterFn }, place) => {
        const its = other.filters[place];
        return its?.property === property && its?.filterFn === filterFn && isSameDeep(its?.value, value);
      })
    );
  }

  /** Records that the server refused. When it accepted others, these have left `records`. */
  get failed(): R[] {
    return [...this.#errors.keys()];
  }

  errorOf(record: R): CallError | undefined {
    return this.#errors.get(record);
  }

  /** Ends a write: it is successful when at least one record was accepted. */
  settle(errors: ReadonlyMap<R, CallError | undefined>): void {
    for (const [record, error] of errors) this.#errors.set(record, error);
    const accepted = this.records.filter((record) => !this.#errors.has(record));
    this.successful = accepted.length > 0 || this.#errors.size === 0;
    if (this.successful) this.records = accepted;
  }
}

export type OperationCallback<R extends Model = Model> = (operation: Operation<R>) => void;

/** What stores and records need of a proxy. */
export interface RecordProxy<R extends Model = Model> {
  /**
   * Carries out an operation. The request has been sent when this returns. Afterwards either the callback runs, once,
   * or the operation's `abort`.
   */
  doRequest(operation: Operation<R>, callback?: OperationCallback<R>, scope?: unknown): unknown;
}
