/*
 * Opens the small windows and links each with the state that its page shows. A page has no id of
 * its own: its requests arrive with the sending window, by which `Dialogs` finds the `Dialog`
 * among the open ones. State reaches the page in two ways, when it asks with `getDialogState` and
 * when `setState` pushes a new one. Its reply travels back as the `answer` event, which `answer()`
 * turns into a promise.
 */
import { EventEmitter } from 'node:events';
import type { DialogState, Payload } from '../channels.ts';
import { PAGES } from '../pages.ts';
import type { Bounds, ShellWindow, Size } from '../platform/Platform.ts';
import type { Services } from '../Services.ts';
import { centered, fitToScreens, isSame } from './geometry.ts';

type DialogPage = DialogState['page'];

/**
 * The record type demands a size for each page of `DialogState`, and `placements` takes its list
 * of pages from these keys.
 */
const SIZES: Record<DialogPage, Size> = {
  about: { width: 420, height: 280 },
  certificate: { width: 520, height: 230 },
  crash: { width: 520, height: 390 },
  update: { width: 460, height: 170 },
};

/** The shell's small windows: About, the certificate question, the crash dialog and the update check. */
export class Dialogs {
  readonly #services: Services;
  readonly #open = new Set<Dialog>();
  /**
   * A function, since the main window can move or be missing; it is asked anew for each placement.
   */
  readonly #mainBounds: () => Bounds | undefined;

  constructor(services: Services, mainBounds: () => Bounds | undefined) {
    this.#services = services;
    this.#mainBounds = mainBounds;
    // Compares window objects by identity. A sender that is no open dialog finds nothing: its
    // question gets `undefined` and its answer is dropped.
    const dialogOf = (sender: ShellWindow) => [...this.#open].find(({ window }) => window === sender);
    services.ipc.answerInMain('getDialogState', (sender) => dialogOf(sender)?.state);
    services.ipc.receiveInMain('dialogAnswer', (sender, answer) => dialogOf(sender)?.emit('answer', answer));
  }

  /** Where the windows open while the main window stays where it is. */
  get placements(): Record<string, Bounds> {
    // Without a main window, an area of the default size at the screen's origin takes its place.
    const area = this.#mainBounds() ?? { x: 0, y: 0, width: 1280, height: 700 };
    const pages = Object.keys(SIZES) as DialogPage[]; // the table's own keys
    return Object.fromEntries(pages.map((page) => [PAGES[page], centered(SIZES[page], area)]));
  }

  async open(state: DialogState): Promise<Dialog> {
    const { platform, windows } = this.#services;
    const window = await platform.openWindow({ path: PAGES[state.page] });
    const dialog = new Dialog(this.#services, window, state);
    this.#open.add(dialog);
    windows.add(window);
    // From here on, messages from this window find no dialog any more.
    window.on('closed', () => this.#open.delete(dialog));
    // Not awaited: the caller gets the dialog before it is placed and shown, and can attach its
    // listeners meanwhile.
    void this.#place(window, SIZES[state.page]);
    return dialog;
  }

  async #place(window: ShellWindow, size: Size): Promise<void> {
    const main = this.#mainBounds();
    // The geometry is read first because `window.bounds` is compared below; its own result isn't
    // needed.
    const [screens] = await Promise.all([window.screens(), window.readGeometry()]);
    // With no main window only the size is passed, without a position.
    const { bounds } = fitToScreens(main ? centered(size, main) : size, size, screens);
    if (!isSame(bounds, window.bounds)) await window.setBounds(bounds);
    // Shown last, so that the window doesn't jump to its place before the user's eyes.
    await window.show();
  }
}

export class Dialog extends EventEmitter<{ answer: Payload<'dialogAnswer'> }> {
  readonly #services: Services;

  constructor(
    services: Services,
    readonly window: ShellWindow,
    public state: DialogState,
  ) {
    super();
    this.#services = services;
  }

  setState(state: DialogState): void {
    // Stored as well as sent, so a page that asks for its state later gets the new one.
    this.state = state;
    void this.#services.ipc.sendTo(this.window, 'setDialogState', state);
  }

  /** The user's first answer; nothing when the window closes without one. */
  answer(): Promise<Payload<'dialogAnswer'>[0] | undefined> {
    // Whichever event comes first settles the promise, and the other then has no effect. Call this
    // before the user can reply: an answer emitted earlier is not kept.
    return new Promise((done) => {
      this.once('answer', done);
      this.window.once('closed', () => done(undefined));
    });
  }
}
