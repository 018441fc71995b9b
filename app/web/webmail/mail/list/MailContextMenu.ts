import { Separator } from '../../../ui/buttons/Separator.ts';
import { Menu, type MenuEntry } from '../../../ui/floating/Menu.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailToolbarState } from './MailToolbarState.ts';

const when = (settings: Partial<MailToolbarState>) => ({ states: [{ settings }] });
const one = when({ multiselect: false });
const answer = when({ containsDraft: false, multiselect: false });

/** The commands for the mails under the pointer. `setState` shows those that fit. */
export class MailContextMenu extends Menu {
  static override readonly alias: string = 'mailMenu';

  constructor({ itemId = 'mailctxMenu' } = {}) {
    super({ itemId, items: createItems() });
  }
}

function createItems(): MenuEntry[] {
  const mark = (settings: Partial<MailToolbarState>) => when({ ...settings, containsReadOnly: false });
  const spam = (settings: Partial<MailToolbarState>) => ({
    states: [
      {
        settings: { containsDraft: false, ...settings, containsReadOnly: false },
        state: { visible: constants.IS_SPAM_LERNING_ENABLED === true },
      },
    ],
  });
  return mailCommands.available([
    { itemId: 'btnReply', text: tr('Reply', 'mail', { t_comment: 'a verb' }), ...answer },
    { itemId: 'btnReplyAll', text: tr('Reply All', 'mail'), ...answer },
    {
      itemId: 'btnReplyByMessage',
      text: tr('Reply in chat', 'mail'),
      ...when({ containsDraft: false, multiselect: false, isChatUser: true }),
    },
    { itemId: 'btnForward', text: tr('Forward', 'mail', { t_comment: 'a verb' }), ...answer },
    { itemId: 'btnSendSourceAsAttachment', text: tr('Forward as Attachment', 'mail') },
    {
      itemId: 'btnOpen',
      text: tr('Open', 'mail'),
      ...when({ containsDraft: true, containsReadOnly: false, multiselect: false, isInWindow: false }),
    },
    {
      itemId: 'btnEditItem',
      text: tr('Edit as New', 'mail', { t_comment: 'a verb: write a new mail from this one' }),
      ...one,
    },
    { itemId: 'btnPrint', text: tr('Print', 'mail'), ...one },
    new Separator(one),
    { itemId: 'btnMarkAsRead', text: tr('Mark as Read', 'mail'), ...mark({ containsUnseen: true }) },
    { itemId: 'btnMarkAsUnread', text: tr('Mark as Unread', 'mail'), ...mark({ containsSeen: true }) },
    {
      itemId: 'btnMarkAsFlagged',
      text: tr('Flag', 'mail', { t_comment: 'a verb: mark the mail with a flag' }),
      ...mark({ containsUnflagged: true }),
    },
    { itemId: 'btnUnmarkAsFlagged', text: tr('Unflag', 'mail'), ...mark({ containsFlagged: true }) },
    { itemId: 'btnSpam', text: tr('Spam', 'mail'), ...spam({ containsNotSpam: true }) },
    { itemId: 'btnNotSpam', text: tr('Not Spam', 'mail'), ...spam({ containsSpam: true }) },
    { itemId: 'btnRemoveItem', text: tr('Delete', 'common'), ...mark({}) },
    { itemId: 'btnMove', text: tr('Move', 'mail', { t_comment: 'a verb' }), ...mark({ singleFolder: true }) },
    new Separator(when({ multiselect: false, containsReadOnly: false })),
    { itemId: 'btnViewSource', text: tr('View Source', 'common'), ...one },
  ]);
}

declare global {
  interface ComponentAliases {
    mailMenu: MailContextMenu;
  }
}
