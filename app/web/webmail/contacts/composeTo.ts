import { locations } from '../frame/application/Locations.ts';
import { msg } from '../frame/application/Msg.ts';
import { tr } from '../locale/translate.ts';
import { formatRecipients, type Recipient } from './recipients.ts';

/** Opens a window, so it must run inside the user's click. */
export function composeTo(recipients: readonly Recipient[]): void {
  const text = formatRecipients(recipients);
  if (text) locations.compose(text);
  else
    msg().alert(tr('Cannot send the message', 'contacts'), tr('Selected contacts have no email specified', 'contacts'));
}
