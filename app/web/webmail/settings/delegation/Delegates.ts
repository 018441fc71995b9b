/*
 * Holds the user's delegates and moves them between the server and the delegation page. A load
 * needs the Inbox folder first, then reads the delegates and the Inbox permissions together, and
 * counts as failed if either is missing. `#saved` keeps a plain copy of the list as last loaded or
 * saved; changes are found by comparing with it, and a reset rebuilds the records from it.
 */
import * as api from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { Fields } from '../../frame/data/fields.ts';
import { Model } from '../../frame/data/Model.ts';
import { BaseDelegation } from './BaseDelegation.ts';

export interface DelegateFields {
  principal: api.Principal;
  isInboxRW: boolean;
  /** What the delegate may do in the user's Inbox, as last known. */
  inboxRights: api.FolderPermission['access'] | null;
}

/** A person who may act for the user. */
export class Delegate extends Model<DelegateFields> {
  static override readonly fields: Fields<DelegateFields> = {
    principal: { defaultValue: {} },
    isInboxRW: { defaultValue: false },
    inboxRights: { defaultValue: null, persist: false },
  };
}

declare global {
  interface StoreIds {
    'settings.delegates': Delegates;
  }
}

/** The user's own delegates, as the delegation page edits them. */
export class Delegates extends BaseDelegation<Delegate> {
  #saved: readonly api.OutboundDelagation[] = [];
  #inboxPermissions: readonly api.FolderPermission[] = [];

  constructor() {
    super({ model: Delegate, storeId: 'settings.delegates' });
  }

  /** A person's present rights on the user's Inbox. */
  getInboxPermissions(principalId: string): api.FolderPermission | null {
    return this.#inboxPermissions.find(({ principal }) => principal?.id === principalId) ?? null;
  }

  /** Ignores the order. */
  protected hasChanges(): boolean {
    // Reduces a list to what the server stores. Delegates 7 with and 9 without Inbox access give
    // "7 true" and "9 false" in either order; ticking 9 gives "9 true" and counts as a change.
    const textOf = (list: readonly api.OutboundDelagation[]) =>
      JSON.stringify(list.map(({ principal, isInboxRW }) => `${principal?.id} ${isInboxRW}`).sort());
    return textOf(this.#entries()) !== textOf(this.#saved);
  }

  protected restore(): void {
    // The saved entries carry no Inbox rights, so these are derived from the tick.
    this.loadData(this.#saved.map((entry) => ({ ...entry, inboxRights: entry.isInboxRW ? 'FAccessReadWrite' : null })));
  }

  resetInitData(): void {
    this.#saved = this.#entries();
  }

  protected async fetch(): Promise<Delegate[] | undefined> {
    // Emptied first, so that a failed load doesn't leave the rights of an earlier one behind.
    this.#inboxPermissions = [];
    await getFolders().loadOwn();
    const folderId = getFolders().getInboxId();
    if (!folderId) return undefined;
    const [delegates, rights] = await Promise.all([
      api.attempt(api.Delegation.get()),
      api.attempt(api.Folders.getPermissions({ folderId })),
    ]);
    if (!delegates.ok || !rights.ok) return undefined;
    this.#inboxPermissions = rights.result.permissions;
    return delegates.result.list.map((entry) => Delegate.from(entry));
  }

  protected async send(): Promise<boolean> {
    return (await api.attempt(api.Delegation.set({ list: this.#entries() }))).ok;
  }

  #entries(): api.OutboundDelagation[] {
    // The principal is copied, so that the saved list doesn't share the object with a record.
    return this.allRecords.map((one) => ({ principal: { ...one.get('principal') }, isInboxRW: one.get('isInboxRW') }));
  }
}
