/*
 * Joins the instance lock, the Chromium engine, the tray and the system's helpers into the one
 * object that the shell talks to. Their events and warnings all leave through this emitter. The
 * lock is requested on the data folder that the constructor has made, and the engine must be
 * started before a window is opened. Frame headers and the tray are kept here, apart from the
 * engine, because an engine can be replaced by a new start. Exit takes the parts down in a fixed
 * order.
 */
import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { ChromiumEngine } from './ChromiumEngine.ts';
import { SYSTEM_LOCALE } from './chromiumProfile.ts';
import { InstanceLock } from './InstanceLock.ts';
import { loadImage } from './images.ts';
import { Installation } from './installation.ts';
import { LinuxTray } from './LinuxTray.ts';
import type { EngineOptions, Platform, PlatformEvents, ShellWindow, Tray, WindowOptions } from './Platform.ts';
import { settingsHome, systemPasswords, systemPrograms } from './system.ts';
import { WindowsTray } from './WindowsTray.ts';
import { X11Windows } from './X11Windows.ts';

/** The real platform: this Node.js process, the installed Chromium and the desktop around them. */
export class SystemPlatform extends EventEmitter<PlatformEvents> implements Platform {
  readonly os = process.platform;
  readonly arch = process.arch;
  readonly locale = SYSTEM_LOCALE;
  /**
   * Drops the path of Node.js itself, so the script comes first. A second start sends this same
   * list to the running instance.
   */
  readonly argv = process.argv.slice(1);
  /** Named by the environment, never by an argument: a link can add arguments. */
  readonly userDataFolder = resolve(process.env.QUORVEL_DATA || join(settingsHome(), 'Quorvel'));
  /**
   * Gets the entry chromium only once startEngine has finished.
   */
  readonly versions: Record<string, string> = { node: process.versions.node, openssl: process.versions.openssl };
  readonly passwords = systemPasswords;
  readonly programs = systemPrograms((text) => this.#warn(text));
  readonly loadImage = loadImage;

  readonly #chromium: string;
  readonly #installation: Installation | undefined;
  #lock: InstanceLock | undefined;
  #engine: ChromiumEngine | undefined;
  #frameHeaders: ChromiumEngine['frameHeaders'];
  #tray: Tray | undefined;

  constructor(
    readonly programFolder: string,
    chromium: string,
  ) {
    super();
    this.#chromium = chromium;
    this.#installation = Installation.of(programFolder);
    // The lock makes its own folder in this one without making parents, so this must come first.
    // The mode gives access to the user alone, as InstanceLock demands, but doesn't change a
    // folder that exists already.
    mkdirSync(this.userDataFolder, { recursive: true, mode: 0o700 });
    process.on('uncaughtException', (error) => {
      // emit gives false when nobody listens. Throwing again then ends the process, where the
      // error would otherwise vanish.
      if (!this.emit('uncaughtError', error)) throw error;
    });
    // the second signal finds no listener, and ends the process whatever its windows hold
    for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => this.emit('quitRequest'));
    // Unlike the two signals above, this one keeps its listener, so a repeated hangup only asks
    // again.
    process.on('SIGHUP', () => this.emit('quitRequest'));
  }

  get isPackaged(): boolean {
    return this.#installation !== undefined;
  }

  get executable(): string {
    return this.#installation?.launcher ?? join(this.programFolder, 'main.js');
  }

  requestSingleInstanceLock(): Promise<boolean> {
    // The lock is stored before the request is made, because refuseSecondInstances and exit reach
    // it through the field. The callback runs in the instance that holds the lock, with the other
    // start's arguments.
    this.#lock = new InstanceLock(this.userDataFolder, (argv) => this.emit('secondInstance', argv));
    return this.#lock.request(this.argv);
  }

  async startEngine(options: EngineOptions): Promise<void> {
    const x11 = await X11Windows.connect();
    x11?.nameNewWindows('Quorvel', loadImage(join(this.programFolder, 'src', 'assets', 'badge-32.png')));
    this.#engine = new ChromiumEngine({
      chromium: this.#chromium,
      profile: join(this.userDataFolder, 'profile'),
      options,
      x11,
      events: this,
      // Asked anew each time, since the tray may be created after the engine, and its icon can
      // come and go with the panel.
      canHide: () => this.#tray?.isShown === true,
    });
    // A new engine knows nothing of an earlier setFrameHeaders, so the kept value is handed over
    // before waiting for it to be ready.
    this.#engine.frameHeaders = this.#frameHeaders;
    this.versions.chromium = await this.#engine.ready();
  }

  async openWindow({ path }: WindowOptions): Promise<ShellWindow> {
    // This notices a start that was never made, but not one still under way: the field is set
    // before the engine is ready. Callers wait for startEngine first.
    if (!this.#engine) throw new Error('The engine has not been started.');
    return this.#engine.openWindow(path);
  }

  setFrameHeaders(path: string, headers: () => Record<string, string>): void {
    this.#frameHeaders = { path, headers };
    // Without an engine the value just waits in the field for startEngine.
    if (this.#engine) this.#engine.frameHeaders = this.#frameHeaders;
  }

  createTray(): Tray {
    const warn = (text: string) => this.#warn(text);
    this.#tray = this.os === 'win32' ? new WindowsTray(warn) : new LinuxTray(warn);
    return this.#tray;
  }

  setDockMenu(): void {
    this.#warn("Platform.setDockMenu: the dock icon is Chromium's, and takes no menu from outside");
  }

  clearRecentDocuments(): void {
    this.#warn('Platform.clearRecentDocuments: the program keeps no such list');
  }

  /** An offer that can't be carried out would come back at every start. */
  isDefaultProtocolClient(): boolean {
    this.#warn("Platform.isDefaultProtocolClient: the system can't be asked, so nothing is offered");
    return true;
  }

  setAsDefaultProtocolClient(): boolean {
    this.#warn("Platform.setAsDefaultProtocolClient: the system can't be told");
    return false;
  }

  refuseSecondInstances(): void {
    // From here on the lock cuts off each start that sends its arguments; that start tries again
    // every 100 ms until exit releases the socket.
    if (this.#lock) this.#lock.isRefusing = true;
  }

  async exit({ relaunch = false } = {}): Promise<void> {
    this.#tray?.destroy();
    // The lock is released only after the engine has stopped. Otherwise a waiting start could
    // become the instance and open the same profile while this Chromium still uses it.
    await this.#engine?.stop();
    this.#lock?.release();
    if (relaunch) {
      // without the arguments: a mail link among them has been dealt with
      const script = join(this.#installation?.current ?? this.programFolder, 'main.js');
      // Detached, without shared streams and unreferenced, the new process outlives this one. It
      // keeps the options of Node.js itself, and comes after the release so that it can take the
      // lock.
      spawn(process.execPath, [...process.execArgv, script], { detached: true, stdio: 'ignore' }).unref();
    }
    process.exit(0);
  }

  #warn(text: string): void {
    this.emit('warning', text);
  }
}
