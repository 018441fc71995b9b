import { isWithin } from '../../../ui/tree/TreeData.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';

/** A mail as far as a drop concerns it. */
export interface DraggedMail {
  readonly id: string;
  readonly folderId?: string;
  value?(name: string): unknown;
}

/** Whether a folder may move into another one, or below a header. */
export function canTakeFolder(target: FolderNode, dragged: FolderNode): boolean {
  const { folder } = dragged;
  const into = target.folder.standsFor ?? target.folder;
  if (!target.folder.t_isAccessAdmin() || target.folder.t_isPlaceSubscribed()) return false;
  if (folder.t_isPlacePublic() && !target.folder.t_isPlacePublic()) return false;
  if (folder.phantom || target.folder.phantom) return false;
  return folder.parent !== into && !isWithin(target, dragged);
}

/** Whether mails may go into a folder. Those that can't leave theirs can still be copied. */
export function canTakeMails({ folder }: FolderNode, mails: readonly DraggedMail[], isCopy: boolean): boolean {
  const [first] = mails;
  if (!first || !folder.isWriteableFolder() || folder.isFoldersRoot() || folder.phantom) return false;
  if (first.folderId === folder.id) return false;
  return isCopy || !mails.some((mail) => mail.value?.('isReadOnly') === true);
}
