import { locations } from '../../frame/application/Locations.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import { MailFromStore } from '../data/MailFromStore.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { createEmailString } from '../data/mailTexts.ts';

/** Opens a new event with the sender and all recipients of the mail as guests, except the user. */
export function inviteRecipients(mail: MailModel): void {
  const others = MailFromStore.getInstance().filterMyAddresses(getAllRecipients(mail));
  if (others.length > 0) locations.inviteToEvent(others.map(createEmailString).join(','));
  else msg().cantBeDone(tr('Error', 'mail'), tr('You cannot invite yourself', 'mail'));
}

function getAllRecipients(mail: MailModel): Email[] {
  return [mail.get('from'), ...mail.get('to'), ...mail.get('cc'), ...mail.get('bcc')].filter(({ address }) => address);
}
