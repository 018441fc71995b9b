// The desktop program. This Node.js process, the shell, steers the installed Chromium through a pipe. Its modules know
// the system only as `platform/Platform.ts`, so `testShell.ts` runs the whole shell on a fake, also as Windows or
// macOS.
//
// - One origin: windows load `http://quorvel.localhost`, a loopback port that wants a secret of the run. `origin/`
//   serves the build there and streams everything else to the server. Certificates are decided there, every forwarded
//   answer is sandboxed, and no request is repeated.
// - `channels.ts` is all that a page can have the shell do: each message with the pages that may send it and the checks
//   of its payload. The log names channels, never their content.
// - The window side (`desktop/`, `login/`) is built together with the client, and so imports the client's services and
//   widgets; the client never imports it. `desktop/App.ts` gets a session and the start record,
//   `desktop/client/joinClient.ts` replaces the hooks of `AppInterface`, and then the client's script loads.
// - Menus are decided in the shell and drawn by each window. Their commands arrive at the active module's `onItemClick`
//   (`btnNewItem`, `btnPrint` …).
// - Chromium never shows as a browser: `platform/FrameRules.ts` holds back its keys, menus and tabs in every frame, and
//   `desktop/client/downloads.ts` saves files without its downloads list.
// - Every way out asks the page (`CloseGuard`). An editor that refuses `onClose` puts its own question, and then calls
//   `window.close()` or `closeCanceled()`; one that only has `onBeforeUnload` gets a general question.

import { join } from 'node:path';
import { AccountChannels } from './AccountChannels.ts';
import { AccountStore } from './AccountStore.ts';
import { AppDock } from './AppDock.ts';
import { AppMenu } from './AppMenu.ts';
import { AppTray } from './AppTray.ts';
import { AppUpdater } from './AppUpdater.ts';
import { AppWindow } from './AppWindow.ts';
import { CommandLine, describeArguments, mailLinksIn } from './CommandLine.ts';
import { Config } from './Config.ts';
import { DefaultAppRegister } from './DefaultAppRegister.ts';
import { EventBus } from './EventBus.ts';
import { IpcEvents } from './IpcEvents.ts';
import { Logger } from './Logger.ts';
import { LoggerRotation } from './LoggerRotation.ts';
import { ServerLink } from './origin/ServerLink.ts';
import { OWN_ORIGIN, PAGES } from './pages.ts';
import { Installation } from './platform/installation.ts';
import type { Bounds, Platform } from './platform/Platform.ts';
import { QuitSequence } from './QuitSequence.ts';
import { RemoteDebugging } from './RemoteDebugging.ts';
import { RUNTIME_SECTION } from './RuntimeConfig.ts';
import type { Services } from './Services.ts';
import { SessionManager } from './SessionManager.ts';
import { Translation } from './translations/Translation.ts';
import { InstallerHooks } from './updates/InstallerHooks.ts';
import { ManualUpdater } from './updates/ManualUpdater.ts';
import { type Facility, UpdateFacility } from './updates/UpdateFacility.ts';
import { readManifest } from './utils/Manifest.ts';
import { Utils } from './utils/Utils.ts';
import { AboutDialog } from './windows/AboutDialog.ts';
import { Dialogs } from './windows/Dialog.ts';
import { showUncaughtExceptionDialog } from './windows/ErrorWindow.ts';
import { servePages } from './windows/servePages.ts';
import { WindowManager } from './windows/WindowManager.ts';

/** Owns the program from its start to its end: puts the shell's modules together, and starts them in their order. */
export class Main {
  readonly #services: Services;
  readonly #facility: Facility;
  readonly #appWindow: AppWindow;
  readonly #dialogs: Dialogs;
  readonly #link: ServerLink;
  readonly #quitting: QuitSequence;
  /** Missing until the main window is there. */
  #commandLine: CommandLine | undefined;
  /** Second starts and mail links that came before that. */
  readonly #early: (() => void)[] = [];
  #menu: AppMenu | undefined;
  #engine: Promise<void> | undefined;
  #isCrashing = false;

