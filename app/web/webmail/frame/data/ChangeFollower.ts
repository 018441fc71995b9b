import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { changeUnasked, finishRemoval } from '../../../ui/unasked.ts';
import { changeDistributor } from '../../api/api.ts';
import { mayPass } from '../../api/calls/attempt.ts';
import { errorsOf, listErrors } from '../../api/calls/CallResponse.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type * as api from '../../api/catalogue/types.ts';
import type { Change } from '../../api/feed/Change.ts';
import type { ChangeDistributor } from '../../api/feed/ChangeDistributor.ts';
import type { Model } from './Model.ts';
import { MovedIds } from './MovedIds.ts';
import type { Store } from './Store.ts';

/** A change notice comes only once, so a read that failed is repeated. */
const RETRY_DELAY = 10_000;
const CHANGED = new Set<unknown>(['chtCreated', 'chtCopied', 'chtModified', 'chtModifiedMetadata']);

export interface ChangeFollowerOptions {
  /** Names its listeners and its folder subscriptions in the change feed. */
  id: string;
  itemType: api.ItemType;
  /** For a store whose items other code of this window writes too. Local moves are always followed. */
  followsLocalChanges?: boolean;
  feed?: ChangeDistributor;
}

export interface ChangeFollowerEvents extends SourceEvents {
  /** Changed items have been read again and are in the store. */
  merged: [];
}

/**
 * Keeps a store in line with the change notices of its folders: what left is taken out, what came or changed is read by
 * id, and everything is loaded anew when notices were missed. The store's proxy needs a `readOne` method with `list`.
 *
 *     readonly #changes = this.own(new ChangeFollower(this, { id: 'notestore', itemType: 'itNote' }));
 *     …
 *     this.#changes.follow([folder.id]);
 */
export class ChangeFollower<out R extends Model> extends Source {
  declare readonly events: ChangeFollowerEvents;

  readonly #store: Store<R>;
  readonly #options: ChangeFollowerOptions;
  readonly #feed: ChangeDistributor;
  readonly moved = new MovedIds();
  #folderIds: ReadonlySet<unknown> = new Set();
  readonly #toRead = new Set<string>();
  /** The ids of the read in flight that are still wanted. One read at a time, so that answers can't overtake. */
  #reading: Set<string> | undefined;
  /** Gone since the store's running load was sent, whose answer may still list them. */
  readonly #gone = new Set<string>();
  readonly #retry = this.timer(() => void this.#read(true));

  constructor(store: Store<R>, options: ChangeFollowerOptions) {
    super();
    const { id, itemType, feed = changeDistributor } = options;
    this.#store = store;
    this.#options = options;
    this.#feed = feed;
    this.own(
      feed.setListener({
        id,
        itemTypes: [itemType],
        onChange: this.moved.note,
        onChanges: (changes, isLocal) => this.#take(changes, isLocal),
      }),
    );
    this.own(feed.setStateListener({ id, changeTypes: ['changesMissed'], onChange: () => this.#reload() }));
    this.own(() => this.follow([]));
    this.listen(store, 'load', () => this.#catchUp());
  }

  /** From now on these folders are followed in place of the former ones, whose pending reads are dropped. */
  follow(folderIds: readonly string[]): void {
    const { id } = this.#options;
    this.#feed.unsubscribeFoldersFromGroup(id);
    for (const folderId of folderIds) this.#feed.subscribeFolder(folderId, id);
    this.#folderIds = new Set(folderIds);
    this.#toRead.clear();
    this.#reading?.clear();
    this.#gone.clear();
  }

  /** Reads items again, as if a change notice had named them. */
  refresh(ids: Iterable<string>): void {
    for (const id of ids) this.#toRead.add(id);
    void this.#read();
  }

  #take(changes: readonly Change[], isLocal: boolean): void {
    const isFollowed = !isLocal || this.#options.followsLocalChanges;
    for (const { isFolder, type, itemId = '', parentId, origId } of changes) {
      if (isFolder) {
        // a local move or copy names only its target folder, not the new ids
        if (isLocal && type === 'chtModifiedContent' && this.#folderIds.has(itemId)) this.#reload();
      } else if (type === 'chtMoved') {
        // a moved item has a new id, but a local notice has the old one
        this.#noteGone(origId || itemId);
        if (!isLocal) this.#noteChanged(itemId, parentId);
      } else if (isFollowed && type === 'chtDeleted') this.#noteGone(itemId);
      else if (isFollowed && CHANGED.has(type)) this.#noteChanged(itemId, parentId);
    }
    const change = isLocal ? finishRemoval : changeUnasked; // what the user has moved leaves only now, with the answer
    change(() => this.#catchUp());
  }

  #noteGone(id: string): void {
    this.#toRead.delete(id);
    this.#reading?.delete(id);
    this.#gone.add(id);
  }

  #noteChanged(id: string, folderId: string | undefined): void {
    if (!this.#folderIds.has(folderId)) return;
    this.#gone.delete(id);
    this.#toRead.add(id);
  }

  #catchUp(): void {
    const store = this.#store;
    const gone = [...this.#gone].flatMap((id) => store.getById(id) ?? []);
    if (!store.isLoading()) this.#gone.clear();
    store.remove(gone, true);
    void this.#read();
  }

  #reload(): void {
    if (this.#folderIds.size > 0) void this.#store.reload(true);
  }

  async #read(isRetry = false): Promise<void> {
    const store = this.#store;
    // the answer of a running load may be older than the notice: the read follows it
    if (this.#reading || this.#toRead.size === 0 || store.isLoading()) return;
    const wanted = new Set(this.#toRead);
    this.#reading = wanted;
    this.#toRead.clear();
    this.#retry.cancel();
    const operation = await store.readByIds([...wanted], { quiet: isRetry || [ErrorCodeNoSuchEntity] });
    await store.whenCreated();
    this.#reading = undefined;
    if (this.destroyed) return;
    if (listErrors(errorsOf(operation.response?.decoded)).some(mayPass)) {
      for (const id of wanted) this.#toRead.add(id);
      this.#retry.start(RETRY_DELAY);
      return;
    }
    const records = (operation.resultSet?.records ?? []).filter((record) => {
      const folderId = record.value('folderId');
      return wanted.has(record.id) && (folderId === undefined || this.#folderIds.has(folderId));
    });
    changeUnasked(() => {
      for (const record of store.merge(records, operation.order)) void this.#refreshAfterWrite(record);
    });
    if (records.length > 0) this.fire('merged');
    void this.#read();
  }

  async #refreshAfterWrite(record: R): Promise<void> {
    await this.#store.whenWritten([record]);
    if (!this.destroyed && this.#store.getById(record.id)) this.refresh([record.id]);
  }
}
