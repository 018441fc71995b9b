import { folderTypeOf, itemTypeOf } from './itemKind.ts';
import { SearchQuery } from './SearchQuery.ts';
import {
  type ApiRecord,
  ASSISTANT_METHODS,
  METHODS,
  type MethodName,
  RECORDS,
  type RecordName,
  type Result,
  type ValueOf,
} from './shape.ts';
import type * as api from './types.ts';

/**
 * A record with accessors (`change.getItemId()`), for code that wants them; the client itself reads members directly.
 * They stand on the prototype, so a bound record still compares, serialises and posts to a window as plain data.
 */
export type Bound<N extends RecordName> = ApiRecord<N> &
  Getters<(typeof RECORDS)[N]> &
  Setters<(typeof RECORDS)[N]> &
  (N extends keyof OwnOperations ? OwnOperations[N] : unknown);

export type BoundResult<M extends MethodName> = Result<M> &
  Getters<(typeof METHODS & typeof ASSISTANT_METHODS)[M]['output']>;

interface OwnOperations {
  Change: { getFolderType(): api.FolderType | undefined };
  SearchQuery: SearchQuery;
}

type Getters<T> = { [F in keyof T & string as `get${Capitalize<F>}`]: () => BoundValue<T[F]> | undefined };
type Setters<T> = { [F in keyof T & string as `set${Capitalize<F>}`]: (value: ValueOf<T[F]> | undefined) => void };

type BoundValue<T> = T extends `${infer Of}?`
  ? BoundValue<Of>
  : T extends `${infer Of}[]`
    ? BoundValue<Of>[]
    : T extends RecordName
      ? Bound<T>
      : ValueOf<T>;

/** Gives a decoded record its accessors. Records inside it get theirs when their own getter is called. */
export function bindRecord<N extends RecordName>(name: N, record: ApiRecord<N>): Bound<N> {
  return Object.setPrototypeOf(record, prototypeOf(name, RECORDS[name]));
}

/** Gives the answer of a method a getter for each of its outputs. */
export function bindResult<M extends MethodName>(method: M, result: Result<M>): BoundResult<M> {
  return Object.setPrototypeOf(result, prototypeOf(method, { ...METHODS, ...ASSISTANT_METHODS }[method].output));
}

type Operation = (this: Record<string, unknown>, value?: unknown) => unknown;

const prototypes = new Map<string, object>();

function prototypeOf(name: string, members: Record<string, string>): object {
  const known = prototypes.get(name);
  if (known) return known;
  const prototype = Object.create(name === 'SearchQuery' ? SearchQuery.prototype : Object.prototype);
  for (const [member, type] of Object.entries(members)) {
    const suffix = member.charAt(0).toUpperCase() + member.slice(1);
    define(prototype, `get${suffix}`, function () {
      return bindValue(type.replace(/[[\]?]/g, ''), this[member]);
    });
    define(prototype, `set${suffix}`, function (value) {
      this[member] = value;
    });
  }
  if (name === 'Change') addChangeOperations(prototype);
  prototypes.set(name, prototype);
  return prototype;
}

/** An item's type follows from its identifier; whoever knows better sets it afterwards. */
function addChangeOperations(prototype: object): void {
  define(prototype, 'setItemId', function (itemId) {
    this.itemId = itemId;
    this.itemType = itemTypeOf(itemId);
  });
  define(prototype, 'getFolderType', function () {
    return folderTypeOf(this.itemId);
  });
}

function bindValue(type: string, value: unknown): unknown {
  if (Array.isArray(value)) for (const entry of value) bindValue(type, entry);
  else if (typeof value === 'object' && value && Object.hasOwn(RECORDS, type)) bindRecord(type as RecordName, value);
  return value;
}

/** Not enumerable, so that nobody who copies or walks through a record meets its operations. */
function define(prototype: object, name: string, value: Operation): void {
  Object.defineProperty(prototype, name, { value, configurable: true, writable: true });
}