  constructor(platform: Platform, facility?: Facility) {
    const services = makeServices(platform);
    const { manifest, utils } = services;
    this.#services = services;
    this.#facility =
      facility ??
      new UpdateFacility({
        version: utils.getAppVersion(),
        target: utils.getTargetPlatform(),
        publicKey: manifest.updateKey,
        installation: Installation.of(platform.programFolder),
      });
    this.#appWindow = new AppWindow(services);
    this.#dialogs = new Dialogs(services, () => this.#mainBounds);
    this.#link = new ServerLink(services, this.#dialogs);
    this.#quitting = new QuitSequence(services, this.#appWindow, () => {
      this.#commandLine?.clearTmpFiles();
      this.#link.close();
      this.#facility.install();
    });
    const sessionManager = new SessionManager(this.#appWindow, services.logger);
    const account = new AccountChannels(services, sessionManager, () => this.#link.followAccount());
    servePages(services, () => ({
      autoAway: account.autoAway,
      isOffline: !this.#link.isReachable,
      menu: this.#menu?.template ?? [],
    }));
    services.ipc.setAppWindow(this.#appWindow);
    services.eventBus.setMainAppWindowHack(this.#appWindow);
  }

  async run(): Promise<void> {
    const { config, logger, platform, utils } = this.#services;
    platform.on('uncaughtError', (error) => void this.#crash(error));
    platform.on('warning', (text) => logger.warn(text));
    logger.log('-'.repeat(97));
    logger.log('Main: starting');
    logger.log(utils.getAppInfo());
    logger.log(utils.getComponentVersions());
    logger.log(`Main: arguments: ${describeArguments(platform.argv).join(',')}`);
    logger.log(`Main: remote debugging port: ${RemoteDebugging.apply(platform).reason}`);

    const register = new DefaultAppRegister(this.#services);
    const installer = new InstallerHooks(this.#services, register);
    if (await installer.handle()) {
      logger.log("Main: the installer's hook has finished, quitting");
      return platform.exit();
    }
    this.#listenToPlatform();
    if (!(await platform.requestSingleInstanceLock())) {
      logger.log('Main: second app instance quit');
      return platform.exit();
    }
    new LoggerRotation().enable(logger, config);
    config.remove(RUNTIME_SECTION);
    await this.#ready(register);
    await installer.repeatIfDue();
  }

  async #ready(register: DefaultAppRegister): Promise<void> {
    const services = this.#services;
    const { ipc, logger, translation } = services;
    const appWindow = this.#appWindow;
    const engine = this.#startEngine();
    translation.updateTranslation();

    const updater = new AppUpdater(services, this.#facility);
    const manualUpdater = new ManualUpdater(updater, this.#dialogs);
    const about = new AboutDialog(services, this.#dialogs);
    const tray = new AppTray(services, appWindow, {
      showAbout: () => void about.show(),
      checkForUpdate: () => void manualUpdater.checkForUpdate(),
      quit: () => void this.#quitting.quit(),
    });
    const menu = new AppMenu(services, tray);
    this.#menu = menu;
    new AppDock(services, tray);
    const commandLine = new CommandLine(services, appWindow, (file) => this.#link.handOver(file));
    this.#link.on('reachable', (isReachable) => menu.setReachable(isReachable));
    ipc.receiveInMain('do-test-error', () => {
      // outside the reading of messages, which the crash dialog still needs
      setImmediate(() => {
        throw new Error("Test error message - forced by 'do-test-error' handler");
      });
    });
    updater.start(appWindow, () => this.#quitting.quit({ relaunch: true }));
    register.checkDefaultApp();

    await engine;
    logger.log('Main: ready');
    await appWindow.show();
    this.#commandLine = commandLine;
    takeArguments(commandLine, services.platform.argv);
    for (const start of this.#early.splice(0)) start();
  }

  #listenToPlatform(): void {
    const { logger, platform } = this.#services;
    const whenReady = (run: (commandLine: CommandLine) => void): void => {
      if (this.#commandLine) run(this.#commandLine);
      else this.#early.push(() => whenReady(run));
    };
    // a mail gets a window of its own, so a hidden main window stays hidden; but the user must see a sign-in that is due
    const showForMail = (commandLine: CommandLine) => {
      if (!commandLine.isInitialized() || this.#appWindow.isVisible()) return this.#appWindow.show();
      return undefined;
    };
    platform.on('secondInstance', (argv) => {
      logger.log(`Main: second instance: ${describeArguments(argv).join(',')}`);
      whenReady((commandLine) =>
        takeArguments(commandLine, argv) ? showForMail(commandLine) : this.#appWindow.show(),
      );
    });
    platform.on('openUrl', (url = '') => {
      logger.log('Main: open url');
      whenReady((commandLine) => {
        void showForMail(commandLine);
        commandLine.processMailtoUrl(url);
      });
    });
    platform.on('activate', () => {
      logger.log('Main: activate');
      whenReady(() => this.#appWindow.show());
    });
    platform.on('quitRequest', () => {
      logger.log('Main: before quit');
      void (this.#commandLine && !this.#isCrashing ? this.#quitting.quit() : this.#quitting.quitAtOnce());
    });
    platform.on('engineLost', (error) => {
      logger.log('Main: the browser engine has ended');
      this.#engine = undefined;
      if (error) void this.#crash(error);
      else void this.#quitting.quitAtOnce();
    });
  }

  #startEngine(): Promise<void> {
    const { config, platform } = this.#services;
    const { wanted } = this.#appWindow.geometry;
    this.#engine ??= this.#link.listen().then((port) =>
      platform.startEngine({
        origin: OWN_ORIGIN,
        port,
        guardCookie: this.#link.guardCookie,
        debuggingPort: RemoteDebugging.apply(platform).port,
        get isDark() {
          return Object(config.get('appearance')).mode === 'dark';
        },
        placements: { ...this.#dialogs.placements, [PAGES.start]: { ...wanted, x: wanted.x ?? 0, y: wanted.y ?? 0 } },
      }),
    );
    return this.#engine;
  }

  get #mainBounds(): Bounds | undefined {
    const { geometry, window } = this.#appWindow;
    const { x, y, ...size } = window?.bounds.width ? window.bounds : geometry.wanted;
    return x === undefined || y === undefined ? undefined : { x, y, width: size.width, height: size.height };
  }

  async #crash(thrown: unknown): Promise<void> {
    const { logger } = this.#services;
    const error = thrown instanceof Error ? thrown : new Error(String(thrown));
    logger.error(`Main.onUncaughtException: error: ${error.message}\n${error.stack}`);
    if (this.#isCrashing) return;
    this.#isCrashing = true;
    let relaunch = false;
    try {
      if (!this.#appWindow.forceQuit) {
        await this.#startEngine();
        relaunch = await showUncaughtExceptionDialog(this.#services, this.#dialogs, error);
      }
    } catch (failure) {
      // no restart then: a broken dialog would start the program again and again
      logger.error(`Main: the crash dialog could not be shown: ${failure}`);
    }
    await this.#quitting.quitAtOnce({ relaunch });
  }
}

/** Whether a start's arguments ask for a mail. */
function takeArguments(commandLine: CommandLine, argv: readonly string[]): boolean {
  if (commandLine.processCommandLine(argv)) return true;
  const links = mailLinksIn(argv);
  if (links.length > 0) commandLine.processMailtoUrl(links);
  return links.length > 0;
}

function makeServices(platform: Platform): Services {
  const logger = new Logger(platform.userDataFolder);
  const manifest = readManifest(platform.programFolder);
  const config = new Config(join(platform.userDataFolder, 'config.json'), logger);
  const accounts = new AccountStore(new Config(join(platform.userDataFolder, 'accounts.json'), logger));
  const ipc = new IpcEvents(platform, logger);
  const windows = new WindowManager(platform, ipc, logger);
  return {
    platform,
    logger,
    manifest,
    config,
    accounts,
    ipc,
    windows,
    utils: new Utils(platform, manifest, config),
    translation: new Translation(platform, accounts, logger),
    eventBus: new EventBus(ipc, windows, logger),
  };
}
