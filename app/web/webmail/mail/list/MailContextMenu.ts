import { Separator } from '../../../ui/buttons/Separator.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailModel } from '../data/MailModel.ts';

const ITEMS = [
  'btnReply',
  'btnReplyAll',
  'btnReplyByMessage',
  'btnForward',
  'btnSendSourceAsAttachment',
  'btnOpen',
  'btnEditItem',
  'btnPrint',
  '-',
  'btnMarkAsRead',
  'btnMarkAsUnread',
  'btnMarkAsFlagged',
  'btnUnmarkAsFlagged',
  'btnSpam',
  'btnNotSpam',
  'btnRemoveItem',
  'btnMove',
  '-',
  'btnViewSource',
];

/** The commands for the mails under the pointer. */
export class MailContextMenu extends Menu {
  static override readonly alias: string = 'mailMenu';

  constructor({ itemId = 'mailctxMenu' } = {}) {
    super({ itemId, items: mailCommands.menuItems(ITEMS) });
  }

  /** Shows what can be done with these mails. */
  setMails(mails: readonly MailModel[]): void {
    mailCommands.offer(this.items, mails, (item, fits) => item.setVisible(fits));
    // the few commands for several mails need no sections
    for (const item of this.items) if (item instanceof Separator) item.setVisible(mails.length === 1);
  }
}

declare global {
  interface ComponentAliases {
    mailMenu: MailContextMenu;
  }
}
