/*
 * Keeps one main window for the life of the program: a close request saves its geometry and hides
 * it, and the same path destroys it once `forceQuit` is set. The constructor registers the
 * handlers for messages from pages and for the overlay action. `show` creates the window when
 * there is none, and `#create` wires its events. `window` is shared state that the `closed` event
 * empties, so the methods that read it allow for its absence. `pageEnded` tells listeners to drop
 * what they assumed about the page.
 */
import { EventEmitter } from 'node:events';
import type { Action, ToWindow, WindowChannel } from './channels.ts';
import { PAGES } from './pages.ts';
import type { ShellWindow } from './platform/Platform.ts';
import type { Services } from './Services.ts';
import { StartupCheck } from './StartupCheck.ts';
import { openDevToolsIfToggled } from './windows/DevTools.ts';
import { SavedGeometry } from './windows/SavedGeometry.ts';

const OVERLAY_ACTION = 'dockBadge/setOverlayIcon';
const HIGHEST_OVERLAY = 10;
/** macOS needs this long to leave full screen. Milliseconds. */
const FULL_SCREEN_EXIT = 1000;

/** The main window. Closing only hides it; it goes when the program quits. `pageEnded`: its page has gone or changed. */
export class AppWindow extends EventEmitter<{ pageEnded: [] }> {
  /** Missing before the first `show`. */
  window: ShellWindow | undefined;
  /** The program is quitting: the window may close for good, and isn't made again. */
  forceQuit = false;
  /** Quit is waiting for the user's answer in this window, which mustn't be hidden then. */
  isAskingToQuit = false;
  readonly geometry: SavedGeometry;

  readonly #services: Services;
  /**
   * Set while `#create` runs, so that overlapping calls of `show` wait for one creation and don't
   * open two windows.
   */
  #creating: Promise<void> | undefined;
  /**
   * The last count received, kept so that the icon can be drawn again by an action that carries no
   * count.
   */
  #overlayCount = 0;
  #stopDevTools: (() => void) | undefined;

