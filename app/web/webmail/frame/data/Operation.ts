import type { Filter } from './filters.ts';
import type { Model } from './Model.ts';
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
  page?: number;
  start?: number;
  limit?: number;
  /** Loaded records join those of the store instead of replacing them. */
  addRecords?: boolean;
  /** Further parameters that a proxy may send. */
  params?: Record<string, unknown>;
  /** Length of the plain-text preview asked for with each mail. */
  plainPreviewLimit?: number;
  /** Runs in place of every other handler when a newer read took the place of this one. */
  abort?: () => void;
  scope?: unknown;
}

/** The part of the server's answer that stores and their users look at. */
export interface ServerResponse {
  /** The decoded answer; absent when there was none. */
  decoded?: ServerAnswer | null;
  status?: number;
  statusText?: string;
  /** Whether the answer carries an error, or one of the given codes. */
  hasErrors(...codes: number[]): boolean;
  /** Keeps the errors from being shown centrally, because somebody has dealt with them. */
  stopErrorProcessing(): void;
  request?: unknown;
}

export interface ServerAnswer {
  result?: unknown;
  error?: ServerError | null;
}

export interface ServerError {
  code?: number;
  message?: string;
  /** The place of the failed item in the list that was sent. */
  inputIndex?: number;
}

export interface ResultSet<R extends Model = Model> {
  records: R[];
  /** How many there are on the server; for an answer without a total, how many came. */
  total: number;
}

/** One read or write on its way from a store or record through a proxy, and its outcome. */
export class Operation<out R extends Model = Model> {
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
  response: ServerResponse | undefined;
  resultSet: ResultSet<R> | undefined;
  /** Why it failed, where the answer doesn't say it. */
  error: string | undefined;
  /** Runs in place of the callback when a newer read took the place of this one. */
  abort: (() => void) | undefined;
  readonly #errors = new Map<R, ServerError | undefined>();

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

  /** Records of a write that the server refused; they have left `records`. */
  get failed(): R[] {
    return [...this.#errors.keys()];
  }

  errorOf(record: R): ServerError | undefined {
    return this.#errors.get(record);
  }

  /** Takes a record out of those that are written, because the server refused it. */
  refuse(record: R, error?: ServerError): void {
    this.#errors.set(record, error);
    this.records = this.records.filter((other) => other !== record);
  }
}

export type OperationCallback<R extends Model = Model> = (operation: Operation<R>) => void;

/** What stores and records need of a proxy. Each call ends in exactly one run of the callback, or of `abort`. */
export interface RecordProxy<R extends Model = Model> {
  read(operation: Operation<R>, callback?: OperationCallback<R>, scope?: unknown): unknown;
  create(operation: Operation<R>, callback?: OperationCallback<R>, scope?: unknown): unknown;
  update(operation: Operation<R>, callback?: OperationCallback<R>, scope?: unknown): unknown;
  destroy(operation: Operation<R>, callback?: OperationCallback<R>, scope?: unknown): unknown;
}
