import { EventEmitter } from 'node:events';
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import type { Envelope, Payload, ShellChannel } from './channels.ts';
import { Main } from './Main.ts';
import { OWN_ORIGIN, PAGES } from './pages.ts';
import { allItems, type MenuItem, type ShownItem } from './platform/menus.ts';
import type * as platform from './platform/Platform.ts';
import type { FacilityEvents } from './updates/UpdateFacility.ts';
import type { Manifest } from './utils/Manifest.ts';

export const MANIFEST: Manifest = {
  productName: 'Quorvel',
  description: '',
  version: '1.2.3',
  build: 4,
  debug: false,
  buildInfo: { branch: 'main', revision: 'abc' },
  leastServerVersion: '1.0.0',
  updateServer: 'https://update.example',
  updateChannel: 'stable',
  homePage: 'https://home.example',
  knowledgeBase: 'https://help.example',
  reportAddress: '',
  microsoftGraph: 'https://graph.example',
};

/** A folder that goes when the test ends. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'shell-'));
  // Registers with the test that is running, so the function can't be called at module level. With
  // force, a folder that is already gone is no error.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** Lets all promises settle that wait for no timer. */
export const settle = (): Promise<unknown> => new Promise((done) => setImmediate(done));

/** A window whose page the test plays. */
export class FakeWindow extends EventEmitter<platform.WindowEvents> implements platform.ShellWindow {
  isClosed = false;
  isReloadingByKey = false;
  isVisible = true;
  isDevToolsOpened = false;
  bounds = { x: 0, y: 0, width: 1, height: 1 };
  state: platform.WindowState = 'normal';
  /**
   * Always the same as bounds, also when the state is not normal.
   */
  get normalBounds() {
    return this.bounds;
  }
  minimumSize: platform.Size | undefined;
  overlay: string | undefined;
  /** What the page answers when it is asked whether it may close; a promise that never ends is a page that hangs. */
  mayClose: unknown = true;
  hasStarted = true;
  readonly reload = vi.fn(async () => undefined);
  readonly clearSiteData = vi.fn(async () => undefined);
  readonly flashFrame = vi.fn();
  readonly edit = vi.fn(async () => undefined);
  /**
   * Everything the shell has delivered, oldest first; answers and unasked messages share this
   * list.
   */
  readonly received: Envelope[] = [];

  constructor(
    readonly platform: FakePlatform,
    public url: string,
  ) {
    super();
  }

  send<K extends ShellChannel>(channel: K, ...args: Payload<K>): Promise<unknown> {
    return this.sendUnchecked(channel, ...args);
  }

  /** Gives the shell's answer, if any. */
  async sendUnchecked(channel: string, ...args: unknown[]): Promise<unknown> {
    // The id ties the answer to this message, since other messages may arrive in between. Only one
    // settle is awaited, so an answer that still waits for a faked timer is missed and the result
    // is undefined.
    const id = Math.random();
    this.platform.emit('message', this, JSON.stringify({ channel, args, id }));
    await settle();
    return this.received.find((message) => message.id === id)?.args[0];
  }

  /** The payloads that have come on a channel. */
  got(channel: string): unknown[] {
    // Only the first argument of each message is kept; further ones have to be read from received.
    return this.received.filter((message) => message.channel === channel).map(({ args }) => args[0]);
  }

  async deliver(message: object): Promise<unknown> {
    // The round trip through JSON copies the message, so later changes to the shell's object don't
    // show in received, and properties that are undefined vanish as they would on a real wire.
    const sent: Envelope = JSON.parse(JSON.stringify(message));
    this.received.push(sent);
    // A promise in mayClose is adopted by this async method, so one that never ends keeps the
    // shell waiting for its answer.
    return sent.channel === 'mayClose' ? this.mayClose : undefined;
  }

  trackGeometry = () => undefined;
  readGeometry = async () => undefined;
  screens = async () => this.platform.screens;
  setBounds = async (bounds: platform.Bounds) => void (this.bounds = bounds);
  setState = async (state: platform.WindowState) => void (this.state = state);
  setMinimumSize = async (size: platform.Size) => void (this.minimumSize = size);
  show = async () => void (this.isVisible = true);
  hide = async () => void (this.isVisible = false);
  setOverlayIcon = (file: string | undefined) => void (this.overlay = file);
  evaluate = async () => this.hasStarted;
  setDevToolsOpened = async (isOpened: boolean) => void (this.isDevToolsOpened = isOpened);
  getCookies = async () => [];