  constructor(services: Services) {
    super();
    const { config, eventBus, ipc, logger, utils } = services;
    this.#services = services;
    this.geometry = new SavedGeometry(config);
    // Drops messages from other windows. `this.window` is read when the message arrives, so the
    // check still fits after the window has been made again.
    const fromOwnPage = (run: () => unknown) => (sender: ShellWindow) => sender === this.window && run();
    // The flag excuses one close request: it is cleared here, so the next request from that window
    // counts again.
    ipc.receiveInMain('closeRequested', (sender) => {
      if (sender === this.window && !sender.isReloadingByKey) void this.requestClose();
      sender.isReloadingByKey = false;
    });
    ipc.receiveInMain(
      'closeWindow',
      fromOwnPage(() => this.isAskingToQuit || this.requestClose()),
    );
    ipc.receiveInMain(
      'windowFocused',
      fromOwnPage(() => this.sendEvent('switchModule')),
    );
    // The main window goes through `show`, which joins a creation under way and refreshes the
    // overlay; another window simply shows itself.
    ipc.answerInMain('showWindow', (sender) => (sender === this.window ? this.show() : sender.show()));
    ipc.receiveInMain('showMainWindow', () => this.show());
    ipc.receiveInMain('flash-icon-notify', () => {
      logger.log('flash-icon-notify (main)');
      if (utils.isWindows()) this.window?.flashFrame();
    });
    if (utils.isWindows()) eventBus.on(OVERLAY_ACTION, (action) => this.#setOverlay(action));
  }

  async show(): Promise<void> {
    if (this.forceQuit) return;
    // `#create` sets `window` before it has finished, so a set `window` isn't enough: a call
    // during creation must wait for the promise. `finally` clears it after a failure too, so the
    // next `show` can try again.
    if (this.window && !this.#creating) await this.window.show();
    else await (this.#creating ??= this.#create().finally(() => (this.#creating = undefined)));
    // Without a count, `#setOverlay` keeps the stored one, so a newly made window gets the current
    // icon too.
    this.#services.eventBus.dispatch({ type: OVERLAY_ACTION });
  }

  async hide(): Promise<void> {
    await this.window?.hide();
  }

  /** What the close button does. */
  async requestClose(): Promise<void> {
    const { logger, utils } = this.#services;
    const { window } = this;
    if (!window) return;
    logger.log('Closing main app window');
    // Reading and saving come before the window is hidden or destroyed, so both ways out keep the
    // geometry.
    await window.readGeometry();
    this.geometry.save(window);
    if (this.forceQuit) {
      logger.log('Closing main app window finished');
      await window.destroy();
      return;
    }
    logger.log('Closing main app window dismissed, just hidding the main window');
    // On macOS a full-screen window is first set back to normal and hidden after the delay. The
    // promise resolves before that hiding happens.
    if (!utils.isMac() || window.state !== 'fullscreen') return this.hide();
    await window.setState('normal');
    setTimeout(() => {
      logger.log('Hiding the main window after full screen');
      void this.hide();
    }, FULL_SCREEN_EXIT);
  }

  /** Closes the window for good. */
  async close(): Promise<void> {
    // The flag must be set before `requestClose`, which would otherwise just hide the window. From
    // here on `show` does nothing.
    this.setForceQuit(true);
    this.#stopDevTools?.();
    await this.requestClose();
  }

  isVisible(): boolean {
    return this.window?.isVisible ?? false;
  }

  setForceQuit(forceQuit: boolean): void {
    this.#services.logger.log(`AppWindow.setForceQuit: ${forceQuit}`);
    this.forceQuit = forceQuit;
  }

  sendEvent<K extends WindowChannel>(channel: K, ...args: ToWindow[K]): void {
    void this.#services.ipc.sendTo(this.window, channel, ...args);
  }

  /** Shows the window, then has its page carry out a command. */
  async navigateToInAppCode<K extends WindowChannel>(channel: K, ...args: ToWindow[K]): Promise<void> {
    // Without a window the command is dropped; this method doesn't create one.
    if (!this.window) return;
    await this.show();
    this.sendEvent(channel, ...args);
  }

  navigateTo(url: string): Promise<void> {
    return this.navigateToInAppCode('navigateTo', url);
  }

  navigateToUrlHash(hash: string): Promise<void> {
    return this.navigateToInAppCode('navigateToUrlHash', hash);
  }

  showNotification(title: string, text: string): void {
    this.sendEvent('showNotification', { title, text });
  }

  toggleDevTools(window: ShellWindow): void {
    void window.setDevToolsOpened(!window.isDevToolsOpened);
  }

  async #create(): Promise<void> {
    const { logger, platform } = this.#services;
    logger.log(`AppWindow.init: ${PAGES.start}`);
    const window = await platform.openWindow({ path: PAGES.start });
    // Assigned before the remaining setup, so handlers that compare the sender with `this.window`
    // already recognise this window while `#creating` is still pending.
    this.window = window;
    window.on('navigate', () => this.emit('pageEnded'));
    window.on('crash', () => this.emit('pageEnded'));
    // a page that hasn't started yet can't refuse to close
    window.on('closed', () => {
      // With the field empty, the next `show` makes a new window unless the program is quitting.
      this.window = undefined;
      this.emit('pageEnded');
    });
    StartupCheck.watch(window, logger);
    await this.geometry.attach(window);
    this.#stopDevTools = openDevToolsIfToggled(this.#services, window);
  }

  #setOverlay({ count }: Action): void {
    const { logger, utils } = this.#services;
    if (typeof count === 'number') this.#overlayCount = Math.floor(count);
    logger.log(`Set overlay icon to: ${this.#overlayCount}`);
    // A count of 12 gives overlay10.ico and 3.7 has already become 3. Zero or less gives no image,
    // which clears the icon.
    const shown = Math.min(this.#overlayCount, HIGHEST_OVERLAY);
    const image = shown > 0 ? utils.getImagePath(`overlay${shown}.ico`) : undefined;
    logger.log(image ? `Using overlay image: ${image}` : 'Clearing overlay');
    this.window?.setOverlayIcon(image);
  }
}
