import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { folderId, mailboxId } from './ids.ts';
import type { Content, Item, ItemKind } from './item.ts';
import type { StoredMail } from './mail.ts';

export type Access = 'FAccessListingOnly' | 'FAccessReadOnly' | 'FAccessReadWrite' | 'FAccessAdmin';
export type Place = 'FPlaceMailbox' | 'FPlacePublic' | 'FPlaceArchive' | 'FPlaceResources' | 'FPlaceLocations';

/** A right on a folder for a user or group. */
export interface Grant {
  principal: ApiRecord<'Principal'>;
  access: Access;
}

export interface FolderOptions {
  segment: string;
  name: string;
  type: ApiEnum<'folders.FolderType'>;
  place?: Place;
  subType?: ApiEnum<'folders.FolderSubType'>;
  color?: string;
  checked?: boolean;
  published?: boolean;
  grants?: Grant[];
  /** Adds the initial items at the first use of the folder. */
  fill?: (folder: Folder) => void;
}

/** The folders of one user or room, or the public ones. */
export class Mailbox {
  readonly id: string;
  readonly folders = new Map<string, Folder>();
  /** Trees of the mailbox, in the order in which clients see them. */
  readonly roots: Folder[] = [];
  #lastSegment = 0;

  constructor(
    readonly domain: string,
    readonly user: string,
    readonly owner: ApiRecord<'Principal'>,
    /** Its folders don't come with the list of shared mailboxes; clients ask for them one mailbox at a time. */
    readonly isAskedApart = false,
  ) {
    this.id = mailboxId(domain, user);
  }

  /** Adds a folder below another one, or as the root of a tree. */
  add(parent: Folder | undefined, options: FolderOptions): Folder {
    const folder = new Folder(this, parent, options);
    this.folders.set(folder.segment, folder);
    (parent?.children ?? this.roots).push(folder);
    return folder;
  }

  /** A name for the ids of a new folder. It is independent of the folder's name and place, which may change. */
  newSegment(): string {
    do this.#lastSegment++;
    while (this.folders.has(`f${this.#lastSegment}`));
    return `f${this.#lastSegment}`;
  }

  find(subType: ApiEnum<'folders.FolderSubType'>, type: ApiEnum<'folders.FolderType'> = 'FMail'): Folder | undefined {
    for (const folder of this.folders.values()) {
      if (folder.subType === subType && folder.type === type && folder.place !== 'FPlaceArchive') return folder;
    }
    return undefined;
  }
}

export class Folder {
  readonly id: string;
  readonly segment: string;
  readonly type: ApiEnum<'folders.FolderType'>;
  readonly subType: ApiEnum<'folders.FolderSubType'>;
  readonly children: Folder[] = [];
  /** Rights given on this very folder; those of its parents are added. */
  grants: Grant[];
  name: string;
  color: string;
  checked: boolean;
  published: boolean;
  /** Orders that lists asked for, kept until an item changes. */
  readonly #sorted = new Map<string, readonly Item[]>();
  readonly #stored = new Map<number, Item>();
  #lastNumber = 0;
  #fill?: (folder: Folder) => void;
  readonly #rootPlace: Place;

  constructor(
    readonly mailbox: Mailbox,
    public parent: Folder | undefined,
    options: FolderOptions,
  ) {
    this.segment = options.segment;
    this.id = folderId(mailbox.domain, mailbox.user, options.segment);
    this.name = options.name;
    this.type = options.type;
    this.subType = options.subType ?? 'FSubNone';
    this.#rootPlace = options.place ?? 'FPlaceMailbox';
    this.color = options.color ?? '';
    this.checked = options.checked ?? false;
    this.published = options.published ?? false;
    this.grants = options.grants ?? [];
    this.#fill = options.fill;
  }

  /** By number, the oldest first. */
  get items(): ReadonlyMap<number, Item> {
    this.#begin();
    return this.#stored;
  }

  /** The items, if they are of this kind; else none. */
  itemsOf<T extends Item>({
    folderType,
  }: Pick<ItemKind<T>, 'folderType'> & Partial<ItemKind<T>>): ReadonlyMap<number, T> {
    // only items of the folder's own kind are ever added
    return folderType === this.type ? (this.items as ReadonlyMap<number, T>) : new Map();
  }

  get mails(): ReadonlyMap<number, StoredMail> {
    return this.itemsOf<StoredMail>({ folderType: 'FMail' });
  }

  /** That of its tree: a folder can move into the archive. */
  get place(): Place {
    return this.parent?.place ?? this.#rootPlace;
  }

  get level(): number {
    return this.parent ? this.parent.level + 1 : 0;
  }

  /** This folder and everything below it, each folder before its subfolders. */
  *tree(): Generator<Folder> {
    yield this;
    for (const child of this.children) yield* child.tree();
  }

  isWithin(other: Folder): boolean {
    for (let folder: Folder | undefined = this; folder; folder = folder.parent) if (folder === other) return true;
    return false;
  }

  /** The folder's role, or that of the special folder that it lies in. */
  get role(): ApiEnum<'folders.FolderSubType'> {
    for (let folder: Folder | undefined = this; folder; folder = folder.parent) {
      if (folder.subType !== 'FSubNone') return folder.subType;
    }
    return 'FSubNone';
  }

  moveTo(parent: Folder): void {
    this.#leaveParent();
    this.parent = parent;
    parent.children.push(this);
  }

  /** Takes the folder and everything below it out of the mailbox. */
  remove(): void {
    for (const folder of this.tree()) this.mailbox.folders.delete(folder.segment);
    this.#leaveParent();
  }

  /** Without a change notice: for the initial data. Every other change goes through a `Write`. */
  add<T extends Item>(content: Content<T>, watermark: number): T {
    return this.adopt<T>({ ...content }, watermark);
  }

  /** As `add`, but the content itself becomes the item: copying thousands of mails would double their seed's time. */
  adopt<T extends Item>(content: Content<T>, watermark: number): T {
    this.#begin();
    const item = Object.assign(content, { folder: this, number: ++this.#lastNumber, watermark });
    this.#stored.set(item.number, item);
    this.#sorted.clear();
    return item as Item as T; // an item is its content and these three members
  }

  /** The items in an order, which is sorted again only after a change. */
  cachedOrder<T extends Item>(key: string, sort: () => readonly T[]): readonly T[] {
    const order = this.#sorted.get(key) ?? sort();
    this.#sorted.set(key, order);
    return order as readonly T[]; // a folder's items are all of one kind
  }

  /** After an item has changed: as a whole, or only a mail's flags, which leave the usual order by date as it is. */
  forgetOrders(isWhole: boolean): void {
    for (const order of this.#sorted.keys()) {
      if (isWhole || /isSeen|isFlagged|modifiedDate/.test(order)) this.#sorted.delete(order);
    }
  }

  removeItem(item: Item): void {
    this.#stored.delete(item.number);
    this.#sorted.clear();
  }

  /** What the folder starts with comes before anything else. */
  #begin(): void {
    const fill = this.#fill;
    this.#fill = undefined;
    fill?.(this);
  }

  #leaveParent(): void {
    const siblings = this.parent?.children ?? this.mailbox.roots;
    siblings.splice(siblings.indexOf(this), 1);
  }

  get unread(): number {
    let count = 0;
    for (const mail of this.mails.values()) if (!mail.isSeen) count++;
    return count;
  }

  get bytes(): number {
    let sum = 0;
    for (const mail of this.mails.values()) sum += mail.size;
    return sum;
  }
}
