import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';

/** The last writes and notices go out meanwhile. */
const CLOSE_DELAY = 300;
/** A silent server must not leave an empty window standing for longer. Milliseconds. */
const LONGEST_WAIT = 10_000;

const running = new Set<Promise<unknown>>();

/** For work that takes several requests, and would end half done with a message window. */
export function finishBeforeClose(work: Promise<unknown>): void {
  running.add(work);
  void work.finally(() => running.delete(work));
}

/** Closes this message window in a moment, but not before the user has read an open message box. */
export function closeWindow(): void {
  closeAfterWork(LONGEST_WAIT);
}

function closeAfterWork(timeLeft: number): void {
  setTimeout(() => {
    if (msg().isVisible() || (running.size > 0 && timeLeft > 0)) {
      closeAfterWork(timeLeft - CLOSE_DELAY);
      return;
    }
    window.close();
    if (window.closed || appInterface.closeOnUnload()) return;
    // browsers don't let a page close a tab that the user has opened: it becomes a main window
    history.replaceState(null, '', '#mail');
    location.reload();
  }, CLOSE_DELAY);
}
