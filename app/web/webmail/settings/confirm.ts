import type { Message } from '../../ui/floating/MessageBox.ts';
import { msg } from '../frame/application/Msg.ts';
import { tr } from '../locale/translate.ts';

/** Asks before a step that matters; true when the user has pressed the button named `action`. Enter cancels. */
export function confirm(action: string, message: Message): Promise<boolean> {
  return new Promise((answered) =>
    msg().show({
      ...message,
      buttons: 'YESNO',
      buttonText: { yes: action, no: tr('Cancel', 'common') },
      fn: (answer) => answered(answer === 'yes'),
    }),
  );
}
