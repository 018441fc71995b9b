import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from './account.ts';
import type { Folder } from './folder.ts';
import { type Content, ITEM_NAMES, type Item, idOf } from './item.ts';
import { isMail, type StoredMail } from './mail.ts';
import type { World } from './world.ts';

type ChangeType = ApiEnum<'changes.ChangeType'>;

/**
 * One change with all its consequences. All its notices have the same watermark, so that the client which made the
 * change can recognise them. `done` announces the folders' new counts and must be called, also when the change failed
 * halfway.
 */
export class Write {
  readonly watermark: number;
  readonly #touched = new Set<Folder>();
  readonly #world: World;

  constructor(world: World) {
    this.#world = world;
    this.watermark = world.newWatermark();
  }

  add<T extends Item>(folder: Folder, content: Content<T>, type: ChangeType = 'chtCreated'): T {
    const added = folder.add<T>(content, this.watermark);
    this.#notifyItem(type, added);
    return added;
  }

  remove(item: Item): void {
    item.folder.removeItem(item);
    this.#notifyItem('chtDeleted', item);
  }

  /** An item that changes folder gets a new id. Who sees only one of the folders hears that it has gone, or is new. */
  move<T extends Item>(item: T, target: Folder): T {
    const origin = item.folder;
    origin.removeItem(item);
    const moved = target.add<T>(isMail(item) ? { ...item, isJunk: isJunkIn(target, item) } : item, this.watermark);
    const gone = this.#itemNotice('chtDeleted', item);
    const come = this.#itemNotice('chtCreated', moved);
    const former = { type: 'chtMoved', origId: gone.itemId, origParentId: gone.parentId } as const;
    const [left, reached] = [origin, target].map((folder) => new Set(this.#world.listeners(folder)));
    for (const feed of new Set([...left, ...reached])) {
      feed.add([!reached.has(feed) ? gone : left.has(feed) ? { ...come, ...former } : come]);
    }
    return moved;
  }

  /** After an item's fields have changed. */
  changed(item: Item, type: 'chtModified' | 'chtModifiedMetadata' | 'chtReadFlagChanged' = 'chtModified'): void {
    item.watermark = this.watermark;
    if (isMail(item)) item.modifiedAt = this.#world.clock.now();
    item.folder.forgetOrders(type === 'chtModified');
    const isReadFlag = type === 'chtReadFlagChanged' && isMail(item);
    this.#notifyItem(type, item, isReadFlag ? { messageUnread: item.isSeen ? 0 : 1 } : {});
  }

  /** Sends the folder's content notice though none of its items has changed. */
  touch(folder: Folder): void {
    this.#touched.add(folder);
  }

  /** `only`: nobody else is concerned. */
  folder(type: 'chtCreated' | 'chtModified' | 'chtDeleted', folder: Folder, only?: Account): void {
    const notice = this.#folderNotice(type, folder);
    if (only) only.feed?.add([notice]);
    else this.#notify(folder, notice);
  }

  done(): void {
    for (const folder of this.#touched) {
      const counts = folder.type === 'FMail' ? { messageUnread: folder.unread } : {};
      this.#notify(folder, { ...this.#folderNotice('chtModifiedContent', folder), ...counts });
    }
    this.#touched.clear();
  }

  #notifyItem(type: ChangeType, item: Item, more: ApiRecord<'Change'> = {}): void {
    this.#notify(item.folder, { ...this.#itemNotice(type, item), ...more });
  }

  #itemNotice(type: ChangeType, item: Item): ApiRecord<'Change'> {
    this.touch(item.folder);
    return {
      isFolder: false,
      type,
      itemType: itemTypeOf(item.folder),
      itemId: idOf(item),
      parentId: item.folder.id,
      watermark: this.watermark,
    };
  }

  #folderNotice(type: ChangeType, folder: Folder): ApiRecord<'Change'> {
    return {
      isFolder: true,
      type,
      itemType: itemTypeOf(folder),
      itemId: folder.id,
      parentId: folder.parent?.id ?? '',
      watermark: this.watermark,
    };
  }

  #notify(folder: Folder, notice: ApiRecord<'Change'>): void {
    for (const feed of this.#world.listeners(folder)) feed.add([notice]);
  }
}

const itemTypeOf = ({ type }: Folder) => (type === 'FRoot' ? undefined : ITEM_NAMES[type].inNotice);

/** Spam is what lies in the spam folder. */
function isJunkIn(target: Folder, mail: StoredMail): boolean {
  const isSpam = (folder: Folder) => folder.subType === 'FSubJunkEmail';
  return isSpam(target) || (mail.isJunk && !isSpam(mail.folder));
}
