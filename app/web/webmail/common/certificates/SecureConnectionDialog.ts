/*
 * Asks whether to switch to a secure login, in a message box whose title, buttons and callback the
 * given message can override, because it is spread last.
 */
import type { Message } from '../../../ui/floating/MessageBox.ts';
import { msg } from '../../frame/application/Msg.ts';
import { switchSecureConnection } from '../../frame/application/secureConnection.ts';
import { locator } from '../../frame/navigation/navigation.ts';
import { tr } from '../../locale/translate.ts';

/** Shown when something needs a secure connection; offers the link to it. */
export const SecureConnectionDialog = {
  show(message: Message): void {
    msg().show({
      title: tr('You are not logged in securely', 'mail'),
      buttons: 'YESNO',
      buttonText: { yes: tr('Login securely', 'mail'), no: tr('Cancel', 'common') },
      defaultButton: 'yes',
      // A current module `mail` gives `#mail`; any answer but yes leaves the connection alone.
      fn: (answer) => answer === 'yes' && switchSecureConnection(`#${locator.getParts().module}`),
      ...message,
    });
  },
};
