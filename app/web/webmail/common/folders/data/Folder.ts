import type * as api from '../../../api/api.ts';

/** The server's places, and those that only group headers have. */
export type PlaceType = api.FolderPlaceType | 'FakeIcal' | 'FakeDelegation';

export interface FolderValues extends Omit<api.Folder, 'placeType'> {
  placeType?: PlaceType;
  /** Another user's folder to which the user has subscribed. */
  isSubscribed?: boolean;
}

let newFolders = 0;

/**
 * One folder that the user can see. There is one object for each: the list of all folders keeps it up to date, and
 * trees, menus and mail lists share it. What a tree shows of it (name, place, open or closed) is in its `FolderNode`.
 * Changes go through the list: `folders.write.rename(folder, …)`.
 */
export class Folder {
  readonly isFolder = true;

  /** A new folder has a temporary id until the server has created it. */
  id = '';
  /** As the server stores it; the shown name may differ. */
  name = '';
  type: api.FolderType = 'FMail';
  /** The folder's own role: "is the Inbox". Folders in the Inbox have `FSubNone` here. */
  subType: api.FolderSubType = 'FSubNone';
  /** Only the entry for all contacts has none. */
  placeType?: PlaceType;
  access: api.FolderAccess = 'FAccessReadWrite';
  ownerName = '';
  /** The mailbox that holds the folder. */
  emailAddress = '';
  /** Empty for a mailbox root. */
  parentFolderId = '';
  /** Depth in the list: 0 for the user's own mailbox, 1 for its folders and for the roots of other mailboxes. */
  nestingLevel = 0;
  messageCount = 0;
  /** Kept current by change notices and optimistic updates. */
  messageUnread = 0;
  messageSize = 0;
  /** A calendar: it is shown. A mail folder: its subfolders are. */
  checked = false;
  color = '';
  /** The user shares it with others. */
  isShared = false;
  isDelegated = false;
  published = false;
  isSubscribed = false;
  /** The user is creating it; the view that names it clears the flag. */
  isNewFolder = false;
  /** The server doesn't know it yet. */
  phantom = false;

  /** Absent for a mailbox root. */
  parent: Folder | undefined;
  /** For a group header: the folder in which its new folders are created. */
  standsFor: Folder | undefined;

  constructor(values: FolderValues) {
    this.take(values);
    if (values.id === undefined) {
      this.id = `new-${++newFolders}`;
      this.isNewFolder = true;
      this.phantom = true;
    }
  }

  /** Applies the server's values. Parent and level are set by `FolderList`. */
  take(values: FolderValues): void {
    // assigned one by one for speed: this runs for thousands of folders before the first paint
    this.id = values.id ?? this.id;
    this.name = values.name ?? this.name;
    this.type = values.type ?? this.type;
    this.subType = values.subType ?? this.subType;
    this.placeType = values.placeType ?? this.placeType;
    this.access = values.access ?? this.access;
    this.ownerName = values.ownerName ?? this.ownerName;
    this.emailAddress = values.emailAddress ?? this.emailAddress;
    this.messageCount = values.messageCount ?? this.messageCount;
    this.messageUnread = values.messageUnread ?? this.messageUnread;
    this.messageSize = values.messageSize ?? this.messageSize;
    this.checked = values.checked ?? this.checked;
    this.color = values.color ?? this.color;
    this.isShared = values.isShared ?? this.isShared;
    this.isDelegated = values.isDelegated ?? this.isDelegated;
    this.published = values.published ?? this.published;
    this.isSubscribed = values.isSubscribed ?? this.isSubscribed;
  }

  /** A plain copy. */
  getValues(): FolderValues & { id: string; name: string } {
    const { parent, standsFor, parentFolderId: parentId, isFolder, isNewFolder, phantom, ...values } = this;
    return { ...values, parentId };
  }

  /** The second name of `parentFolderId`. */
  get parentId(): string {
    return this.parentFolderId;
  }

  /** The folder and those around it, from the inside out. */
  *path(): Generator<Folder> {
    for (let folder: Folder | undefined = this; folder; folder = folder.parent) yield folder;
  }

  getName(): string {
    return this.name;
  }

  // Roots and headers

  /** A header of a group in a tree, which the client has made. */
  isFakeFolder(): boolean {
    return this.subType === 'FakeSubType';
  }

  isFoldersRoot(): boolean {
    return this.type === 'FRoot' || this.isFakeFolder();
  }

  /** Whether the user may open it. */
  isSelectable(): boolean {
    return !this.isFoldersRoot() && !this.isAccessListingOnly() && !this.phantom;
  }

  // Roles: its own, or that of a folder around it

  isSentItems(): boolean {
    return this.subType === 'FSubSentItems';
  }

  /** In the trash, or the trash itself. */
  isDeletedFolder(): boolean {
    return this.#liesIn('FSubDeletedItems');
  }

  isDraftFolder(): boolean {
    return this.#liesIn('FSubDrafts');
  }

  isSpamFolder(): boolean {
    return this.#liesIn('FSubJunkEmail');
  }

  t_isSubtypeDefault(): boolean {
    return this.subType === 'FSubDefault';
  }

  isDefaultMailbox(): boolean {
    return this.t_isSubtypeDefault() && this.isPlaceMailbox();
  }

  // Rights

  isReadOnlyFolder(): boolean {
    return this.isAccessReadOnly() || this.isAccessListingOnly();
  }

  isWriteableFolder(): boolean {
    return this.t_isAccessAdmin() || this.isAccessReadWrite();
  }

  t_isAccessAdmin(): boolean {
    return this.access === 'FAccessAdmin';
  }

  isAccessReadWrite(): boolean {
    return this.access === 'FAccessReadWrite';
  }

  isAccessReadOnly(): boolean {
    return this.access === 'FAccessReadOnly';
  }

  /** Visible only as the parent of accessible folders. */
  isAccessListingOnly(): boolean {
    return this.access === 'FAccessListingOnly';
  }

  isSharedByMe(): boolean {
    return this.isShared;
  }

  // Places

  isPlaceMailbox(): boolean {
    return this.placeType === 'FPlaceMailbox';
  }

  t_isPlacePublic(): boolean {
    return this.placeType === 'FPlacePublic';
  }

  isPlaceArchive(): boolean {
    return this.placeType === 'FPlaceArchive';
  }

  t_isPlacePeople(): boolean {
    return this.placeType === 'FPlacePeople';
  }

  t_isPlaceResource(): boolean {
    return this.placeType === 'FPlaceLocations' || this.placeType === 'FPlaceResources';
  }

  /** In the mailbox of another user, a location or a resource. */
  t_isPlaceSubscribed(): boolean {
    return this.t_isPlacePeople() || this.t_isPlaceResource();
  }

  // Kinds

  t_isTypeCalendar(): boolean {
    return this.type === 'FCalendar';
  }

  isTypeMail(): boolean {
    return this.type === 'FMail';
  }

  t_isTypeTask(): boolean {
    return this.type === 'FTask';
  }

  #liesIn(role: api.FolderSubType): boolean {
    for (const folder of this.path()) if (folder.subType === role) return true;
    return false;
  }
}
