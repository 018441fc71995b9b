import { Source } from '../../../../ui/Source.ts';
import { changeDistributor } from '../../../api/api.ts';
import { mayPass } from '../../../api/calls/attempt.ts';
import { ErrorCodeNoSuchEntity } from '../../../api/catalogue/consts.ts';
import type { Change } from '../../../api/feed/Change.ts';
import { isFolderId } from '../../../api/feed/GuidParser.ts';
import { constants } from '../../../frame/start/constants.ts';
import { getFolders } from '../../folders/data/startFolders.ts';
import { announce } from './announce.ts';
import { autoFolderId } from './ContactData.ts';
import type { GlobalContactStore } from './GlobalContactStore.ts';

const LISTENER = 'globalContactStore';
const FOLDER_LISTENER = 'globalContactFolders';
/** The server sends a change notice only once, so a read that failed is repeated. */
const RETRY_DELAY = 10_000;
const CHANGED = new Set<unknown>(['chtCreated', 'chtCopied', 'chtModified', 'chtModifiedMetadata', 'chtMoved']);

/** Brings into the cache what others do to contacts and contact folders, and announces it within the window. */
export class ContactNotices extends Source {
  readonly #toRead = new Set<string>();
  #isReloadDue = false;
  readonly #retry = this.timer(() => void this.#catchUp(true));
  /** The contact folders of the folder list, once that is complete. */
  #folderIds: ReadonlySet<string> | undefined;
  readonly #cache: GlobalContactStore;

  constructor(cache: GlobalContactStore) {
    super();
    this.#cache = cache;
    // the folder list subscribes all the others
    if (autoFolderId()) changeDistributor.subscribeFolder(autoFolderId(), constants.CONTACTS_AUTOCOMPLETE);
    this.own(
      changeDistributor.setListener({
        id: LISTENER,
        isFolder: false,
        itemTypes: ['itContact'],
        async: true,
        bufferServerChanges: true,
        onChange: cache.moved.note,
        onBlockChanges: (changes, isLocal) => {
          if (!isLocal) this.#take(changes);
        },
      }),
    );
    this.own(
      changeDistributor.setListener({
        id: FOLDER_LISTENER,
        isFolder: true,
        itemTypes: ['itContact'],
        changeTypes: ['chtDeleted'],
        onChanges: (changes) => cache.removeContactFolder(changes.flatMap(({ itemId }) => itemId ?? [])),
      }),
    );
    this.own(
      changeDistributor.setStateListener({
        id: LISTENER,
        changeTypes: ['changesMissed'],
        onChange: () => {
          this.#isReloadDue = true;
          void this.#catchUp();
        },
      }),
    );
    this.listen(getFolders(), 'datachanged', () => this.#followFolders());
    this.listen(getFolders(), 'allfoldersloaded', () => this.#followFolders());
    this.#followFolders();
  }

  #take(changes: readonly Change[]): void {
    const cache = this.#cache;
    const gone: string[] = [];
    const moved: string[] = [];
    for (const { type, itemId = '', origId = '', parentId = '' } of changes) {
      const former = type === 'chtMoved' && getFolders().getById(parentId) ? cache.getContact(origId) : undefined;
      if (former) {
        // the lists have it without a gap, so it stays selected
        const contact = { ...former, id: itemId, folderId: parentId };
        cache.keep([contact]);
        cache.fire('contactchange', former, contact);
        moved.push(itemId);
      }
      const leaving = type === 'chtDeleted' ? itemId : type === 'chtMoved' && origId;
      if (leaving) {
        gone.push(leaving);
        this.#toRead.delete(leaving);
      }
      if (CHANGED.has(type)) this.#toRead.add(itemId);
    }
    const deleted = cache.drop(gone);
    announce({ deleted, created: moved.filter((id) => cache.getContact(id)) });
    void this.#catchUp();
  }

  async #catchUp(isRetry = false): Promise<void> {
    const cache = this.#cache;
    const ids = [...this.#toRead];
    const isReloadDue = this.#isReloadDue;
    this.#toRead.clear();
    this.#isReloadDue = false;
    if (!cache.isInUse) return; // its first load will bring all that is new
    if (isReloadDue && !(await cache.reload())) {
      this.#isReloadDue = true;
      this.#retry.start(RETRY_DELAY);
    }
    if (ids.length === 0) return;
    const known = new Set(ids.filter((id) => cache.getById(id)));
    const quiet = isRetry || [ErrorCodeNoSuchEntity];
    const { contacts, errors } = await cache.loadContacts(ids, { isLoadOnChanges: true, quiet });
    if (errors.some(mayPass)) {
      for (const id of ids) this.#toRead.add(id);
      this.#retry.start(RETRY_DELAY);
    }
    const read = contacts.map(({ id }) => id);
    const created = read.filter((id) => !known.has(id));
    announce({ created, modified: read.filter((id) => known.has(id)) });
  }

  /**
   * By a subscription, or with its parent, a folder can come or go with all its contacts, without a notice for each.
   */
  #followFolders(): void {
    const folders = getFolders();
    const former = this.#folderIds;
    if (!former && !folders.isLoaded()) return;
    const present = new Set(folders.getFoldersBy(({ id, type }) => type === 'FContact' && isFolderId(id) && id));
    this.#folderIds = present;
    if (!former || !this.#cache.isInUse) return;
    this.#cache.removeContactFolder([...former].filter((id) => !present.has(id)));
    // each by itself, because the server refuses a whole read for one folder that may only be listed
    for (const id of present) if (!former.has(id)) void this.#cache.refreshFolders([id]);
  }
}
