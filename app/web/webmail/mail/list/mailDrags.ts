import type { FolderPanel } from '../folders/FolderPanel.ts';
import { FolderViewDragDrop } from '../folders/FolderViewDragDrop.ts';
import { MailListDrag } from './MailListDrag.ts';
import type { MailListView } from './MailListView.ts';

/** From now on mails and folders can be dragged to folders. */
export function startDrags(mails: MailListView, folders: FolderPanel): void {
  new MailListDrag(mails);
  folders.dragDrop = new FolderViewDragDrop(folders.getView());
}
