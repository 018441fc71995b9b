import * as api from '../../../api/api.ts';
import { FolderStore } from './FolderStore.ts';
import { GlobalFolderStore, type GlobalFolderStoreOptions } from './GlobalFolderStore.ts';

let folders: GlobalFolderStore | undefined;
let mailFolders: FolderStore | undefined;

/** Makes the window's list of folders. The caller loads it. */
export function startFolders(options?: GlobalFolderStoreOptions): GlobalFolderStore {
  const store = new GlobalFolderStore(api, options);
  folders = store;
  mailFolders = undefined;
  return store;
}

/** How the change feed asks the window's folders. */
export const folderHooks: Partial<typeof api.hooks> = {
  folderIdByName: (path) => getFolders().folderIdByName(path),
  getUnreadCount: (id) => getFolders().getUnreadCount(id),
  setUnreadCount: (id, count) => getFolders().setUnreadCount(id, count, true),
};

/** All folders that the user can see. */
export function getFolders(): GlobalFolderStore {
  return (folders ??= startFolders());
}

/** The tree of mail folders that the window shows. */
export function getMailFolders(): FolderStore {
  return (mailFolders ??= new FolderStore(getFolders()));
}
