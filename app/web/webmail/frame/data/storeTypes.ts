import type { Question, SourceEvents } from '../../../ui/Source.ts';
import type { Filter } from './filters.ts';
import type { ListStore } from './ListStore.ts';
import type { Model, ModelClass } from './Model.ts';
import type { Operation, OperationOptions, RecordProxy } from './Operation.ts';
import type { Store } from './Store.ts';
import type { Sorter } from './sorting.ts';

/** Why a record was updated: it was changed, saved, or set back. */
export type UpdateKind = 'edit' | 'commit' | 'reject';

export interface ListEvents<R extends Model = Model, S = ListStore<R>> extends SourceEvents {
  beforeload: Question<[store: S, operation: Operation<R>]>;
  load: [store: S, records: readonly R[], successful: boolean];
  /** Records came in, at a position among the shown ones. */
  add: [store: S, records: readonly R[], position: number];
  remove: [store: S, records: readonly R[]];
  update: [store: S, record: R, kind: UpdateKind, names: readonly string[]];
  /** Other records are in the list, or the same in another order. */
  datachanged: [store: S, records?: readonly R[]];
  /** The whole list is to be drawn anew. */
  refresh: [store: S];
  clear: [store: S];
}

export interface StoreEvents<R extends Model = Model> extends ListEvents<R, Store<R>> {
  beforesync: Question<[store: Store<R>, changes: Changes<R>]>;
  /** A write was answered, and new records have their ids. */
  write: [store: Store<R>, operation: Operation<R>];
}

/** What a store has to write. */
export interface Changes<R extends Model = Model> {
  create: R[];
  update: R[];
  destroy: R[];
}

export interface LoadOptions<R extends Model = Model> extends OperationOptions {
  callback?(records: readonly R[], operation: Operation<R>, successful: boolean): void;
}

export interface ListStoreOptions<R extends Model = Model> {
  model: ModelClass<R>;
  /** The name by which `findStore` finds the store. */
  storeId?: string;
  /** These three are on unless switched off. */
  sortOnLoad?: boolean;
  sortOnFilter?: boolean;
  filterOnLoad?: boolean;
  filters?: readonly Filter<R>[];
  sorters?: readonly Sorter<R>[];
  groupField?: string;
}

export interface StoreOptions<R extends Model = Model> extends ListStoreOptions<R> {
  /** The server access; without one that of the record class. */
  proxy?: RecordProxy<R>;
  /** Loads once, as soon as the code that made the store has ended. */
  autoLoad?: boolean;
  /** Loads once, so many milliseconds after the store was made, whatever `autoLoad` says. */
  delayedLoad?: number | false;
  /** Additions, removals and changes are written at once. */
  autoSync?: boolean;
  /**
   * Changes and creations that the server refuses are undone; otherwise they go out again with the next write. A creation
   * whose outcome is uncertain stays in the list, and the next write looks for it first.
   */
  undoRefused?: boolean;
  /** Records on a page; -1 asks for all, 0 (the default) leaves paging out of the request. */
  pageSize?: number;
  /** The server filters: a change of the filters loads. Otherwise they hide loaded records. */
  remoteFilter?: boolean;
  remoteSort?: boolean;
}
