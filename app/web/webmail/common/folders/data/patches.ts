import type * as api from '../../../api/api.ts';
import type { Folder, FolderValues } from './Folder.ts';
import type { FolderList } from './FolderList.ts';

/** An optimistic update: a change that shows before the server has answered. */
export interface Patch {
  /** Also runs again, when a load has brought the old state meanwhile. */
  apply(): void;
  /** Undoes the change, except for values that were changed again since. */
  revert(): void;
}

export type ChangeableValues = Pick<api.Folder, 'name' | 'checked' | 'color'>;

export function valuePatch(folder: Folder, values: ChangeableValues): Patch {
  let before: FolderValues = {};
  return {
    apply() {
      before = { name: folder.name, checked: folder.checked, color: folder.color };
      folder.take(values);
    },
    revert() {
      for (const name of ['name', 'checked', 'color'] as const) {
        if (folder[name] === values[name]) folder.take({ [name]: before[name] });
      }
    },
  };
}

/** A move to another mailbox is not optimistic: the folder stays until the server has given it a new id. */
export function movePatch(list: FolderList, folder: Folder, parent: Folder): Patch {
  const isThere = (one: Folder | undefined): one is Folder => one !== undefined && list.get(one.id) === one;
  let before: Folder | undefined;
  return {
    apply() {
      before = folder.parent;
      if (isSamePlace(folder, parent) && isThere(folder) && isThere(parent)) list.place(folder, parent);
    },
    revert() {
      if (folder.parent === parent && isThere(folder) && isThere(before)) list.place(folder, before);
    },
  };
}

export function isSamePlace(folder: Folder, parent: Folder): boolean {
  return folder.placeType === parent.placeType;
}
