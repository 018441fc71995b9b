import type { Off } from '../../../ui/Source.ts';
import { Timer } from '../../../ui/timers.ts';
import { type ApiHooks, guarded } from '../calls/hooks.ts';
import type { CallMethod } from '../calls/types.ts';
import { itemTypeOf } from '../catalogue/itemKind.ts';
import type * as api from '../catalogue/types.ts';
import type { Relay } from '../relay/PostMessagePropagator.ts';
import type { RelayedMethod } from '../relay/WindowMessage.ts';
import type { Change } from './Change.ts';
import { type ChangeListener, ChangeListeners } from './ChangeListeners.ts';
import { ChangePoll } from './ChangePoll.ts';
import { FolderSubscriptions } from './FolderSubscriptions.ts';
import { folderIdFromItemId } from './GuidParser.ts';
import { mergeChanges } from './mergeChanges.ts';
import type { StateChange, StateChanges, StateChangeType, StateListener } from './StateChange.ts';

/** The feed of the window that opened this one. */
export type ParentFeed = Pick<ChangeDistributor, 'fireLocalChanges'>;

/**
 * The client's main loop: everything that changes, on the server or by the client's own hand, goes through here to the
 * views. Only the main window asks the server; a message window announces its own changes and passes them on. Hosts
 * reach it as `dedov.wm.utils.ChangeDistributor`; what has no caller here is for them.
 */
export class ChangeDistributor {
  readonly #poll: ChangePoll;
  readonly #listeners: ChangeListeners;
  readonly #stateListeners = new Map<string, StateListener>();
  readonly #folders = new FolderSubscriptions();
  #localBatch: Change[] = [];
  /** Quiet time before own changes go out as a block. */
  readonly #localBatchTimer = new Timer(() => this.#listeners.deliverLocalBlock(this.#localBatch.splice(0)));
  readonly #hooks: ApiHooks;
  readonly #relay: Relay;
  readonly #parentFeed: () => ParentFeed | undefined;
  readonly #sessionRenewed: () => void;

