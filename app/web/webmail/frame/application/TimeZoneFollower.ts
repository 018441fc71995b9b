import { Controller } from '../../../ui/Controller.ts';
import { appUnloadHandler, locator } from '../navigation/navigation.ts';
import { constants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { windowMode } from '../start/windowMode.ts';

const RETRY_DELAY = 30_000;

interface ZoneNotice {
  user: string;
  zone: string;
}

/**
 * Gives the user's open windows one time zone. A main window gets the present one from the server when it starts, and tells
 * it to the others. Those that have another one reload, as soon as nothing would be lost.
 */
export class TimeZoneFollower extends Controller {
  readonly #channel = new BroadcastChannel('quorvel-time-zone');
  readonly #own: ZoneNotice = {
    user: constants.loginName,
    zone: settings.get('webmail.timeZone') || constants.DEFAULT_TIME_ZONE || '',
  };
  #isOutdated = false;

  constructor() {
    super();
    this.own(() => this.#channel.close());
    this.#channel.onmessage = ({ data }: MessageEvent<ZoneNotice>) => this.#follow(data);
    if (!windowMode.isInWindow) this.#channel.postMessage(this.#own);
  }

  #follow({ user, zone }: ZoneNotice): void {
    if (user !== this.#own.user) return;
    const wasOutdated = this.#isOutdated;
    this.#isOutdated = zone !== this.#own.zone;
    // a message window takes its settings from the window that has opened it
    settings.set('webmail.timeZone', zone);
    if (!wasOutdated) this.#reloadIfOutdated();
  }

  #reloadIfOutdated(): void {
    if (!this.#isOutdated) return;
    if (appUnloadHandler.mayReload()) locator.reloadPage();
    else this.after(RETRY_DELAY, () => this.#reloadIfOutdated());
  }
}
