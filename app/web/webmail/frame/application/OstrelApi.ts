import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { Server } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import { constants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';

interface OstrelServices {
  server: Pick<typeof Server, 'getOstrelSettings' | 'getOstrelUserEnabled'>;
  settings: Pick<typeof settings, 'get'>;
}

export interface OstrelApiEvents extends SourceEvents {
  /** A switch or the provisioning may have changed, also by a logout. */
  change: [];
  /** The user has tried to save their own switch. */
  switchsave: [];
}

/**
 * Knows whether the assistant is there for this user: the administrator, the account and the user each have a say. Its
 * token and its calls are in `common/assistant/`, which loads only for those who have it.
 */
export class OstrelApi extends Source {
  declare readonly events: OstrelApiEvents;

  #spaceId: string | null = null;
  #campaignId: string | null = null;
  #webOrigin: string | undefined;
  #isUserKnown = false;
  #isEnabled = false;
  #isSettingsLoaded = false;
  #isUserEnabled = false;
  #loadingSettings: Promise<boolean> | undefined;
  #loadingUser: Promise<boolean> | undefined;
  readonly #services: OstrelServices;

  constructor(services: OstrelServices) {
    super();
    this.#services = services;
  }

  /** Where the service's own pages and files are; the administrator's settings may name a region. */
  get origin(): string {
    return this.#webOrigin ?? constants.OSTREL_DEFAULT_ORIGIN;
  }

  get API_BASE_URL(): string {
    return `${this.origin}/api/v1`;
  }

  getSpaceId(): string | null {
    return this.#spaceId;
  }

  getCampaignId(): string | null {
    return this.#campaignId;
  }

  isOstrelSettingsLoaded(): boolean {
    return this.#isSettingsLoaded;
  }

  /** The administrator offers it, and the user hasn't switched it off. */
  isOstrelEnabled(): boolean {
    const own = this.#services.settings.get('webmail.ostrelEnabled');
    return this.#isEnabled && own !== false && own !== 0;
  }

  isOstrelProvisionedForUser(): boolean {
    return this.#isUserEnabled;
  }

  isOstrelActiveForUser(): boolean {
    return this.isOstrelEnabled() && this.isOstrelProvisionedForUser();
  }

  /** The administrator offers it, but hasn't enabled this user. */
  mayRequestAccess(): boolean {
    return this.#isEnabled && this.#isUserKnown && !this.#isUserEnabled;
  }

  /** Loads everything that the server knows about the assistant. */
  async load(): Promise<void> {
    if (await this.loadOstrelSettings()) await this.loadUserEnabled();
  }

  /**
   * The administrator's switch; false when it isn't known. Concurrent callers share a request; a failed one is
   * repeated.
   */
  loadOstrelSettings(): Promise<boolean> {
    this.#loadingSettings ??= attempt(this.#services.server.getOstrelSettings({ quiet: true })).then(
      ({ ok, result }) => {
        const setting = ok ? (result.setting ?? result) : {};
        this.#isEnabled = setting.ostrelEnabled === true;
        this.#spaceId = setting.spaceId || null;
        this.#campaignId = setting.campaignId || null;
        if (isServiceOrigin(setting.webOrigin)) this.#webOrigin = setting.webOrigin;
        if (ok) this.#isSettingsLoaded = true;
        else this.#loadingSettings = undefined;
        return this.#isEnabled;
      },
    );
    return this.#loadingSettings;
  }

  /** Whether the account has it. While the server doesn't know the user yet, each call asks again. */
  loadUserEnabled(): Promise<boolean> {
    if (this.#loadingUser) return this.#loadingUser;
    const call = this.#services.server.getOstrelUserEnabled({ quiet: true });
    const loading: Promise<boolean> = attempt(call).then(({ ok, result }) => {
      if (this.#loadingUser !== loading) return false; // the user has logged out meanwhile
      this.#isUserKnown = ok && result.known === true;
      this.#isUserEnabled = this.#isUserKnown && result?.enabled === true;
      if (!this.#isUserKnown) this.#loadingUser = undefined;
      this.fire('change');
      return this.#isUserEnabled;
    });
    this.#loadingUser = loading;
    return loading;
  }

  announceSwitchSave(): void {
    this.fire('change');
    this.fire('switchsave');
  }

  /** Forgets the account's data. Listeners of `change` drop the token and sign the embedded application out. */
  clearAuthOnLogout(): void {
    this.#isUserEnabled = false;
    this.#isUserKnown = false;
    this.#loadingUser = undefined;
    this.fire('change');
  }
}

/** Only the main window of the newer look loads it; everywhere else the assistant stays inactive. */
export const ostrelApi = new OstrelApi({ server: Server, settings });

/** The token is posted to this origin, so it must be a host of the service and nothing else. */
function isServiceOrigin(origin: unknown): origin is string {
  const domain = constants.OSTREL_DOMAIN;
  if (typeof origin !== 'string' || !origin.endsWith(domain)) return false;
  return /^https:\/\/(?:[a-z0-9-]+\.)+$/.test(origin.slice(0, -domain.length));
}

/** Earlier clients kept the assistant's tokens in the session's storage, where every script of the page could read them. */
export function removeOldAssistantKeys(): void {
  try {
    for (const key of Object.keys(sessionStorage)) if (key.startsWith('OSTREL_')) sessionStorage.removeItem(key);
  } catch {
    // a blocked storage holds none
  }
}
