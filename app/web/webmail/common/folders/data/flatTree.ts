import { environment } from '../../../../ui/environment.ts';
import type * as api from '../../../api/api.ts';
import { tr } from '../../../locale/translate.ts';
import type { Branch, TreeInput } from './branches.ts';
import type { Folder } from './Folder.ts';
import { publicFoldersText } from './FolderTranslations.ts';

export interface FlatTreeOptions {
  type: api.FolderType;
  /** What the user's default folder is called, whatever its stored name. */
  defaultName: string;
  /** Missing: as it is stored. */
  nameOf?(folder: Folder): string | undefined;
}

/** The folders of one type for a module's tree, without nesting. Archived and deleted ones are left out. */
export function foldersOf({ folders }: TreeInput, type: api.FolderType): Folder[] {
  return folders.filter(
    (folder) => folder.type === type && !folder.isPlaceArchive() && !folder.isDeletedFolder() && !isForeign(folder),
  );
}

/** The default folder, then everything else in groups: own, shared and public ones. */
export function flatTree(input: TreeInput, { type, defaultName, nameOf }: FlatTreeOptions): Branch[] {
  const { root, headers, sharing } = input;
  const folders = foldersOf(input, type);
  const branchesOf = (isWanted: (folder: Folder) => boolean): Branch[] =>
    folders.filter(isWanted).map((folder) => ({ folder, name: nameOf?.(folder), below: [] }));

  const top = folders.filter((folder) => folder.isDefaultMailbox());
  const own = branchesOf((folder) => folder.isPlaceMailbox() && !folder.isDefaultMailbox());
  const shared = branchesOf((folder) => folder.t_isPlaceSubscribed());
  const common = branchesOf((folder) => folder.t_isPlacePublic());

  const name = environment.look === 'newer' ? tr('Folders', 'folders') : tr('FOLDERS', 'folders');
  const branches = [
    ...top.map((folder) => ({ folder, name: defaultName, below: [] })),
    headers.branch('', { name, type, placeType: 'FPlaceMailbox', standsFor: root }, own),
  ];
  if (shared.length > 0 || sharing.hasSharedFolders) {
    const values = { name: tr('SHARED FOLDERS', 'folders'), type, placeType: 'FPlacePeople' } as const;
    branches.push(headers.branch('SHARED_FOLDERS', values, shared));
  }
  return [...branches, ...publicGroup(input, publicFoldersText(), common)];
}

/** The public folders under their header, which is also shown if the user may create the first one. */
export function publicGroup({ folders, headers }: TreeInput, name: string, below: Branch[]): Branch[] {
  const root = folders.find((folder) => folder.type === 'FRoot' && folder.t_isPlacePublic());
  if (!root || (below.length === 0 && !root.t_isAccessAdmin())) return [];
  return [headers.ofRoot(root.id, name, root, below)];
}

/** Other users' folders show only when subscribed; those of locations and resources always do. */
function isForeign(folder: Folder): boolean {
  return folder.t_isPlacePeople() && !folder.isSubscribed;
}
