/*
 * Answers questions about people from stores that may not exist yet: lookups then give undefined
 * or an empty list and load nothing. Setting the status and reading delegations import their
 * modules on demand.
 */
import type { Providers } from '../../frame/application/providers.ts';
import { sharedStores } from '../../frame/data/sharedStores.ts';

// Connects `people` of the frame with the stores, which load late.

export const peopleProviders = {
  getByEmail: (address) => sharedStores.StatusStore?.getByEmail(address),
  getPhotoUrl: (address) => sharedStores.MailAddressStore?.getPhotoUrl(address),
  getContacts: (address) => sharedStores.MailAddressStore?.getContactsByEmail(address) ?? [],
} satisfies Providers['people'];

export const statusProviders = {
  getMyStatus: () => sharedStores.StatusStore?.getMe()?.get('status'),
  // Returns before the status is set, as the import is asynchronous; `callback` is handed on to
  // the store.
  setMyStatus(status, callback) {
    void import('./roster/StatusStore.ts').then(({ StatusStore }) =>
      StatusStore.started().setMyStatus(status, callback),
    );
  },
} satisfies Providers['host'];

export function removeContactFolder(folderId: string): void {
  sharedStores.GlobalContactStore?.removeContactFolder(folderId);
}

/**
 * Repeated calls share one request or the answer already held; undefined means that it failed.
 */
export async function loadInboundDelegations() {
  const { InboundDelegation } = await import('./delegation/InboundDelegation.ts');
  return InboundDelegation.getInstance().load();
}
