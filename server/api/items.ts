import {
  ErrorCodeNoSuchEntity,
  ErrorCodeNotPermitted,
  ErrorCodeQuotaReached,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Folder } from '../world/folder.ts';
import { type Content, type Item, type ItemKind, idOf } from '../world/item.ts';
import { isMail } from '../world/mail.ts';
import type { Call } from './call.ts';
import { each, eachOnly, ServerError } from './errors.ts';
import { type ListedKind, listItems, withFields } from './itemList.ts';
import { pageOf } from './query.ts';

/** The fields that the records of all kinds share. */
interface ItemRecord {
  id?: string;
  folderId?: string;
  watermark?: number;
}

/** A kind of item whose methods are the usual ones. `R` is the record in which it travels. */
export interface RecordKind<T extends Item, R extends ItemRecord> extends ListedKind<T> {
  /** The whole record but for `id`, `folderId` and `watermark`. */
  toRecord(item: T, call: Call): R;
  /** The values of a new item that the client leaves out, and of fields that are written as null. */
  defaults(call: Call): Content<T>;
  /**
   * What a written record changes; the rest stays. Throws a `ServerError` to refuse the record.
   * @param old absent for a new item
   */
  readChanges(given: R, call: Call, old?: T): Partial<Content<T>>;
}

type ListParams = { folderIds: string[]; query?: ApiRecord<'SearchQuery'> };
type Ids = { ids: string[] };

/** The usual methods of a kind of item, with rights, watermarks and change notices. `notes.ts` is the example. */
export function itemMethods<T extends Item, R extends ItemRecord>(kind: RecordKind<T, R>) {
  const recordOf = (call: Call, item: T): R => ({
    id: idOf(item),
    folderId: item.folder.id,
    watermark: item.watermark,
    ...kind.toRecord(item, call),
  });
  const changesOf = (call: Call, given: R, old?: T) =>
    withDefaults(kind.readChanges(given, call, old), kind.defaults(call));

  return {
    get(call: Call, { folderIds, query = {} }: ListParams) {
      const found = listItems(call, kind, folderIds, query);
      const list = pageOf(found, query).map((item) => withFields(recordOf(call, item), query.fields));
      return { list, totalItems: found.length };
    },

    getById: (call: Call, { ids }: Ids) => each(ids, (id) => recordOf(call, call.item(kind, id))),

    /** Without a `folderId` the item goes into the user's default folder. */
    create: (call: Call, records: readonly R[]) =>
      each(records, (given, inputIndex) => {
        const folder = targetFolder(call, kind, given.folderId);
        const added = call.write.add<T>(folder, { ...kind.defaults(call), ...changesOf(call, given) });
        return written(call, added, inputIndex);
      }),

    /** Another `folderId` moves the item. A refused record changes nothing. */
    set: (call: Call, records: readonly R[]) =>
      each(records, (given, inputIndex) => {
        const item = call.writeableItem(kind, given.id ?? '');
        const target = given.folderId ? targetFolder(call, kind, given.folderId) : item.folder;
        Object.assign(item, changesOf(call, given, item));
        if (target !== item.folder) return written(call, moveItem(call, item, target), inputIndex);
        call.write.changed(item);
        return written(call, item, inputIndex);
      }),

    ...transferMethods(kind),
  };
}

/** The methods that don't look into an item. */
export function transferMethods<T extends Item>(kind: ItemKind<T>) {
  return {
    remove: (call: Call, { ids }: Ids) => eachOnly(ids, (id) => call.write.remove(call.writeableItem(kind, id))),

    copy(call: Call, { ids, folder }: Ids & { folder: string }) {
      const target = call.writeable(folder);
      return each(ids, (id, inputIndex) => written(call, copyItem(call, call.item(kind, id), target), inputIndex));
    },

    move(call: Call, { ids, folder }: Ids & { folder: string }) {
      const target = call.writeable(folder);
      return each(ids, (id, index) => written(call, moveItem(call, call.writeableItem(kind, id), target), index));
    },
  };
}

/** The named fields of a written record, as far as it has them. */
export function fieldsGiven<R extends object, F extends keyof R>(given: R, fields: readonly F[]): Partial<Pick<R, F>> {
  const taken: Partial<Pick<R, F>> = {};
  for (const field of fields) if (given[field] !== undefined) taken[field] = given[field];
  return taken;
}

/** The folder into which the user writes an item of this kind; the own default folder when none is named. */
export function targetFolder(call: Call, { folderType }: Pick<ItemKind, 'folderType'>, id?: string): Folder {
  const folder = id ? call.writeable(id) : call.account.mailbox.find('FSubDefault', folderType);
  if (!folder) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
  needType(folder, folderType);
  return folder;
}

export function moveItem<T extends Item>(call: Call, item: T, target: Folder): T {
  if (item.folder === target) return item;
  needType(target, item.folder.type);
  if (item.folder.mailbox !== target.mailbox) needRoom(call, target, item);
  return call.write.move(item, target);
}

export function copyItem<T extends Item>(call: Call, item: T, target: Folder): T {
  needType(target, item.folder.type);
  needRoom(call, target, item);
  return call.write.add<T>(target, item);
}

/** The answer for one written item. */
export function written(call: Call, item: Item, inputIndex: number): Required<ApiRecord<'CreateResult'>> {
  return { inputIndex, id: idOf(item), watermark: call.write.watermark };
}

/** Changes in which null, which the catalogue's check lets through for any field, has become the default value. */
export function withDefaults<C extends object>(changes: Partial<C>, defaults: C): Partial<C> {
  const result = { ...changes };
  for (const field in result) if (result[field] === null) result[field] = defaults[field];
  return result;
}

function needType(folder: Folder, type: Folder['type']): void {
  if (folder.type !== type) throw new ServerError(ErrorCodeNotPermitted, 'This folder holds another kind of item.');
}

/** Only mails use up the quota. */
function needRoom(call: Call, target: Folder, item: Item): void {
  const owner = call.world.accounts.get(target.mailbox.user);
  if (isMail(item) && owner && !owner.hasRoomFor(item.size)) {
    throw new ServerError(ErrorCodeQuotaReached, 'The mailbox quota has been reached.');
  }
}
