/*
 * Offers to answer a mail in chat if it is a single mail, no draft, and its sender is a known
 * person other than the user while chat is enabled.
 */
import { openChat } from '../../common/people/openChat.ts';
import { people } from '../../frame/shell/people/people.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import { forOneMail, type MailCommands } from './mailCommands.ts';
import { canBeAnswered } from './mailRules.ts';

export const chatCommands: MailCommands = {
  btnReplyByMessage: {
    text: () => tr('Reply in chat', 'mail'),
    // `canBeAnswered` has to come first: it makes sure that `mails[0]` exists.
    fits: (mails) => canBeAnswered(mails) && isChatUser(mails[0].get('from').address),
    run: forOneMail((mail) => openChat(mail.get('from').address ?? '')),
  },
};

function isChatUser(address = ''): boolean {
  const isOwn = address.toLowerCase() === getMyMail().address.toLowerCase();
  return settings.isIMEnabled() && !isOwn && people.getByEmail(address) !== undefined;
}
