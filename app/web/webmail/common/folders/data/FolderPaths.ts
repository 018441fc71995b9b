/*
 * Finds folder ids by slash-separated path, in one pass over the list; later list changes don't
 * show in `ids` until `forget` is called.
 */
import type { FolderList } from './FolderList.ts';

/** The paths of folders by their stored names: a cache that is built lazily. */
export class FolderPaths {
  #ids: Map<string, string> | undefined;
  readonly #list: FolderList;

  constructor(list: FolderList) {
    this.#list = list;
  }

  forget(): void {
    this.#ids = undefined;
  }

  get ids(): ReadonlyMap<string, string> {
    return (this.#ids ??= this.#make());
  }

  #make(): Map<string, string> {
    const ids = new Map<string, string>();
    const paths = new Map<string, string>();
    for (const folder of this.#list.all) {
      const { id, name, parent } = folder;
      if (folder.type === 'FRoot') {
        if (folder.t_isPlacePublic() || folder.isPlaceArchive()) ids.set(name, id);
        continue;
      }
      // Parents precede their children in the list, so the parent's path is ready. Roots have
      // none: "Work" in "Inbox" gives `Inbox/Work`, without the mailbox name.
      const around = parent && paths.get(parent.id);
      const path = around === undefined ? name : `${around}/${name}`;
      paths.set(id, path);
      if (folder.isPlaceMailbox()) ids.set(path, id);
    }
    return ids;
  }
}
