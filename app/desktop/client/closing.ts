import { apiEvents } from '../../web/webmail/api/api.ts';
import { clientEvents } from '../../web/webmail/frame/application/clientEvents.ts';
import { MsgImpl } from '../../web/webmail/frame/application/Msg.ts';
import { appUnloadHandler } from '../../web/webmail/frame/navigation/navigation.ts';
import type { AppInterface } from '../../web/webmail/frame/start/AppInterface.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import type { CloseGuard } from '../CloseGuard.ts';

export const hasUnsavedWork = (): boolean => appUnloadHandler.refusalOf('onBeforeUnload') !== undefined;

/** Lets the client's editors decide whether the window may go. `isCutOff`: nothing can be saved at present. */
export function closingHooks(
  guard: CloseGuard,
  isCutOff: () => boolean,
): Pick<AppInterface, 'closeOnUnload' | 'closeCanceled'> {
  /** A message box of its own, because it must be above the dialog for a new login. */
  let box: MsgImpl | undefined;
  /** The user has chosen to lose what is unsaved; that holds until the next key or click. */
  let isGivenUp = false;
  for (const name of ['keydown', 'pointerdown']) addEventListener(name, () => (isGivenUp = false), true);

  const askToGiveUp = (question: string, stay: string): false => {
    box ??= new MsgImpl();
    if (box.isVisible()) return false;
    box.show({
      title: tr('Unsaved changes', 'settings'),
      msg: question,
      icon: 'warning',
      buttons: 'YESNO',
      buttonText: { yes: tr('Discard', 'common'), no: stay },
      fn(answer) {
        isGivenUp = answer === 'yes';
        if (isGivenUp) window.close();
        else guard.cancel();
      },
    });
    return false;
  };

  const mayGo = (): boolean => {
    if (isGivenUp) return true;
    if (isCutOff() && hasUnsavedWork()) {
      return askToGiveUp(
        tr('Do you want to close this window? Wait for the reconnection to save your changes.', 'reloginDialog'),
        tr('Wait to renew', 'reloginDialog'),
      );
    }
    if (appUnloadHandler.refusalOf('onClose') !== undefined) return false;
    // an editor that has no question of its own
    const unsaved = appUnloadHandler.refusalOf('onBeforeUnload');
    if (unsaved !== undefined) return askToGiveUp(unsaved, tr('Cancel', 'common'));
    apiEvents.fire('beforelogout'); // writes that wait for their batch go out now
    return true;
  };

  clientEvents.on('started', () => {
    guard.mayGo = mayGo;
    // the client takes its handler away when it leaves a session that has ended
    guard.isLeavingAnyway = () => window.onbeforeunload === null;
  });
  return { closeOnUnload: () => true, closeCanceled: () => guard.cancel() };
}
