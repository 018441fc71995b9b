import { Folder, type FolderValues } from './Folder.ts';
import type { FolderList } from './FolderList.ts';

/** Builds the new list from the server's values. Known folders keep their objects and are updated. */
export function mergeFolders(
  values: readonly FolderValues[],
  present: FolderList,
  isRemoved: (id: string) => boolean,
): Folder[] {
  const folders: Folder[] = [];
  /** The level of a removed folder that the server still reports; what lies below it goes with it. */
  let removedAt = Number.POSITIVE_INFINITY;
  for (const value of values) {
    const { id = '', nestingLevel = 0 } = value;
    if (nestingLevel > removedAt) continue;
    removedAt = isRemoved(id) ? nestingLevel : Number.POSITIVE_INFINITY;
    if (removedAt === nestingLevel) continue;
    const known = present.get(id);
    known?.take(value);
    const folder = known ?? new Folder(value);
    folder.nestingLevel = nestingLevel;
    folders.push(folder);
  }
  folders.forEach((folder, place) => {
    const next = folders[place + 1];
    // the server understates the rights on a public or archive root, so those of its first child are used
    const isCommonRoot = folder.nestingLevel === 1 && (folder.t_isPlacePublic() || folder.isPlaceArchive());
    if (isCommonRoot && next && next.nestingLevel > 1 && next.placeType === folder.placeType) {
      folder.access = next.access;
    }
  });
  return folders;
}
