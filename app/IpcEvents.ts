import {
  type Answers,
  type Envelope,
  type Payload,
  type ShellChannel,
  TO_SHELL,
  type ToWindow,
  type WindowChannel,
} from './channels.ts';
import type { Logger } from './Logger.ts';
import { pageAt } from './pages.ts';
import type { Platform, ShellWindow } from './platform/Platform.ts';

type Handler<K extends ShellChannel, R = unknown> = (sender: ShellWindow, ...args: Payload<K>) => R;
type AnyHandler = (sender: ShellWindow, ...args: unknown[]) => unknown;

/** The shell's end of the message channels. Payloads hold passwords and mail, so only the channels' names are logged. */
export class IpcEvents {
  readonly #logger: Logger;
  readonly #handlers = new Map<string, Set<AnyHandler>>();
  #appWindow: { readonly window: ShellWindow | undefined } | undefined;

  constructor(platform: Platform, logger: Logger) {
    this.#logger = logger;
    platform.on('message', (sender, text) => this.#receive(sender, text));
  }

  /** Sets where messages go that name no window. */
  setAppWindow(appWindow: { readonly window: ShellWindow | undefined }): void {
    this.#appWindow = appWindow;
  }

  isAppWindow(window: ShellWindow): boolean {
    return window === this.#appWindow?.window;
  }

  /** Sends to the main window's page, if there is one. */
  sendFromMain<K extends WindowChannel>(channel: K, ...args: ToWindow[K]): void {
    if (!this.#appWindow) throw new Error('AppWindow has not been set yet! Cannot send events…');
    void this.sendTo(this.#appWindow.window, channel, ...args);
  }

  /** Gives what the page's handler has answered. A window that shows an attachment or a print page gets nothing. */
  async sendTo<K extends WindowChannel>(
    window: ShellWindow | undefined,
    channel: K,
    ...args: ToWindow[K]
  ): Promise<unknown> {
    if (!window || !pageAt(window.url)) return undefined;
    if (channel !== 'setMenu') this.#logger.log(`IpcEvents.sendFromMain: event:${channel}`);
    return window.deliver({ channel, args } satisfies Envelope);
  }

  /** Gives the function that ends the listening. */
  receiveInMain<K extends ShellChannel>(channel: K, handler: Handler<K>): () => void {
    const handlers = this.#handlers.get(channel) ?? new Set();
    const checked = handler as AnyHandler; // it runs only for payloads that have passed the channel's checks
    this.#handlers.set(channel, handlers.add(checked));
    return () => handlers.delete(checked);
  }

  receiveOnceInMain<K extends ShellChannel>(channel: K, handler: Handler<K>): () => void {
    const stop = this.receiveInMain(channel, (sender, ...args: unknown[]) => {
      stop();
      Reflect.apply(handler, undefined, [sender, ...args]);
    });
    return stop;
  }

  /** The one handler of a channel that has an answer. */
  answerInMain<K extends keyof Answers>(channel: K, handler: Handler<K, Answers[K] | Promise<Answers[K]>>): void {
    this.receiveInMain(channel, handler);
  }

  #receive(sender: ShellWindow, text: string): void {
    const { channel = '', args = [], id } = parse(text) ?? {};
    const rule = Object.hasOwn(TO_SHELL, channel) ? TO_SHELL[channel as ShellChannel] : undefined; // just checked
    const page = pageAt(sender.url);
    if (!rule || !page || !rule.pages.includes(page) || !rule.checks.every((check, n) => check(args[n]))) {
      this.#logger.warn(`IpcEvents: refused a message${rule ? ` on ${channel}` : ''}`);
      return;
    }
    const payload = args.slice(0, rule.checks.length);
    const { url } = sender;
    const [answer] = [...(this.#handlers.get(channel) ?? [])].map((handler) => handler(sender, ...payload));
    if (id === undefined) return;
    void Promise.resolve(answer).then((value) => {
      // the page that asked may have made way for another
      if (sender.url === url) void sender.deliver({ id, args: [value] } satisfies Envelope);
    });
  }
}

function parse(text: string): Envelope | undefined {
  try {
    const { channel, args, id } = JSON.parse(text);
    if (typeof channel !== 'string' || !Array.isArray(args)) return undefined;
    // JSON writes a missing value as null
    return { channel, args: args.map((value) => value ?? undefined), id: typeof id === 'number' ? id : undefined };
  } catch {
    return undefined;
  }
}