  async close(): Promise<boolean> {
    // Looks only at whether mayClose is truthy and doesn't wait for a promise in it.
    if (this.mayClose) await this.destroy();
    return this.isClosed;
  }

  async destroy(): Promise<void> {
    // Keeps closed from being emitted twice. The flag is set before the event, so listeners
    // already see a closed window.
    if (this.isClosed) return;
    this.isClosed = true;
    this.emit('closed');
  }
}

class FakeTray extends EventEmitter<platform.TrayEvents> implements platform.Tray {
  isShown = true;
  image: string | undefined;
  toolTip = '';
  menu: readonly MenuItem[] = [];
  /**
   * Keeps just the file name, so tests need not know the temporary folder: /tmp/a/app/icon.png
   * becomes icon.png. No image gives undefined.
   */
  setImage = (image: platform.Image | undefined) => void (this.image = image?.file.replace(/^.*\//, ''));
  setToolTip = (text: string) => void (this.toolTip = text);
  setMenu = (menu: readonly MenuItem[]) => void (this.menu = menu);
  showBalloon = vi.fn(async () => true);
  closeBalloon = vi.fn();
  destroy = vi.fn();
}

export class FakePlatform extends EventEmitter<platform.PlatformEvents> implements platform.Platform {
  os: NodeJS.Platform = 'linux';
  arch = 'x64';
  locale = 'en-US';
  argv = ['quorvel'];
  isPackaged = true;
  versions = { node: '20' };
  screens = [{ x: 0, y: 0, width: 1920, height: 1080 }];
  readonly programFolder: string;
  readonly executable: string;
  readonly userDataFolder: string;
  readonly windows: FakeWindow[] = [];
  /**
   * Passwords under the service and the account with a space between, the key that get, set and
   * delete all build.
   */
  readonly stored = new Map<string, string>();
  tray: FakeTray | undefined;
  dockMenu: readonly MenuItem[] = [];

  /**
   * The entry mail, anna is stored as "mail anna"; set has to spell its key the way join does in
   * the other two, or get would find nothing.
   */
  readonly passwords: platform.PasswordStore = {
    get: async (...entry) => this.stored.get(entry.join(' ')),
    set: async (service, account, password) => void this.stored.set(`${service} ${account}`, password),
    delete: async (...entry) => void this.stored.delete(entry.join(' ')),
  };
  /**
   * Nothing is really started. The exit code 0 from start is what InstallerHooks takes for
   * success; a test replaces it to play a failure.
   */
  readonly programs = {
    run: vi.fn(async (_command: string, _folder?: string) => ''),
    start: vi.fn(async (_file: string, _args: readonly string[]) => 0),
    open: vi.fn(),
  };
  readonly requestSingleInstanceLock = vi.fn(async () => true);
  readonly startEngine = vi.fn(async (_options: platform.EngineOptions) => undefined);
  readonly exit = vi.fn(async (_options?: { relaunch?: boolean }) => undefined);
  readonly isDefaultProtocolClient = vi.fn(() => false);
  readonly setAsDefaultProtocolClient = vi.fn(() => undefined);
  readonly clearRecentDocuments = vi.fn();
  readonly setFrameHeaders = vi.fn();
  readonly refuseSecondInstances = vi.fn();

  /**
   * Only works out the paths; TestShell's constructor creates the files below them.
   */
  constructor(readonly root: string) {
    super();
    this.programFolder = join(root, 'app');
    this.executable = join(this.programFolder, 'Quorvel.exe');
    this.userDataFolder = join(root, 'data');
  }

  loadImage = (file: string) => ({ file, pixmaps: [] });
  createTray = () => (this.tray = new FakeTray());
  setDockMenu = (menu: readonly MenuItem[]) => void (this.dockMenu = menu);

  /**
   * The order of opening is kept, because TestShell.main takes the first entry.
   */
  openWindow = vi.fn(async ({ path }: platform.WindowOptions) => {
    const window = new FakeWindow(this, OWN_ORIGIN + path);
    this.windows.push(window);
    return window;
  });
}

/**
 * Emits nothing on its own: after a check, the test itself has to emit the outcome.
 */
class FakeFacility extends EventEmitter<FacilityEvents> {
  readonly checkForUpdates = vi.fn((_feed: string, _options: { allowsLower: boolean }) => undefined);
  readonly install = vi.fn();
}

/**
 * The picked properties overwrite those of the fake platform; the remaining ones become files.
 */
export interface ShellSetup extends Partial<Pick<FakePlatform, 'os' | 'argv' | 'locale' | 'screens' | 'isPackaged'>> {
  config?: object;
  accounts?: object;
  /** Further files, by their paths below the folder that holds `app` and `data`. */
  files?: Record<string, string>;
}

/** The whole shell on a fake platform, with timers that the test owns. */
export class TestShell {
  readonly platform = new FakePlatform(temporaryFolder());
  readonly facility = new FakeFacility();

  /**
   * A test that must change the platform or its mocks before Main runs uses the constructor and
   * then run.
   */
  static async start(setup: ShellSetup = {}): Promise<TestShell> {
    const shell = new TestShell(setup);
    await shell.run();
    return shell;
  }

  constructor({ accounts, config, files, ...rest }: ShellSetup = {}) {
    // Object.assign returns the platform itself, which is where root comes from. A property passed
    // as undefined also replaces the default.
    const { root } = Object.assign(this.platform, rest);
    // Just these four are faked, so setImmediate, which settle needs, and Date stay real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => undefined);
    onTestFinished(() => void vi.useRealTimers().restoreAllMocks());
    // The source path is relative to the working directory, so the tests have to start in the
    // project's root.
    cpSync('app/web/webmail/translations/en.js', join(root, 'app/web/webmail/translations/en.js'));
    // The further files are spread last, so an entry for data/config.json wins over config.
    const all = { 'app/package.json': MANIFEST, 'data/config.json': config, 'data/accounts.json': accounts, ...files };
    for (const [path, content] of Object.entries(all)) {
      // Without config or accounts the file is left out altogether, as on a first start.
      if (content === undefined) continue;
      mkdirSync(join(root, path, '..'), { recursive: true });
      // Text is written as it stands, which lets a test supply a broken JSON file.
      writeFileSync(join(root, path), typeof content === 'string' ? content : JSON.stringify(content));
    }
  }

  run(): Promise<void> {
    return new Main(this.platform, this.facility).run();
  }

  get main(): FakeWindow {
    // Undefined until the shell has opened its first window.
    return this.platform.windows[0];
  }

  get log(): string {
    // Read afresh at each access, and throws while the file doesn't exist.
    return readFileSync(join(this.platform.userDataFolder, 'log.txt'), 'utf8');
  }

  get config(): Record<string, unknown> {
    return JSON.parse(readFileSync(join(this.platform.userDataFolder, 'config.json'), 'utf8'));
  }

  /** The client of the main window has started. */
  async logIn(): Promise<void> {
    // Each send settles before the next, so the shell gets the three messages in this order.
    await this.main.send('setMenuForUserIsLoggedIn', true);
    await this.main.send('webInitialized');
    await this.main.send('messageSendingReady');
  }

  /**
   * The window is announced by the event but not added to platform.windows, so main stays the
   * same.
   */
  openChild(path: string = `${PAGES.start}#window/mail/compose`): FakeWindow {
    const window = new FakeWindow(this.platform, OWN_ORIGIN + path);
    this.platform.emit('childWindow', window);
    return window;
  }

  /** The application menu as a new page would get it. */
  async menu(): Promise<ShownItem[]> {
    // Object turns a missing answer into an empty object, so the result is then undefined and the
    // read doesn't throw.
    return Object(await this.main.send('getPageSetup')).menu;
  }

  async choose(menuLabel: string, label: string, window = this.main): Promise<void> {
    const menus = await this.menu();
    const at = menus.findIndex((menu) => menu.label === menuLabel);
    // The shell gets positions, not labels: the third item of the second menu is sent as [1, 2].
    // An unknown item is sent as -1, while an unknown menu throws here.
    await window.send('menu.run', [at, menus[at].submenu?.findIndex((item) => item.label === label) ?? -1]);
  }

  /**
   * An unknown label does nothing and raises no error, so the test has to check the effect.
   */
  async chooseInTray(label: string): Promise<void> {
    allItems(this.platform.tray?.menu ?? [])
      .find((item) => item.label === label)
      ?.click?.(undefined);
    await settle();
  }

  async wait(ms: number): Promise<void> {
    // The async form lets promises run between timers, so a timer set by an earlier one's promise
    // also fires if it falls within the time.
    await vi.advanceTimersByTimeAsync(ms);
    await settle();
  }
}
