import { createRequire } from 'node:module';
import { setTimeout as pause } from 'node:timers/promises';
import { WINDOW_CLASS } from './chromiumProfile.ts';
import type { Image, Size } from './Platform.ts';

type Reply<T> = (error: Error | null, value: T) => unknown;

/** As much of the package `x11` as is used here; it brings no types. */
interface Client {
  InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void;
  GetProperty(
    ...args: [remove: 0, window: number, name: number, type: 0, from: 0, length: number, Reply<{ data: Buffer }>]
  ): void;
  ChangeWindowAttributes(window: number, attributes: { eventMask: number }): void;
  ChangeProperty(mode: 0, window: number, name: number, type: number, bits: 8 | 32, data: Buffer): void;
  SendEvent(window: number, propagate: 0, mask: number, event: Buffer): void;
  MapWindow(window: number): void;
  UnmapWindow(window: number): void;
  on(event: 'error', listener: () => void): void;
  on(event: 'event', listener: (event: { wid: number }) => void): void;
}

interface X11 {
  createClient(reply: Reply<{ client: Client; screen: { root: number }[] }>): Client;
}

const TO_WINDOW_MANAGER = 0x180000; // SubstructureNotify | SubstructureRedirect
const PROPERTY_CHANGE = 0x400000;
const UNMAP_NOTIFY = 18;
const CLIENT_MESSAGE = 33;
/** Flags of WM_NORMAL_HINTS. */
const USER_POSITION = 1;
const MINIMUM_SIZE = 16;
const HINTS_LENGTH = 72;
/** How long the window manager is given to take a window in. Milliseconds. */
const PATIENCE = 5000;

/** What Chromium's protocol can't do with a window, done directly on the X server. */
export class X11Windows {
  readonly #client: Client;
  readonly #root: number;

  /** Nothing where there is no X server. */
  static connect(): Promise<X11Windows | undefined> {
    if (process.platform !== 'linux' || !process.env.DISPLAY) return Promise.resolve(undefined);
    const x11: X11 = createRequire(import.meta.url)('x11');
    return new Promise((done) => {
      const client = x11.createClient((error, display) =>
        done(error ? undefined : new X11Windows(display.client, display.screen[0].root)),
      );
      client.on('error', () => done(undefined)); // later errors concern windows that have just closed
    });
  }

  constructor(client: Client, root: number) {
    this.#client = client;
    this.#root = root;
  }

  /** The windows that the window manager shows. */
  async list(): Promise<number[]> {
    const data = await this.#property(this.#root, '_NET_CLIENT_LIST');
    return Array.from({ length: data.length / 4 }, (_, n) => data.readUInt32LE(n * 4));
  }

