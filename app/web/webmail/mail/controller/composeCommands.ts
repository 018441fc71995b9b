import { locations } from '../../frame/application/Locations.ts';
import { forOneMail, type MailCommands } from '../commands/mailCommands.ts';

/** Each leads to a location of the composer, in the window in which it is used. */
export const composeCommands: MailCommands = {
  btnNewItem: () => locations.openMailEditor('compose'),
  btnReply: forOneMail((mail) => locations.replyMail(mail)),
  btnReplyAll: forOneMail((mail) => locations.replyAllMail(mail)),
  btnForward: forOneMail((mail) => locations.forwardMail(mail)),
  btnEditItem: forOneMail((mail) => locations.openAsNew(mail)),
  btnOpen: forOneMail((mail) => (mail.isReadOnly() ? locations.openPreview(mail.id, true) : locations.editMail(mail))),
  btnSendSourceAsAttachment: (mails) => mails.length > 0 && locations.forwardAsAttachments(mails),
};
