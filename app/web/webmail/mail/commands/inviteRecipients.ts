import { locations } from '../../frame/application/Locations.ts';
import { msg } from '../../frame/application/Msg.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { createEmailString } from '../data/mailTexts.ts';

/** Opens a new event with the sender and all recipients of the mail as guests, except the user. */
export function inviteRecipients(mail: MailModel): void {
  // people for whom the user acts are guests like others
  const own = [settings.get('userDetails.preferredAddress'), constants.loginName, ...constants.userEmails];
  const isOwn = ({ address = '' }: Email) => own.some((one) => one?.toLowerCase() === address.toLowerCase());
  const others = getAllRecipients(mail).filter((person) => !isOwn(person));
  if (others.length > 0) locations.inviteToEvent(others.map(createEmailString).join(','));
  else msg().cantBeDone(tr('Error', 'mail'), tr('You cannot invite yourself', 'mail'));
}

function getAllRecipients(mail: MailModel): Email[] {
  return [mail.get('from'), ...mail.get('to'), ...mail.get('cc'), ...mail.get('bcc')].filter(({ address }) => address);
}