  /** Until their pages have come, Chromium would give our windows an address as their title, and a globe. */
  nameNewWindows(name: string, icon: Image | undefined): void {
    const pictures = (icon?.pixmaps ?? []).flatMap(([width, height, argb]) => {
      const size = Buffer.alloc(8);
      size.writeUInt32LE(width, 0);
      size.writeUInt32LE(height, 4);
      return [size, Buffer.from(argb).swap32()];
    });
    const nameIfUntitled = async (id: number) => {
      const title = (await this.#property(id, '_NET_WM_NAME')).toString();
      if (!/^[\w.]+\.localhost_?\//.test(title)) return;
      await this.#change(id, '_NET_WM_NAME', 'UTF8_STRING', 8, Buffer.from(name));
      await this.#change(id, '_NET_WM_ICON', 'CARDINAL', 32, Buffer.concat(pictures));
    };
    let known: number[] = [];
    const watchNew = async () => {
      const all = await this.list();
      const added = all.filter((id) => !known.includes(id));
      known = all;
      for (const id of added) {
        if (!(await this.#property(id, 'WM_CLASS')).toString().endsWith(`\0${WINDOW_CLASS}\0`)) continue;
        this.#client.ChangeWindowAttributes(id, { eventMask: PROPERTY_CHANGE });
        await nameIfUntitled(id);
      }
    };
    this.#client.on('event', ({ wid }) => void (wid === this.#root ? watchNew() : nameIfUntitled(wid)));
    this.#client.ChangeWindowAttributes(this.#root, { eventMask: PROPERTY_CHANGE }); // such as the list of windows
  }

  /** Waits for a window of ours that shows this page and is not among the known ones. */
  async findNew(known: readonly number[], path: string): Promise<number | undefined> {
    const wanted = `${path.replaceAll('/', '_')}\0${WINDOW_CLASS}\0`;
    return until(async () => {
      for (const id of await this.list()) {
        if (!known.includes(id) && (await this.#property(id, 'WM_CLASS')).toString().endsWith(wanted)) return id;
      }
      return undefined;
    });
  }

  async setMinimumSize(id: number, { width, height }: Size): Promise<void> {
    await this.#changeHints(id, MINIMUM_SIZE, (hints) => {
      hints.writeUInt32LE(width, 20);
      hints.writeUInt32LE(height, 24);
    });
  }

  /** Takes the window off the screen and the task bar. Its page runs on. */
  async withdraw(id: number): Promise<void> {
    this.#client.UnmapWindow(id);
    // a minimised window is unmapped already, so only the window manager can withdraw it
    this.#notifyWindowManager(UNMAP_NOTIFY, [this.#root, id]);
    await until(async () => ((await this.list()).includes(id) ? undefined : true));
  }

  async map(id: number): Promise<void> {
    // without this flag the window manager would choose a new place
    await this.#changeHints(id, USER_POSITION);
    this.#client.MapWindow(id);
    await until(async () => (await this.list()).includes(id) || undefined);
  }

  /** In the name of a task bar: a window manager may refuse the focus to a program that asks for itself. */
  async activate(id: number): Promise<void> {
    const fromTaskBar = 2;
    this.#notifyWindowManager(CLIENT_MESSAGE, [id, await this.#atom('_NET_ACTIVE_WINDOW'), fromTaskBar]);
  }

  #notifyWindowManager(type: number, words: readonly number[]): void {
    const event = Buffer.alloc(32);
    event[0] = type;
    if (type === CLIENT_MESSAGE) event[1] = 32;
    for (const [n, word] of words.entries()) event.writeUInt32LE(word, 4 + n * 4);
    this.#client.SendEvent(this.#root, 0, TO_WINDOW_MANAGER, event);
  }

  async #changeHints(id: number, flag: number, change?: (hints: Buffer) => void): Promise<void> {
    const present = await this.#property(id, 'WM_NORMAL_HINTS');
    const hints = Buffer.alloc(HINTS_LENGTH);
    present.copy(hints);
    hints.writeUInt32LE(hints.readUInt32LE(0) | flag, 0);
    change?.(hints);
    if (hints.equals(present)) return;
    await this.#change(id, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', 32, hints);
  }

  async #change(id: number, name: string, type: string, bits: 8 | 32, data: Buffer): Promise<void> {
    this.#client.ChangeProperty(0, id, await this.#atom(name), await this.#atom(type), bits, data);
  }

  #atom(name: string): Promise<number> {
    return new Promise((done) => this.#client.InternAtom(false, name, (_, atom) => done(atom)));
  }

  /** Empty for a property or a window that isn't there. */
  async #property(id: number, name: string): Promise<Buffer> {
    const atom = await this.#atom(name);
    return new Promise((done) =>
      this.#client.GetProperty(0, id, atom, 0, 0, 4096, (error, property) => {
        done(error ? Buffer.alloc(0) : property.data);
        return true; // the error has been dealt with
      }),
    );
  }
}

async function until<T>(look: () => Promise<T | undefined>): Promise<T | undefined> {
  const end = performance.now() + PATIENCE;
  for (let wait = 2; ; wait = Math.min(wait * 1.5, 50)) {
    const found = await look();
    if (found !== undefined || performance.now() > end) return found;
    await pause(wait);
  }
}
