/*
 * Takes actions from two sides, pages through the 'AppEventBus' channel and shell code through
 * dispatch, and passes both to the same delivery. The shell's handlers run first and
 * synchronously, so one that throws keeps the action from later handlers and from the windows. The
 * sender is not left out: an action from the main window's page is sent back to it.
 */
import type { Action } from './channels.ts';
import type { IpcEvents } from './IpcEvents.ts';
import type { Logger } from './Logger.ts';
import type { ShellWindow } from './platform/Platform.ts';
import type { WindowManager } from './windows/WindowManager.ts';

/** Carries actions from anywhere to the shell's handlers, then to the main window, then to every child window. */
export class EventBus {
  readonly #ipc: IpcEvents;
  readonly #windows: WindowManager;
  readonly #logger: Logger;
  readonly #handlers = new Map<string, ((action: Action) => void)[]>();
  #appWindow: { readonly window: ShellWindow | undefined } | undefined;

  constructor(ipc: IpcEvents, windows: WindowManager, logger: Logger) {
    this.#ipc = ipc;
    this.#windows = windows;
    this.#logger = logger;
    ipc.receiveInMain('AppEventBus', (_sender, action) => {
      logger.log(`EventBus (main) #${this.#handlersOf(action).length}: received action ${action.type}`);
      this.#deliver(action);
    });
  }

  setMainAppWindowHack(appWindow: { readonly window: ShellWindow | undefined }): void {
    this.#appWindow = appWindow;
  }

  on(type: string, handler: (action: Action) => void): void {
    this.#logger.log(`EventBus (main): registering handler ${type}`);
    // Stores a new array instead of pushing, so a handler registered during a delivery does not
    // join the list being looped over.
    this.#handlers.set(type, [...this.#handlersOf({ type }), handler]);
  }

  dispatch(action: Action): void {
    this.#logger.log(`EventBus (main): dispatching action ${action.type}`);
    this.#deliver(action);
  }

  #deliver(action: Action): void {
    for (const handler of this.#handlersOf(action)) handler(action);
    // The window is read anew for each action. While there is none, sendTo gets undefined and
    // sends nothing.
    void this.#ipc.sendTo(this.#appWindow?.window, 'AppEventBus', action);
    this.#windows.sendToAllWindows('AppEventBus', action);
  }

  #handlersOf({ type }: Action) {
    return this.#handlers.get(type) ?? [];
  }
}
