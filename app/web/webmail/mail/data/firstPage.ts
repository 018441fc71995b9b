import { apiEvents } from '../../api/api.ts';
import { type CallResponse, isRecord } from '../../api/calls/CallResponse.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { constants } from '../../frame/start/constants.ts';
import { viewState } from '../../frame/utils/LocalStorageProvider.ts';

type Answer = Promise<CallResponse | undefined>;

const REMEMBERED = 'firstMailPage';

/**
 * Which folder opens first is known only when the folders have come. So that its mails are there by then, the client
 * remembers what its first list asked for, and asks the same at once at the next start. The first list takes the answer
 * if it still asks for that.
 */
class FirstPage {
  #isAwaited = false;
  #ahead: { asked: string; answer: Answer } | undefined;

  /** Call it when the change feed has begun. `ask` gives nothing when the request has failed. */
  begin(ask: (params: Plain) => Answer): void {
    this.#isAwaited = true;
    const last = viewState().get(REMEMBERED);
    if (isRecord(last) && last.user === constants.userDetails?.id && isRecord(last.params)) {
      this.#ahead = { asked: JSON.stringify(last.params), answer: ask(last.params) };
    }
    // the feed keeps back what changes in a folder that isn't open yet, so from then on the answer may be outdated
    apiEvents.on('beforepoll', () => this.#drop());
    apiEvents.on('beforelogout', () => viewState().clear(REMEMBERED));
  }

  /** For each list read. Gives the answer to the first one, if it is on its way. */
  take(params: Plain): Answer | undefined {
    if (!this.#isAwaited) return undefined;
    this.#isAwaited = false;
    const ahead = this.#ahead;
    this.#drop();
    if (ahead?.asked === JSON.stringify(params)) return ahead.answer;
    viewState().set(REMEMBERED, { user: constants.userDetails?.id, params });
    return undefined;
  }

  #drop(): void {
    this.#ahead = undefined;
  }
}

export const firstPage = new FirstPage();
