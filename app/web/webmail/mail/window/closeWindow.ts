import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';

/** The last writes and notices go out meanwhile. */
const CLOSE_DELAY = 300;

/** Closes this message window in a moment, but not before the user has read an open message box. */
export function closeWindow(): void {
  setTimeout(() => {
    if (msg().isVisible()) {
      closeWindow();
      return;
    }
    window.close();
    if (window.closed || appInterface.closeOnUnload()) return;
    // browsers don't let a page close a tab that the user has opened: it becomes a main window
    history.replaceState(null, '', '#mail');
    location.reload();
  }, CLOSE_DELAY);
}
