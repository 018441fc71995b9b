import type { Message } from '../../ui/floating/MessageBox.ts';
import { msg } from '../frame/application/Msg.ts';
import { tr } from '../locale/translate.ts';

/** Asks before a step that matters; true when the user has pressed the button named `action`. Enter cancels. */
export async function confirm(action: string, message: Message): Promise<boolean> {
  const buttonText = { yes: action, no: tr('Cancel', 'common') };
  return (await msg().askUser({ ...message, buttons: 'YESNO', buttonText })) === 'yes';
}
