import { environment } from '../../../../ui/environment.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';

/** The small icon at the end of a row, which opens something. */
export interface ActionIcon {
  cls: 'addIcon' | 'downIcon' | 'gearsIcon';
  tooltip: string;
}

/** The name in a row; the editor for names opens over `.folderName`. */
export function nameCell(name: string, icon = '', owner = '', title = owner ? `${name} - ${owner}` : name): Markup {
  return html`<span class="folderItem"
    >${icon ? html`<span class="icon ${icon}" aria-hidden="true"></span>` : nothing}<span
      class="folderName"
      dir="auto"
      title=${title}
      >${name}</span
    >${owner ? html`<span class="userName"> - <bdi>${owner}</bdi></span>` : nothing}</span
  >`;
}

/** The name of a mail folder or of a mailbox. People with the same name are distinguished by their addresses. */
export function mailNameCell({ folder, name }: FolderNode): Markup {
  const address = folder.type === 'FRoot' && !folder.isFakeFolder() ? folder.emailAddress : '';
  return nameCell(name, folderIcon(folder), '', address ? `${name} <${address}>` : name);
}

/** The icon before a mail folder's name. Only the newer look has these, and headers have none. */
export function folderIcon(folder: Folder): string {
  if (environment.look !== 'newer' || folder.isFakeFolder()) return '';
  if (folder.type === 'FRoot') return 'userMenu'; // another user's mailbox
  if (folder.isPlaceMailbox() && folder.subType !== 'FSubNone') return folder.subType;
  return folder.t_isPlacePublic() ? 'FPublicFolder' : 'FFolder';
}

/** The marks behind a name: what others may do with the folder. */
export function folderMarks(folder: Folder): Markup {
  const mark = (cls: string, title: string) =>
    html`<span class="folderIcon visible icon ${cls}" title=${title} role="img" aria-label=${title}></span>`;
  return [
    folder.isAccessReadOnly() && !folder.isFakeFolder() ? mark('readOnly', tr('Read-only', 'folders')) : nothing,
    folder.isSharedByMe()
      ? mark('sharedByMe', tr('Shared', 'folders', { t_comment: "icon's name: others can use the folder" }))
      : nothing,
  ];
}

export function unreadBadge({ messageUnread, type }: Folder): Markup {
  if (messageUnread === 0 || type === 'FRoot') return nothing;
  const label = tr('%1 unread', 'folders', {
    t_args: [messageUnread],
    t_comment: 'the number of unread mails of a folder',
  });
  return html`<span class="messageCount folderIcon visible" title=${label}
    ><span class="mailMsgCount">${messageUnread}</span></span
  >`;
}

/**
 * The end of a row: a count or nothing, and the icon for commands. The icon is out of reach for screen readers, because
 * the menu key opens the same menu for the row that the keys have reached.
 */
export function rowEnd(atRest: Markup, action: ActionIcon | undefined): Markup {
  return html`<span class="rowEnd"
    >${atRest}${
      action
        ? html`<span class="folderIcon icon ${action.cls}" title=${action.tooltip} aria-hidden="true"></span>`
        : nothing
    }</span
  >`;
}
