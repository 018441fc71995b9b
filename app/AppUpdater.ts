import { randomUUID } from 'node:crypto';
import type { AppWindow } from './AppWindow.ts';
import type { UpdateStep } from './channels.ts';
import { RuntimeConfig } from './RuntimeConfig.ts';
import type { Services } from './Services.ts';
import type { Facility } from './updates/UpdateFacility.ts';
import { tr } from './web/webmail/locale/translate.ts';

/** Shows a manual check to the user. `done`: an update is ready, and will be installed at the restart. */
export interface Companion {
  report(step: UpdateStep): void;
}

/** Milliseconds. */
const NOTIFICATION_DELAY = 5000;
const FIRST_CHECK = 60_000;
const CHECK_INTERVAL = 3_600_000;

/** Decides when to look for an update, and reports what was found. */
export class AppUpdater {
  readonly #services: Services;
  readonly #facility: Facility;
  readonly #runtime: RuntimeConfig;
  #appWindow: AppWindow | undefined;
  #restart: (() => unknown) | undefined;
  #isAllowed: boolean;
  #isChecking = false;
  #companion: Companion | undefined;
  /** The main window shows the announcement; no further check starts meanwhile. */
  #isAnnounced = false;
  #downloaded: { version: string; notes: string } | undefined;
  #hasChannelChanged = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(services: Services, facility: Facility) {
    const { config, logger } = services;
    logger.log('AppUpdater.init');
    this.#services = services;
    this.#facility = facility;
    this.#runtime = new RuntimeConfig(config);
    this.#isAllowed = config.get('updateAllowed') !== false;
    this.#listenToFacility();
    this.#listenToWindows();
  }

  /** `restart` quits the program, unless a window refuses, and starts it again. */
  start(appWindow: AppWindow, restart: () => unknown): void {
    const { config, logger, manifest, utils } = this.#services;
    logger.log('AppUpdater.start');
    this.#appWindow = appWindow;
    this.#restart = restart;
    // only now: of several first starts at once each would write its own, and over the others' entries
    if (!config.get('instanceGuid')) config.set('instanceGuid', randomUUID());
    const [version, lastVersion] = [utils.getAppVersion(), config.get('lastVersion')];
    config.set('lastVersion', version);
    if (lastVersion && lastVersion !== version) {
      config.set('previousUpdateChannel', '');
      const { productName } = manifest;
      const text = () =>
        tr('%1 has been successfully updated to version %2', 'update', { t_args: [productName, version] });
      if (utils.isDebug()) setTimeout(() => appWindow.showNotification(productName, text()), NOTIFICATION_DELAY);
    }
    // the announcement has gone with its page, and will never be answered
    appWindow.on('pageEnded', () => this.#isAnnounced && this.#announcementHidden());
    if (!utils.isLinux()) this.#schedule(FIRST_CHECK);
  }

  /** Without a companion it is an automatic check. */
  checkForUpdate(companion?: Companion): void {
    const { logger } = this.#services;
    logger.log('AppUpdater.checkForUpdate');
    // if a check is running already, a manual one gets its result
    this.#companion = companion ?? this.#companion;
    if (!companion) this.#schedule(CHECK_INTERVAL);
    if (this.#isChecking) {
      logger.log('AppUpdater.checkForUpdate: check is already running.');
      if (this.#isAnnounced) companion?.report('done');
      return;
    }
    const url = this.getUpdateUrl();
    if (!url) {
      logger.log('AppUpdater.checkForUpdate: server version unknown, update check impossible');
      this.#end('checkFailed');
      if (!companion) this.#schedule(FIRST_CHECK);
      return;
    }
    logger.log(`AppUpdater.checkForUpdate: updateUrl: ${url}`);
    this.#isChecking = true;
    try {
      const allowsLower = this.#hasChannelChanged || this.#services.config.get('previousUpdateChannel') !== '';
      this.#facility.checkForUpdates(url, { allowsLower });
    } catch (error) {
      logger.log(`AppUpdater.checkForUpdate: error:${error}`);
      this.#end('checkFailed');
    }
  }

  /** Nothing while the server's version is unknown. */
  getUpdateUrl(): string | undefined {
    const { accounts, config, utils } = this.#services;
    const query = {
      server: accounts.getServerVersion(),
      client: utils.getAppVersion(),
      target: utils.getTargetPlatform(),
      channel: utils.getUpdateChannel(),
      previousChannel: config.getText('previousUpdateChannel'),
      instanceGuid: config.getText('instanceGuid'),
      userGuid: 'NA',
    };
    const pairs = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
    return query.server ? `${utils.getUpdateServer()}/quorvel/client/latest?${pairs.join('&')}` : undefined;
  }

  setUpdateChannel(channel: string): void {
    const { config, logger, utils } = this.#services;
    logger.log(`AppUpdater.setUpdateChannel: ${channel}`);
    const previous = config.getText('updateChannel');
    this.#hasChannelChanged ||= channel !== utils.getUpdateChannel();
    config.set('updateChannel', channel);
    if (utils.isLinux() || channel === previous) return;
    logger.log('AppUpdater.setUpdateChannel: updateChannel changed -> checking for update now');
    config.set('previousUpdateChannel', previous);
    this.#schedule(0);
  }

  setUpdateServer(address: string): void {
    this.#services.logger.log(`AppUpdater.setUpdateServer: ${JSON.stringify(address)}`);
    this.#services.config.set('updateServer', address);
  }

  /** A window with unsaved work may refuse the restart; the update is then installed when the program ends. */
  installUpdate(): void {
    this.#services.logger.log('AppUpdater.installUpdate');
    this.#isChecking = this.#isAnnounced = false;
    this.#companion = undefined;
    if (this.#downloaded) this.#restart?.();
  }

  manualUpdateClosed(): void {
    this.#services.logger.log('AppUpdater.manualUpdateClosed');
    this.#companion = undefined;
    if (!this.#isAnnounced) this.#isChecking = false;
  }

  #listenToFacility(): void {
    const { logger } = this.#services;
    this.#facility.on('available', () => {
      logger.log('AppUpdater: an update is available');
      this.#companion?.report('downloading');
    });
    this.#facility.on('failed', (error, failure) => {
      logger.error(`AppUpdater: ${error.message}`);
      this.#end(failure);
      this.#appWindow?.sendEvent('updateError', error.message);
    });
    this.#facility.on('notAvailable', () => {
      logger.log(
        `AppUpdater: ${this.#downloaded ? 'the most recent version was already downloaded' : 'no update is available'}`,
      );
      if (this.#downloaded) return this.#announce(this.#downloaded);
      this.#appWindow?.sendEvent('updateNotAvailable');
      this.#end('updateNotAvailable');
    });
    this.#facility.on('downloaded', (update) => {
      logger.log(`AppUpdater: version ${update.version} was downloaded`);
      this.#announce(update);
    });
  }

  #listenToWindows(): void {
    const { ipc, logger } = this.#services;
    ipc.receiveInMain('checkForUpdate', () => this.checkForUpdate());
    ipc.receiveInMain('setUpdateChannel', (_sender, channel) => this.setUpdateChannel(channel));
    ipc.receiveInMain('setUpdateServer', (_sender, address) => this.setUpdateServer(address));
    ipc.receiveInMain('restartWithUpdate', () => this.installUpdate());
    ipc.receiveInMain('updateNotificationHidden', () => this.#announcementHidden());
    ipc.receiveInMain('updateAllowed', (_sender, isAllowed) => {
      logger.log(`AppUpdater: updateAllowed ${isAllowed}`);
      if (isAllowed === this.#isAllowed) return;
      this.#isAllowed = isAllowed;
      this.#schedule(0);
    });
  }

  #announce(update: { version: string; notes: string }): void {
    const { logger } = this.#services;
    this.#downloaded = update;
    if (this.#companion) {
      this.#end('done');
      return;
    }
    const isKnown = this.#runtime.get('lastAvailableVersion') === update.version;
    this.#runtime.set('lastAvailableVersion', update.version);
    logger.log(`AppUpdater: ${isKnown ? 'this update was already announced' : 'waiting for the user to confirm'}`);
    this.#isAnnounced = this.#isChecking = !isKnown;
    if (isKnown) this.#appWindow?.sendEvent('alreadyDownloaded');
    else
      this.#appWindow?.sendEvent('updateAvailable', {
        currentAvailableVersion: update.version,
        releaseNotes: update.notes,
      });
  }

  #announcementHidden(): void {
    this.#isAnnounced = false;
    this.#end('done');
  }

  #end(step: UpdateStep): void {
    this.#companion?.report(step);
    this.#companion = undefined;
    this.#isChecking = false;
  }

  #schedule(delay: number): void {
    clearTimeout(this.#timer);
    if (this.#isAllowed) this.#timer = setTimeout(() => this.checkForUpdate(), delay);
  }
}
