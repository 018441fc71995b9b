/*
 * Describes mail commands by button id: a label, a test whether the command fits the selected
 * mails, and the action. Marks are set mail by mail, while spam and removal hand the whole
 * selection to the host, since each kind of window treats the leaving of mails in its own way.
 * Labels are functions, so they are translated when asked for and not on import.
 */
import { environment } from '../../../ui/environment.ts';
import { locations } from '../../frame/application/Locations.ts';
import { getSourceUrl } from '../../frame/utils/ownerAddresses.ts';
import { tr } from '../../locale/translate.ts';
import { forEachMail, forOneMail, type MailCommands } from './mailCommands.ts';
import { areWriteable, canMark, canTeachSpam, isOne } from './mailRules.ts';

/** Marks, removal and the source of mails, and inviting their people. */
export const basicCommands: MailCommands = {
  btnMarkAsRead: {
    // One fitting mail is enough: with a read and an unread mail selected, both marks are offered,
    // and either runs on both mails.
    text: () => tr('Mark as Read', 'mail'),
    fits: canMark((mail) => mail.isUnread()),
    run: forEachMail((mail) => mail.markAsRead()),
  },
  btnMarkAsUnread: {
    text: () => tr('Mark as Unread', 'mail'),
    fits: canMark((mail) => mail.isSeen()),
    run: forEachMail((mail) => mail.markAsUnread()),
  },
  btnMarkAsFlagged: {
    text: () => tr('Flag', 'mail', { t_comment: 'a verb: mark the mail with a flag' }),
    fits: canMark((mail) => !mail.isFlagged()),
    run: forEachMail((mail) => mail.markAsFlagged()),
  },
  btnUnmarkAsFlagged: {
    text: () => tr('Unflag', 'mail'),
    fits: canMark((mail) => mail.isFlagged()),
    run: forEachMail((mail) => mail.unmarkAsFlagged()),
  },
  btnSpam: {
    text: () => tr('Spam', 'mail'),
    iconCls: 'spam',
    // A mixed selection gets both spam commands, and the host receives all its mails, including
    // those already in the wanted state.
    fits: (mails) => canTeachSpam(mails) && mails.some((mail) => !mail.isSpam()),
    run: (mails, _by, host) => host.markAsSpam(mails),
  },
  btnNotSpam: {
    text: () => tr('Not Spam', 'mail'),
    iconCls: 'notSpam',
    fits: (mails) => canTeachSpam(mails) && mails.some((mail) => mail.isSpam()),
    run: (mails, _by, host) => host.markAsNotSpam(mails),
  },
  btnRemoveItem: {
    text: () => tr('Delete', 'mail'),
    iconCls: 'delete',
    fits: areWriteable,
    run: (mails, _by, host) => host.remove(mails),
  },
  btnInviteRecipients: {
    text: () => tr('Invite Recipients', 'mail'),
    // `forOneMail` checks the count again, so running the command on two mails does nothing even
    // if `fits` wasn't asked.
    fits: (mails) => isOne(mails) && !environment.isInWindow,
    run: forOneMail(async (mail) => (await import('./inviteRecipients.ts')).inviteRecipients(mail)),
  },
  btnViewSource: {
    text: () => tr('View Source', 'common'),
    fits: isOne,
    run: forOneMail((mail) => locations.openInNewWindow(getSourceUrl(mail), 'mail-view-source', mail.id)),
  },
};
