import type { ToWindow, WindowChannel } from '../channels.ts';
import type { IpcEvents } from '../IpcEvents.ts';
import type { Logger } from '../Logger.ts';
import { OWN_ORIGIN, pageAt } from '../pages.ts';
import type { Platform, ShellWindow } from '../platform/Platform.ts';

export type ShutdownStep = 'canceled' | 'continue' | 'finished';

/** Milliseconds. A page that hasn't answered after that time hangs, and must not prevent the program from quitting. */
export const ANSWER_TIMEOUT = 15_000;

/** Holds all windows except the main one, and asks windows whether they may close. */
export class WindowManager {
  readonly #windows = new Set<ShellWindow>();
  readonly #ipc: IpcEvents;
  readonly #logger: Logger;

  constructor(platform: Platform, ipc: IpcEvents, logger: Logger) {
    this.#ipc = ipc;
    this.#logger = logger;
    platform.on('childWindow', (window) => this.add(window));
    platform.on('downloadEnded', (window, ...download) => void ipc.sendTo(window, 'downloadEnded', ...download));
    ipc.receiveInMain('closeWindow', (sender) => this.#windows.has(sender) && sender.destroy());
  }

  get all(): ShellWindow[] {
    return [...this.#windows];
  }

  add(window: ShellWindow): void {
    if (window.isClosed) return;
    this.#windows.add(window);
    window.on('closed', () => this.#windows.delete(window));
  }

  sendToAllWindows<K extends WindowChannel>(channel: K, ...args: ToWindow[K]): void {
    for (const window of this.#windows) void this.#ipc.sendTo(window, channel, ...args);
  }

  async destroyAll(): Promise<void> {
    await Promise.all(this.all.map((window) => window.destroy()));
  }

  /** Closes one window after the other, until a user cancels. Returns the last step. */
  async shutdown(report: (step: ShutdownStep) => void = () => undefined): Promise<ShutdownStep> {
    // what is being printed holds no work, and while it shows the print dialog no page can answer
    await Promise.all(this.all.filter(({ url }) => !url.startsWith(OWN_ORIGIN)).map((window) => window.destroy()));
    // the loop also meets windows that open meanwhile
    for (const window of this.#windows) {
      if (!(await this.mayClose(window))) {
        report('canceled');
        return 'canceled';
      }
      await window.destroy();
      if (this.#windows.size > 0) report('continue');
    }
    report('finished');
    return 'finished';
  }

  /** A page that refuses is asking its user about unsaved work: it is shown, and the user takes as long as it takes. */
  async mayClose(window: ShellWindow): Promise<boolean> {
    while (!window.isClosed) {
      const decision = this.#awaitDecision(window);
      if ((await this.#ask(window)) !== false) {
        decision.stop();
        return true;
      }
      void window.show();
      if (!(await decision.mayGoOn)) return false;
      // the main window may hold further editors, so it is asked again
    }
    return true;
  }

  #ask(window: ShellWindow): Promise<unknown> {
    return new Promise((done) => {
      const timer = setTimeout(() => {
        this.#logger.warn('WindowManager: a window does not answer and is closed unasked');
        done(undefined);
      }, ANSWER_TIMEOUT);
      // a file's page knows no channel
      const asked = pageAt(window.url) ? this.#ipc.sendTo(window, 'mayClose') : window.close();
      void asked.then((answer) => {
        clearTimeout(timer);
        done(answer);
      });
    });
  }

  #awaitDecision(window: ShellWindow): { mayGoOn: Promise<boolean>; stop(): void } {
    const stops: (() => void)[] = [];
    const stop = () => {
      for (const one of stops) one();
    };
    const mayGoOn = new Promise<boolean>((decided) => {
      const goOn = () => decided(true);
      const stay = () => decided(false);
      window.on('closed', goOn).on('crash', goOn).on('navigate', stay).on('stay', stay);
      stops.push(
        () => window.off('closed', goOn).off('crash', goOn).off('navigate', stay).off('stay', stay),
        this.#ipc.receiveInMain('closeWindow', (sender) => sender === window && goOn()),
        this.#ipc.receiveInMain('closeCanceled', (sender) => sender === window && stay()),
        // the close button was pressed again, so the question is cancelled
        this.#ipc.receiveInMain('closeRequested', (sender) => sender === window && stay()),
      );
    }).finally(stop);
    return { mayGoOn, stop };
  }
}
