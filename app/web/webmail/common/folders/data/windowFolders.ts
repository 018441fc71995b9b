import { openerStore, sharedStores } from '../../../frame/data/sharedStores.ts';
import type { GlobalFolderStore, GlobalFolderStoreOptions } from './GlobalFolderStore.ts';
import { startFolders } from './startFolders.ts';

declare global {
  interface SharedStores {
    GlobalFolderStore: GlobalFolderStore;
  }
}

/** Makes the folders of this window. A message window copies those of its opener if it can; else the caller loads them. */
export function startWindowFolders(
  messages: GlobalFolderStoreOptions['messages'],
  loadCalendars?: GlobalFolderStoreOptions['loadCalendars'],
): GlobalFolderStore {
  const opener = () => openerStore('GlobalFolderStore');
  const folders = startFolders({ messages, loadCalendars, opener });
  const parent = opener();
  if (parent?.isLoaded()) folders.loadDataFromParentStore(parent);
  sharedStores.GlobalFolderStore = folders;
  return folders;
}
