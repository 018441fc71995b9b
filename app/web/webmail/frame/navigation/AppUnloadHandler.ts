import { reportFault } from '../../../ui/faults.ts';
import type { Off } from '../../../ui/Source.ts';
import { tr } from '../../locale/translate.ts';
import type { AppInterface } from '../start/AppInterface.ts';

/**
 * A part of the client that holds unsaved work, or has to clean up. To a question false refuses, a text refuses with that
 * text, and anything else lets the window go.
 */
export interface UnloadListener {
  /** Asked in a browser, which then puts the question itself. */
  onBeforeUnload?(): unknown;
  /** Asked before the client reloads by itself. False keeps what is saved, but wouldn't be open afterwards. */
  onReload?(): unknown;
  /** Called where the host closes windows. A handler that refuses asks the user itself. */
  onClose?(): unknown;
  /**
   * Called before a logout. A handler that refuses asks the user itself, and logs out again afterwards. For handlers
   * that only refuse `onBeforeUnload` the client asks (`mayLogOut.ts`).
   */
  onLogout?(): unknown;
  onUnload?(): void;
}

/** Asks the registered handlers whether the window may be left or closed, and notifies them when it goes. */
export class AppUnloadHandler {
  readonly #listeners: UnloadListener[] = [];
  readonly #hooks: Pick<AppInterface, 'closeOnUnload'>;

  constructor(hooks: Pick<AppInterface, 'closeOnUnload'>) {
    this.#hooks = hooks;
  }

  /** Starts to watch a window. A `beforeunload` handler that the window already has runs when no other refuses. */
  start(page: Window): void {
    const earlier = page.onbeforeunload;
    page.onbeforeunload = (event) => {
      const refusal = this.refusalOf(this.#hooks.closeOnUnload() ? 'onClose' : 'onBeforeUnload');
      if (refusal === undefined) {
        earlier?.call(page, event);
        return undefined;
      }
      if (this.#hooks.closeOnUnload()) return false;
      event.returnValue = refusal;
      return refusal;
    };
    page.addEventListener('pagehide', () => this.#unload());
    // a page brought back from the browser's memory has been cleaned up: only a new start helps
    page.addEventListener('pageshow', (event) => {
      if (event.persisted) page.location.reload();
    });
  }

  addListener(listener: UnloadListener): Off {
    this.#listeners.push(listener);
    return () => this.removeListener(listener);
  }

  removeListener(listener: UnloadListener): void {
    const place = this.#listeners.indexOf(listener);
    if (place >= 0) this.#listeners.splice(place, 1);
  }

  mayLogOut(): boolean {
    return [...this.#listeners].every((listener) => guarded(() => listener.onLogout?.()) !== false);
  }

  /** Whether the client may reload without the user's wish. */
  mayReload(): boolean {
    return this.refusalOf('onBeforeUnload') === undefined && this.refusalOf('onReload') === undefined;
  }

  /** The first refusal of a question. A host asks `onBeforeUnload` to learn of unsaved work without troubling the user. */
  refusalOf(question: 'onClose' | 'onBeforeUnload' | 'onReload'): string | undefined {
    for (const listener of [...this.#listeners]) {
      const answer = guarded(() => listener[question]?.());
      if (typeof answer === 'string') return answer;
      if (answer === false) return tr('The changes performed in this window have not been saved yet.', 'mail');
    }
    return undefined;
  }

  #unload(): void {
    for (const listener of [...this.#listeners].reverse()) guarded(() => listener.onUnload?.());
  }
}

/** One listener's fault must not keep the others from being asked. */
function guarded(run: () => unknown): unknown {
  try {
    return run();
  } catch (error) {
    reportFault(error);
    return undefined;
  }
}
