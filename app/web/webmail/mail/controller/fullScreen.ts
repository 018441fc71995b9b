import { query } from '../../../ui/query.ts';
import { folderColumns } from '../../frame/application/FolderColumns.ts';
import type { Mail } from '../Mail.ts';

/** Gives the reading view of a tablet the room of folders and list, or brings them back. */
export function toggleFullScreen(view: Mail): void {
  const { listPanel, moduleId, previewCt, previewPanelPosition, previewToolbar } = view;
  const isFull = !listPanel.hidden;
  if (folderColumns.isVisible(moduleId) === isFull) folderColumns.toggle(moduleId);
  listPanel.setVisible(!isFull);
  previewCt.setVisible(isFull || previewPanelPosition !== 'hidden');
  query('#btnCollapseFolderPanel', previewToolbar)?.setVisible(!isFull);
  query('webmailbutton#btnFullScreen', previewToolbar)?.setIconCls(isFull ? 'exitFullScreen off' : 'fullScreen');
}
