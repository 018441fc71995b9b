import { Controller } from '../../../ui/Controller.ts';
import { Session } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import { windowMode } from '../start/windowMode.ts';
import { clientEvents } from './clientEvents.ts';

/**
 * Covers message windows when the session ends in another window, as by a logout. The main windows notice it by their
 * change feed; a message window has none, and would leave its mail readable.
 */
export class SessionFollower extends Controller {
  readonly #channel = new BroadcastChannel('quorvel-session-end');

  constructor() {
    super();
    this.own(() => this.#channel.close());
    this.listen(clientEvents, 'sessionend', () => this.#channel.postMessage(''));
    // it may have been another user's session: the server's answer to any call tells, and covers the window
    if (windowMode.isInWindow) this.#channel.onmessage = () => void attempt(Session.whoAmI({ quiet: true }));
  }
}
