import { openChat } from '../../common/people/openChat.ts';
import { forOneMail, type MailCommands } from './mailCommands.ts';

export const chatCommands: MailCommands = {
  btnReplyByMessage: forOneMail((mail) => openChat(mail.get('from').address ?? '')),
};
