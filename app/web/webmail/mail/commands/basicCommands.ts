import { locations } from '../../frame/application/Locations.ts';
import { getSourceUrl } from '../../frame/utils/ownerAddresses.ts';
import { forEachMail, forOneMail, type MailCommands } from './mailCommands.ts';

/** Marks, removal and the source of mails, and inviting their people. */
export const basicCommands: MailCommands = {
  btnMarkAsRead: forEachMail((mail) => mail.markAsRead()),
  btnMarkAsUnread: forEachMail((mail) => mail.markAsUnread()),
  btnMarkAsFlagged: forEachMail((mail) => mail.markAsFlagged()),
  btnUnmarkAsFlagged: forEachMail((mail) => mail.unmarkAsFlagged()),
  btnSpam: (mails, _by, host) => host.markAsSpam(mails),
  btnNotSpam: (mails, _by, host) => host.markAsNotSpam(mails),
  btnRemoveItem: (mails, _by, host) => host.remove(mails),
  btnInviteRecipients: forOneMail(async (mail) => (await import('./inviteRecipients.ts')).inviteRecipients(mail)),
  btnViewSource: forOneMail((mail) => locations.openInNewWindow(getSourceUrl(mail), 'mail-view-source', mail.id)),
};
