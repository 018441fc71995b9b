import { openerFolders, publishFolders } from '../../../frame/application/globalNames.ts';
import type { GlobalFolderStore, GlobalFolderStoreOptions } from './GlobalFolderStore.ts';
import { startFolders } from './startFolders.ts';

/** Makes the folders of this window. A message window copies those of its opener if it can; else the caller loads them. */
export function startWindowFolders(messages: GlobalFolderStoreOptions['messages']): GlobalFolderStore {
  const opener = () => openerFolders() as GlobalFolderStore | undefined; // what `publishFolders` is given below
  const folders = startFolders({ messages, opener });
  const parent = opener();
  if (parent?.isLoaded()) folders.loadDataFromParentStore(parent);
  publishFolders(folders);
  return folders;
}
