import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Folder } from '../world/folder.ts';
import type { Item, ItemFolderType, ItemKind } from '../world/item.ts';
import { canRead } from '../world/rights.ts';
import { readStamp } from '../world/zone.ts';
import type { Call } from './call.ts';
import { passes, sortBy, type Value } from './query.ts';
import { subscriptionsOf } from './subscriptions.ts';

type Query = ApiRecord<'SearchQuery'>;
export type ItemTest<T> = (item: T) => boolean;

/** A kind of item that clients can list. */
export interface ListedKind<T extends Item> extends ItemKind<T> {
  /** What a query can sort by and ask for. */
  readonly columns: Readonly<Record<string, (item: T) => Value>>;
  /** The columns that are moments in ms; conditions give them as date texts. */
  readonly dateColumns?: readonly string[];
  /** The test for a condition that is no plain comparison with a column, such as a search; else nothing. */
  readCondition?(call: Call, condition: ApiRecord<'SubCondition'>): ItemTest<T> | undefined;
}

/** All items of the folders that match, in the query's order. No folder means every folder of that kind. */
export function listItems<T extends Item>(
  call: Call,
  kind: ListedKind<T>,
  folderIds: readonly string[],
  query: Query,
): readonly T[] {
  const folders = foldersNamed(call, folderIds, kind.folderType);
  const orderBy = query.orderBy ?? [];
  const language = call.account.language;
  const sort = (items: Iterable<T>) =>
    sortBy([...items], orderBy, (item, column) => columnOf(kind, column)?.(item), language);

  const test = readConditions(call, kind, query);
  if (folders.length === 1 && folders[0].type === kind.folderType) {
    // the next page of the same folder mustn't sort everything again
    const [folder] = folders;
    const sorted = folder.cachedOrder(JSON.stringify([language, orderBy]), () => sort(folder.itemsOf(kind).values()));
    return test ? sorted.filter(test) : sorted;
  }
  const items = folders.flatMap((folder) => [...folder.itemsOf(kind).values()]);
  return sort(test ? items.filter(test) : items);
}

/** The folders that a list read names; if it names none, the user's own, subscribed and public ones of that type. */
export function foldersNamed(call: Call, folderIds: readonly string[], type: ItemFolderType): Folder[] {
  if (folderIds.length > 0) return [...new Set(folderIds)].map((id) => call.readable(id));
  const { account, world } = call;
  const subscribed = [...subscriptionsOf(account).subscribed].flatMap((id) => world.folder(id) ?? []);
  const all = new Set([...account.mailbox.folders.values(), ...subscribed, ...world.publicMailbox.folders.values()]);
  return [...all].filter((folder) => folder.type === type && canRead(call.access(folder)));
}

/** Only the fields that a query asks for, which uncovers clients that save half-loaded records. */
export function withFields<R extends object>(record: R, fields: readonly string[] | undefined): Partial<R> {
  if (!fields) return record;
  const asked: Partial<R> = {};
  // unknown names drop out
  for (const field of fields as readonly (keyof R)[]) if (Object.hasOwn(record, field)) asked[field] = record[field];
  return asked;
}

function readConditions<T extends Item>(call: Call, kind: ListedKind<T>, query: Query): ItemTest<T> | undefined {
  const tests = (query.conditions ?? []).map((condition): ItemTest<T> => {
    const special = kind.readCondition?.(call, condition);
    if (special) return special;
    const { fieldName = '', comparator = 'Eq', value } = condition;
    const read = columnOf(kind, fieldName);
    if (!read) return () => true;
    const isDate = kind.dateColumns?.includes(fieldName);
    const wanted = isDate ? (readStamp(String(value), call.account.timeZone) ?? 0) : toValue(value);
    return (item) => passes(read(item), comparator, wanted);
  });
  if (tests.length === 0) return undefined;
  if (query.combining === 'Or') return (item) => tests.some((test) => test(item));
  return (item) => tests.every((test) => test(item));
}

function columnOf<T extends Item>({ columns }: ListedKind<T>, name: string): ((item: T) => Value) | undefined {
  return Object.hasOwn(columns, name) ? columns[name] : undefined;
}

function toValue(value: unknown): Value {
  return typeof value === 'number' || typeof value === 'boolean' ? value : String(value ?? '');
}
