import type { EventEmitter } from 'node:events';
import type { EditRole, MenuItem } from './menus.ts';

/** All that the shell uses of the operating system and of the browser engine. Tests bring a fake. */
export interface Platform extends EventEmitter<PlatformEvents> {
  readonly os: NodeJS.Platform;
  readonly arch: string;
  /** Such as "de-DE"; may be empty. */
  readonly locale: string;
  /** The command line; the first entry is the program. */
  readonly argv: readonly string[];
  /** Where the built program lies. */
  readonly programFolder: string;
  /** The file that starts the program. */
  readonly executable: string;
  readonly userDataFolder: string;
  /** False for a run from a build folder. */
  readonly isPackaged: boolean;
  /** The runtime's components by name. The engine is among them once it runs. */
  readonly versions: Readonly<Record<string, string>>;
  readonly passwords: PasswordStore;
  readonly programs: Programs;

  /** False when another instance holds the lock; that one has then received the command line. */
  requestSingleInstanceLock(): Promise<boolean>;
  /** Starts the browser engine, or starts it anew after `engineLost`. */
  startEngine(options: EngineOptions): Promise<void>;
  openWindow(options: WindowOptions): Promise<ShellWindow>;
  /** Adds headers to the requests of frames whose page has this path, as far as they go to that page's origin. */
  setFrameHeaders(path: string, headers: () => Record<string, string>): void;
  createTray(): Tray;
  /** Nothing when the file can't be read. */
  loadImage(file: string): Image | undefined;
  setDockMenu(menu: readonly MenuItem[]): void;
  clearRecentDocuments(): void;
  isDefaultProtocolClient(scheme: string): boolean;
  setAsDefaultProtocolClient(scheme: string): boolean | undefined;
  /** From now on a second start waits for this instance to end. */
  refuseSecondInstances(): void;
  /** Ends the engine and the process. */
  exit(options?: { relaunch?: boolean }): Promise<void>;
}

export interface PlatformEvents {
  /** From the top frame of a page of the shell's own origin. */
  message: [sender: ShellWindow, text: string];
  /** A page has opened a window. */
  childWindow: [window: ShellWindow];
  /** A file of this address, for which a page has asked, was saved by this name; without a name it wasn't saved. */
  downloadEnded: [window: ShellWindow | undefined, address: string, name: string | undefined];
  /** A window was kept from going to a foreign address. */
  foreignAddress: [url: string];
  secondInstance: [argv: string[]];
  /** The user has clicked a mail link in a foreign document; or macOS hands one over. */
  openUrl: [url: string | undefined];
  /** macOS: the user has clicked the dock icon. */
  activate: [];
  /** The system asks the program to end. */
  quitRequest: [];
  /** The engine has ended; without an error, because it was asked to. */
  engineLost: [error: Error | undefined];
  uncaughtError: [error: unknown];
  /** For the log: something failed, or can't be done on this system. */
  warning: [text: string];
}

export interface EngineOptions {
  /** The shell's origin, and the loopback port behind it. */
  origin: string;
  port: number;
  /** Set anew before each window. */
  guardCookie: { name: string; value: string };
  debuggingPort: string | null;
  /** Windows are dark before their page has come. Follows the user's setting. */
  readonly isDark: boolean;
  /** Where the windows of these paths open, so that they needn't be moved once they are seen. */
  placements: Readonly<Record<string, Bounds & { isMaximized?: boolean }>>;
}

export interface WindowOptions {
  /** Below the shell's origin. */
  path: string;
}

export interface Size {
  width: number;
  height: number;
}

export interface Bounds extends Size {
  x: number;
  y: number;
}

export type WindowState = 'normal' | 'maximized' | 'minimized' | 'fullscreen';

export interface WindowEvents {
  /** Another document has taken the window. */
  navigate: [url: string];
  load: [url: string];
  move: [];
  state: [state: WindowState, before: WindowState];
  /** The page's process has ended. */
  crash: [reason: string];
  devToolsOpened: [];
  devToolsClosed: [];
  closed: [];
  /** The user has answered the question of `close` with "Cancel". */
  stay: [];
}

/** A window with its page. Once it has closed, its operations do nothing. */
export interface ShellWindow extends EventEmitter<WindowEvents> {
  /** The address that the document was loaded from. */
  readonly url: string;
  readonly isClosed: boolean;
  /** F5 in a foreign frame passes the page's key handlers, and looks to the page like the close button. */
  isReloadingByKey: boolean;
  readonly isVisible: boolean;
  readonly isDevToolsOpened: boolean;
  /** As last seen: `readGeometry` looks now, and `trackGeometry` from now on, with `move` and `state` events. */
  readonly bounds: Bounds;
  /** As last seen while the window was neither maximised nor minimised nor in full screen. */
  readonly normalBounds: Bounds;
  readonly state: WindowState;

  readGeometry(): Promise<void>;
  trackGeometry(): void;
  /** The work areas of the monitors, the primary one first. */
  screens(): Promise<Bounds[]>;
  setBounds(bounds: Bounds): Promise<void>;
  setState(state: WindowState): Promise<void>;
  setMinimumSize(size: Size): Promise<void>;
  /** Also restores, raises and focuses it. */
  show(): Promise<void>;
  /** Minimises where the user would have no way to bring it back. */
  hide(): Promise<void>;
  /** Closes as its button does, for pages that aren't the shell's own. False while Chromium asks about unsaved work. */
  close(): Promise<boolean>;
  /** Closes without asking the page. */
  destroy(): Promise<void>;
  flashFrame(): void;
  setOverlayIcon(file: string | undefined): void;

  /** Hands a message to the page's receiver and gives its answer; nothing when there is none. */
  deliver(message: object): Promise<unknown>;
  /** For fixed expressions only. Fails when the page can't be asked. */
  evaluate(expression: string): Promise<unknown>;
  reload(): Promise<void>;
  edit(role: EditRole): Promise<void>;
  setDevToolsOpened(isOpened: boolean): Promise<void>;
  getCookies(): Promise<{ name: string; value: string }[]>;
  /** The server's cookies; with `storage` also what the pages have stored and cached. */
  clearSiteData(what: 'cookies' | 'storage'): Promise<void>;
}

export interface Image {
  readonly file: string;
  /** The same picture in several sizes; four bytes a pixel, alpha first. Empty for formats that only the system reads. */
  readonly pixmaps: readonly [width: number, height: number, argb: Buffer][];
}

export interface TrayEvents {
  click: [];
  balloonClick: [id: string];
  balloonClose: [id: string];
}

export interface Tray extends EventEmitter<TrayEvents> {
  /** Whether a panel shows the icon. */
  readonly isShown: boolean;
  setImage(image: Image | undefined): void;
  setToolTip(text: string): void;
  setMenu(menu: readonly MenuItem[]): void;
  /** Takes the place of a balloon with the same id. False where the system has none. */
  showBalloon(balloon: { icon: string; id: string; title: string; text: string }): Promise<boolean>;
  closeBalloon(id: string): void;
  destroy(): void;
}

/** Each operation fails where the system has no store. */
export interface PasswordStore {
  get(service: string, account: string): Promise<string | undefined>;
  set(service: string, account: string, password: string): Promise<void>;
  delete(service: string, account: string): Promise<void>;
}

export interface Programs {
  /** Runs a command in the system's interpreter and gives its output; fails unless it ends with 0. */
  run(command: string, folder?: string): Promise<string>;
  /** Starts a program detached and gives its exit code; fails when it can't be started. */
  start(file: string, args: readonly string[]): Promise<number>;
  /** Shows a web address in the system's browser, or a file in its program. */
  open(target: string): void;
}
