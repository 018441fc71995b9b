import { environment } from '../../../../ui/environment.ts';
import { tr } from '../../../locale/translate.ts';
import type { Branch, TreeInput } from './branches.ts';
import type { Folder } from './Folder.ts';
import { nameBySubType, publicFoldersText } from './FolderTranslations.ts';

export interface MailTreeOptions {
  /** Whether a folder is listed for itself; others are listed only as parents of such folders. */
  isOpen(folder: Folder): boolean;
  /** Shows headers without folders where the user could create some. */
  hasEmptyGroups: boolean;
}

const MAIL_TREE: MailTreeOptions = { isOpen: (folder) => !folder.isAccessListingOnly(), hasEmptyGroups: true };

/** Special folders first, then the user's own, shared ones by mailbox, public ones and the archive. */
export function mailTree({ root, folders, headers, sharing }: TreeInput, options = MAIL_TREE): Branch[] {
  const { hasEmptyGroups } = options;
  const roots = readable(folders, options);
  if (roots.length === 0) return [];
  const [mailbox] = roots.filter(({ folder }) => folder === root);
  const [special, ordinary] = divide(mailbox?.below ?? [], ({ folder }) => folder.subType !== 'FSubNone');
  const groups: Branch[] = [];

  if (hasEmptyGroups || ordinary.length > 0) {
    const name = environment.look === 'newer' ? tr('Folders', 'folders') : tr('FOLDERS', 'folders');
    groups.push(headers.branch('', { name, type: 'FMail', placeType: 'FPlaceMailbox', standsFor: root }, ordinary));
  }
  const shared = roots.filter(({ folder, below }) => folder.t_isPlaceSubscribed() && below.length > 0);
  if (shared.length > 0 || (hasEmptyGroups && sharing.hasSharedFolders)) {
    const name = tr('SHARED FOLDERS', 'folders');
    const below = shared.map((branch) => ({ ...branch, name: branch.folder.ownerName || undefined }));
    groups.push(headers.branch('SHARED_FOLDERS', { name, type: 'FMail', placeType: 'FPlacePeople' }, below));
  }
  const addRoot = (branch: Branch | undefined, id: string | undefined, name: string) => {
    if (!branch || id === undefined) return;
    const { folder, below } = branch;
    if (below.length > 0 || (hasEmptyGroups && folder.t_isAccessAdmin())) {
      groups.push(headers.ofRoot(id, name, folder, below));
    }
  };
  const common = roots.find(({ folder }) => folder.t_isPlacePublic());
  addRoot(common, common?.folder.id, publicFoldersText());
  const archive = roots.find(({ folder }) => folder.isPlaceArchive());
  addRoot(archive, '#archive', tr('ARCHIVE FOLDERS', 'folders'));
  return [...special, ...groups];
}

/** The mailboxes with their mail folders. What lies below a folder that isn't shown moves up into its place. */
function readable(folders: readonly Folder[], { isOpen }: MailTreeOptions): Branch[] {
  const roots: Branch[] = [];
  const collected = new Map<Folder, Branch[]>();
  // backwards, so that a folder's children are collected before it
  for (let place = folders.length - 1; place >= 0; place--) {
    const folder = folders[place];
    const below = collected.get(folder)?.reverse() ?? [];
    const isRoot = folder.type === 'FRoot';
    const isWanted = isRoot || (folder.isTypeMail() && (!folder.t_isPlaceSubscribed() || folder.isSubscribed));
    let branches = below;
    if (isWanted) {
      const name = isRoot ? undefined : nameBySubType(folder.subType);
      branches = below.length > 0 || isOpen(folder) ? [{ folder, name, below }] : [];
    }
    if (branches.length === 0) continue;
    if (isRoot) roots.push(...branches);
    else if (folder.parent) {
      const siblings = collected.get(folder.parent) ?? [];
      collected.set(folder.parent, siblings);
      for (let at = branches.length - 1; at >= 0; at--) siblings.push(branches[at]);
    }
  }
  return roots.reverse();
}

function divide<T>(list: readonly T[], isFirst: (one: T) => boolean): [first: T[], second: T[]] {
  return [list.filter(isFirst), list.filter((one) => !isFirst(one))];
}
