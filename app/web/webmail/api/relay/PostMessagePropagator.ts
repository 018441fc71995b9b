import { type ApiHooks, guarded } from '../calls/hooks.ts';
import {
  type Arguments,
  isWindowMessage,
  RELAYED_METHODS,
  type RelayedMethod,
  type WindowMessage,
} from './WindowMessage.ts';

/** What the relay uses of a window, its own or another. */
export interface RelayWindow {
  readonly opener: unknown;
  readonly closed: boolean;
  readonly location: { readonly origin: string };
  /** The relay of each window is reached by this name from the windows that it opens. */
  dedov?: { wm?: { utils?: { PostMessagePropagator?: PostMessagePropagator } } };
  postMessage(message: unknown, targetOrigin: string): void;
  addEventListener(type: 'message', listener: (event: MessageEvent) => void): void;
  addEventListener(type: 'pagehide', listener: () => void): void;
}

export type Relay = Pick<PostMessagePropagator, 'firedByPostMessage' | 'fireWindowMessage'>;

export type RelayedOperations = Record<RelayedMethod, (...args: never[]) => void>;

/**
 * Carries a few announcements between the client's windows: a new login, the status of the certificate store, a mail
 * that was read again, a wish to chat. Every message window talks to the main window, which passes on.
 */
export class PostMessagePropagator {
  /** The main window; none in the main window itself. */
  parentWindow?: RelayWindow;

  #windowName = 'parent';
  readonly #windows = new Map<string, RelayWindow>();
  /** Set while another window's announcement runs here and hasn't been asked about yet. */
  #isRelaying = false;
  readonly #own: RelayWindow;
  readonly #hooks: ApiHooks;
  readonly #operations: RelayedOperations;

  constructor(own: RelayWindow, hooks: ApiHooks, operations: RelayedOperations) {
    this.#own = own;
    this.#hooks = hooks;
    this.#operations = operations;
  }

  /** Joins this window to the others, once at its start. */
  bindPostMessage(name: string, isMessageWindow: boolean): void {
    const own = this.#own;
    own.dedov ??= {};
    own.dedov.wm ??= {};
    own.dedov.wm.utils ??= {};
    own.dedov.wm.utils.PostMessagePropagator = this;
    this.#windowName = name;
    if (!own.opener) this.#windowName = 'parent';
    else if (isMessageWindow) this.#join();
    own.addEventListener('message', (event) => this.#receive(event));
  }

  fireWindowMessage(target: string, method: RelayedMethod, args: readonly unknown[]): void {
    this.#register();
    const params: Arguments = [...args];
    params._length = args.length;
    const sourceWinName = this.parentWindow ? this.#windowName : 'parent';
    // the main window takes its own message back and passes it on from there
    this.#post(this.parentWindow ?? this.#own, { sourceWinName, targetWinName: target, method, params });
  }

  /**
   * Whether the present announcement may be passed on to the other windows. The first call during an announcement from
   * another window returns false; what is announced after it is new.
   */
  firedByPostMessage(): boolean {
    const mayRelay = !this.#isRelaying;
    this.#isRelaying = false;
    return mayRelay;
  }

  /** Leaves the main window's list when this window goes. */
  onUnload(): boolean {
    try {
      relayOf(this.parentWindow)?._removeWindowListener(this.#windowName, this.#own);
    } catch {
      // the main window has gone before
    }
    return true;
  }

  /** Gives back the name under which the window is known from now on. */
  _addWindowListener(name: string, win: RelayWindow): string {
    for (const [known, other] of this.#windows) {
      if (other === win) return known;
      if (other.closed) this.#windows.delete(known); // it closed without a message
    }
    let unique = name;
    for (let number = 2; this.#windows.has(unique); number++) unique = `${name}-${number}`;
    this.#windows.set(unique, win);
    return unique;
  }

  /** The name may belong to another window by now, if this one was reloaded after the first had registered. */
  _removeWindowListener(name: string, win: RelayWindow): void {
    if (this.#windows.get(name) === win) this.#windows.delete(name);
  }

  #join(): void {
    // message windows are opened by the client only
    const opener = this.#own.opener as RelayWindow;
    this.parentWindow = opener;
    try {
      // a mail attached to another one opens from a message window, which is no main window itself
      this.parentWindow = relayOf(opener)?.parentWindow ?? opener;
    } catch {
      // it is no client any more
    }
    this.#register();
    this.#own.addEventListener('pagehide', () => this.onUnload());
  }

  /** Repeated with every message, because the main window forgets the others when it is loaded anew. */
  #register(): void {
    try {
      const relay = relayOf(this.parentWindow);
      if (relay) this.#windowName = relay._addWindowListener(this.#windowName, this.#own);
    } catch {
      // there is no other window
    }
  }

  #receive({ origin, data }: MessageEvent): void {
    if (origin !== this.#own.location.origin || !isWindowMessage(data)) return;
    const source = data.sourceWinName;
    const target = data.targetWinName || 'any';
    if (target === 'any') {
      // the main window has run its own announcement before it sent it
      if (source !== 'parent') this.#run(data);
      for (const [name, win] of this.#windows) {
        if (name !== source) this.#post(win, { ...data, targetWinName: name });
      }
    } else if (this.parentWindow) {
      if (target === this.#windowName) this.#run(data);
    } else if (target === 'parent') {
      this.#run(data);
    } else {
      const win = this.#windows.get(target);
      if (win) this.#post(win, data);
    }
  }

  #run({ method, params }: WindowMessage): void {
    const known = RELAYED_METHODS.find((name) => name === method);
    if (!known || !Array.isArray(params)) return;
    const args = Array.from({ length: params._length ?? params.length }, (_, index) => params[index]);
    this.#isRelaying = true;
    // each operation takes the arguments that its counterpart in the other window has sent
    guarded(this.#hooks, () => this.#operations[known](...(args as never[])));
    this.#isRelaying = false;
  }

  #post(win: RelayWindow, message: WindowMessage): void {
    try {
      win.postMessage(message, this.#own.location.origin);
    } catch {
      // the window has closed, or an argument can't travel
    }
  }
}

function relayOf(win: RelayWindow | undefined): PostMessagePropagator | undefined {
  return win?.dedov?.wm?.utils?.PostMessagePropagator;
}
