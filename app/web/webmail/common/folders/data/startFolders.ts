import * as api from '../../../api/api.ts';
import { FolderStore } from './FolderStore.ts';
import { GlobalFolderStore, type GlobalFolderStoreOptions } from './GlobalFolderStore.ts';

let folders: GlobalFolderStore | undefined;
let mailFolders: FolderStore | undefined;

/** Makes the window's list of folders and tells the layers below how to ask it. The caller loads it. */
export function startFolders(options?: GlobalFolderStoreOptions): GlobalFolderStore {
  const store = new GlobalFolderStore(api, options);
  Object.assign(api.hooks, {
    folderIdByName: (path) => store.folderIdByName(path),
    getUnreadCount: (id) => store.getUnreadCount(id),
    setUnreadCount: (id, count) => store.setUnreadCount(id, count, true),
  } satisfies Partial<typeof api.hooks>);
  folders = store;
  mailFolders = undefined;
  return store;
}

/** All folders that the user can see. */
export function getFolders(): GlobalFolderStore {
  return (folders ??= startFolders());
}

/** The tree of mail folders that the window shows. */
export function getMailFolders(): FolderStore {
  return (mailFolders ??= new FolderStore(getFolders()));
}