  constructor(
    callMethod: CallMethod,
    hooks: ApiHooks,
    relay: Relay,
    parentFeed: () => ParentFeed | undefined,
    sessionRenewed: () => void,
  ) {
    this.#hooks = hooks;
    this.#relay = relay;
    this.#parentFeed = parentFeed;
    this.#sessionRenewed = sessionRenewed;
    this.#listeners = new ChangeListeners(hooks);
    const deliver = (changes: readonly api.Change[]) =>
      this.#listeners.deliver(
        mergeChanges(changes, (folderId) => this.#folders.has(folderId)),
        false,
      );
    this.#poll = new ChangePoll(
      callMethod,
      hooks,
      (changes) => guarded(hooks, () => deliver(changes)),
      () => this.#fireState('changesMissed', {}),
    );
  }

  /** Seconds for which the server may hold a request back; 0 makes the client ask every 30 seconds instead. */
  set longPollTimeout(seconds: number) {
    this.#poll.longPollTimeout = seconds;
  }

  /** After a lost connection, a sleep or a new login, until the server has told what has changed meanwhile. */
  get isBehind(): boolean {
    return this.#poll.isBehind;
  }

  /** When the page is asked to leave; the answer is to be called when it goes. */
  beginLeaving(): () => void {
    return this.#poll.beginLeaving();
  }

  run(): void {
    this.#poll.run();
  }

  /** Asks the server outside the loop; true when a request went out at once. `now` follows up a waiting request. */
  getChanges(now: boolean): boolean {
    return this.#poll.getChanges(now);
  }

  /** Continues at once after a new login or a lost connection; in the main window only. */
  resume(): void {
    this.#poll.resume();
  }

  /** For a page that is about to leave: `callback` runs when the server has ended the poll, or after 3 seconds. */
  killRunningRequest(callback: () => void): void {
    this.#poll.killRunningRequest(() => guarded(this.#hooks, callback));
  }

  abortCurrentRequest(): void {
    this.#poll.abortCurrentRequest();
  }

  /** The answer removes the listener, unless another has replaced it: `this.own(feed.setListener(…))`. */
  setListener(listener: ChangeListener): Off {
    return this.#listeners.set(listener);
  }

  removeListener(id: string): void {
    this.#listeners.remove(id);
  }

  setStateListener<T extends StateChangeType>(listener: StateListener<T>): Off {
    this.#stateListeners.set(listener.id, listener);
    return () => {
      if (this.#stateListeners.get(listener.id) === listener) this.removeStateListener(listener.id);
    };
  }

  removeStateListener(id: string): void {
    this.#stateListeners.delete(id);
  }

  /** Changes of items reach listeners only while some group shows their folder. */
  subscribeFolder(folderId: string, listenerGroupId: string): void {
    this.#folders.add(folderId, listenerGroupId);
  }

  unsubscribeFolder(folderId: string, listenerGroupId: string): void {
    this.#folders.remove(folderId, listenerGroupId);
  }

  unsubscribeFoldersFromGroup(listenerGroupId: string): void {
    this.#folders.removeGroup(listenerGroupId);
  }

  /** Announces what the client itself has changed, so that every view follows at once. */
  fireLocalChanges(changes: readonly Change[]): void {
    try {
      this.#parentFeed()?.fireLocalChanges(changes);
    } catch {
      // the window that opened this one has closed
    }
    // copies: the list may belong to a window that closes before its changes are forgotten here
    const own = Array.from(changes, ({ data, ...change }) => ({
      ...change,
      watermark: change.watermark || -1,
      ...(data && { data: { ...data } }),
    }));
    this.#listeners.deliver(own, true);
    this.#localBatch.push(...own);
    this.#localBatchTimer.restart(100);
  }

  fireUnreadCountChanged(folderId: string, count: number): void {
    this.fireLocalChanges([unreadCount(folderId, count)]);
  }

  fireChangeMarkAsRead(itemId: string, folderId: string): void {
    this.fireChangeItemReadChange(itemId, folderId, true);
  }

  fireChangeMarkAsUnread(itemId: string, folderId: string): void {
    this.fireChangeItemReadChange(itemId, folderId, false);
  }

  /** Also updates the folder's unread count, if the folder is known. */
  fireChangeItemReadChange(itemId: string, folderId: string, seen: boolean): void {
    const changes: Change[] = [
      {
        isFolder: false,
        type: 'chtReadFlagChanged',
        itemType: 'itMail',
        itemId,
        parentId: folderId,
        data: { isSeen: seen },
      },
    ];
    const stored = this.#hooks.getUnreadCount(folderId);
    if (stored !== undefined) {
      const count = Math.max(0, seen ? stored - 1 : stored + 1);
      this.#hooks.setUnreadCount(folderId, count);
      changes.unshift(unreadCount(folderId, count));
    }
    this.fireLocalChanges(changes);
  }

  fireChangeFolderModified(folder: string): void {
    this.#fireFolderChange(folder, 'chtModifiedContent');
  }

  fireChangeFolderStatusChanged(folder: string): void {
    this.#fireFolderChange(folder, 'chtStatus');
  }

  /** `data`: the additional data of each item, in the order of the identifiers. */
  fireChangeItemsByPattern(itemIds: readonly string[], type: api.ChangeType, data: readonly ChangeData[] = []): void {
    if (itemIds.length === 0) return;
    this.fireLocalChanges(
      Array.from(itemIds, (itemId, index) => ({
        isFolder: false,
        type,
        itemType: itemTypeOf(itemId),
        itemId,
        parentId: folderIdFromItemId(itemId),
        data: data[index],
      })),
    );
  }

  fireChangeItemsCreated(itemIds: readonly string[], data?: readonly ChangeData[]): void {
    this.fireChangeItemsByPattern(itemIds, 'chtCreated', data);
  }

  fireChangeItemsModified(itemIds: readonly string[], data?: readonly ChangeData[]): void {
    this.fireChangeItemsByPattern(itemIds, 'chtModified', data);
  }

  fireChangeItemsDeleted(itemIds: readonly string[], data?: readonly ChangeData[]): void {
    this.fireChangeItemsByPattern(itemIds, 'chtDeleted', data);
  }

  fireChangeAnswered(itemId: string): void {
    this.fireChangeItemsModified([itemId], [{ isAnswered: true }]);
  }

  fireChangeForwarded(itemId: string): void {
    this.fireChangeItemsModified([itemId], [{ isForwarded: true }]);
  }

  fireChangeItemsMoved(itemIds: readonly string[], targetFolder?: string): void {
    this.fireChangeItemsByPattern(itemIds, 'chtMoved');
    if (targetFolder) this.fireChangeFolderModified(targetFolder);
  }

  fireChangeItemsCopied(itemIds: readonly string[], targetFolder?: string): void {
    this.fireChangeItemsByPattern(itemIds, 'chtCopied');
    if (targetFolder) this.fireChangeFolderModified(targetFolder);
  }

  fireDelegationCreatedOrDeleted(type: api.ChangeType, inboundDelegation: object): void {
    this.fireLocalChanges([{ isFolder: false, type, itemType: 'itDelegation', data: { inboundDelegation } }]);
  }

  fireStateChangeEvent(change: StateChange): void {
    for (const listener of [...this.#stateListeners.values()]) {
      if (listener.changeTypes && !listener.changeTypes.includes(change.type)) continue;
      guarded(this.#hooks, () => listener.onChange.call(listener.scope ?? listener, change));
    }
  }

  /** The user has signed in again, and the cookie holds the token. From here on calls go out, those of listeners too. */
  fireReloginStateChanged(token: string): void {
    this.#sessionRenewed();
    this.#notifyOtherWindows('ReloginStateChanged', token, this.#hooks.userId());
    this.#fireState('reloginStateChanged', { token });
  }

  fireChangeCertStoreStatusChanged(status: api.CertStoreStatus): void {
    this.#notifyOtherWindows('ChangeCertStoreStatusChanged', status);
    guarded(this.#hooks, () => this.#hooks.setCertStoreStatus(status));
    this.#fireState('certStoreStatusChanged', { status });
  }

  firePageSizeChanged(pageSize: number): void {
    this.#fireState('mailPageSize', { pageSize });
  }

  fireShowFirstMailChanged(showFirstMail: boolean): void {
    this.#fireState('showFirstMail', { showFirstMail });
  }

  /** Takes a mail record, or the raw data of one from another window. */
  fireLocalMailChacheChanged(mail: unknown, isRaw = false): void {
    if (!isRaw) this.#notifyOtherWindows('LocalMailChacheChanged', this.#hooks.rawMail(mail), true);
    this.#fireState('mailChanged', {
      mail: isRaw ? this.#hooks.readMail(mail) : mail,
      unlockedFromAnotherWindow: isRaw,
    });
  }

  #fireFolderChange(folder: string, type: api.ChangeType): void {
    const itemId = this.#hooks.folderIdByName(folder) ?? folder;
    this.fireLocalChanges([{ isFolder: true, type, itemId, itemType: itemTypeOf(itemId) }]);
  }

  #fireState<T extends StateChangeType>(type: T, data: StateChanges[T]): void {
    this.fireStateChangeEvent({ isStateChange: true, type, data } as StateChange); // type and data belong together
  }

  /** Asked before listeners run: what they announce is news, also when this announcement came from another window. */
  #notifyOtherWindows(method: RelayedMethod, ...args: unknown[]): void {
    if (this.#relay.firedByPostMessage()) this.#relay.fireWindowMessage('any', method, args);
  }
}

type ChangeData = Record<string, unknown>;

function unreadCount(folderId: string, messageUnread: number): Change {
  return { isFolder: true, type: 'chtModifiedContent', itemType: 'itMail', itemId: folderId, messageUnread };
}
