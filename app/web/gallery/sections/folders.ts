/*
 * Shows the mail folder panel on made-up folders, with long names, several scripts, unread counts
 * and shared or read-only folders. The panel is connected to its store first, and the folders are
 * loaded afterwards.
 */
import { child, html } from '../../ui/render.ts';
import type * as api from '../../webmail/api/catalogue/types.ts';
import { FolderStore } from '../../webmail/common/folders/data/FolderStore.ts';
import { fakeFolders, folder } from '../../webmail/common/folders/data/fakeFolders.ts';
import { FolderPanel } from '../../webmail/mail/folders/FolderPanel.ts';

export const title = 'Folders';
export const order = 75;

/**
 * Spread into the two folders that have a child, 'INBOX' and the first Arabic one.
 */
const open = { checked: true };
/**
 * The number is the depth, so the order counts: 'Suppliers' at 2 follows 'INBOX' at 1. The last
 * name holds `&` and angle brackets, which have to appear as text.
 */
const OWN: api.Folder[] = [
  folder('root', 0),
  folder('INBOX', 1, { subType: 'FSubInbox', messageUnread: 12_408, ...open }),
  folder('Suppliers', 2, { messageUnread: 3, isShared: true }),
  folder('Drafts', 1, { subType: 'FSubDrafts' }),
  folder('Deleted Items', 1, { subType: 'FSubDeletedItems' }),
  folder('Minutes, sketches and leftover ideas from the workshop week', 1, { messageUnread: 1, isShared: true }),
  folder('佐藤さんからの図面と手紙とその他いろいろな物', 1, { access: 'FAccessReadOnly' }),
  folder('مشاريع المكتبة البلدية', 1, open),
  folder('المواد', 2, { messageUnread: 7 }),
  folder('R&D <draft>', 1),
];

export const show = () => {
  const { folders } = fakeFolders({ own: OWN });
  const panel = new FolderPanel(new FolderStore(folders));
  panel.el.style.cssText = 'width: 240px; height: 340px';
  // Not awaited: `show` returns the panel at once, and the folders come in when loading is done.
  void folders.load();
  return html`${child(panel)}`;
};
