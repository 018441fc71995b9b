import { Folder, type FolderValues } from './Folder.ts';
import type { FolderList } from './FolderList.ts';

/** Makes folders of what the server told: those of the present list go on living, with their new values. */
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
    // the root says less than it should of what the user may do below it
    const isCommonRoot = folder.nestingLevel === 1 && (folder.t_isPlacePublic() || folder.isPlaceArchive());
    if (isCommonRoot && next && next.nestingLevel > 1 && next.placeType === folder.placeType) {
      folder.access = next.access;
    }
  });
  return folders;
}
