import type * as api from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import type { settings } from '../start/SettingsManager.ts';

interface OstrelServices {
  server: Pick<typeof api.Server, 'getOstrelSettings' | 'getOstrelUserEnabled'>;
  settings: Pick<typeof settings, 'get'>;
}

/** Knows whether the assistant is there for this user: the administrator, the account and the user each have a say. */
export class OstrelApi {
  #isEnabled = false;
  #isSettingsLoaded = false;
  #isUserEnabled = false;
  #loadingSettings: Promise<boolean> | undefined;
  #loadingUser: Promise<boolean> | undefined;
  readonly #services: OstrelServices;

  constructor(services: OstrelServices) {
    this.#services = services;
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

  /** The administrator's switch; false when nobody knows. One request serves all who ask, a failed one is repeated. */
  loadOstrelSettings(): Promise<boolean> {
    this.#loadingSettings ??= attempt(this.#services.server.getOstrelSettings({ quiet: true })).then(
      ({ ok, result }) => {
        this.#isEnabled = ok && (result.setting ?? result).ostrelEnabled === true;
        if (ok) this.#isSettingsLoaded = true;
        else this.#loadingSettings = undefined;
        return this.#isEnabled;
      },
    );
    return this.#loadingSettings;
  }

  /** Whether the account has it. An answer that isn't final, because the server doesn't know the user, is asked again. */
  loadUserEnabled(): Promise<boolean> {
    if (this.#loadingUser) return this.#loadingUser;
    const call = this.#services.server.getOstrelUserEnabled({ quiet: true });
    const loading: Promise<boolean> = attempt(call).then(({ ok, result }) => {
      if (this.#loadingUser !== loading) return false; // the user has logged out meanwhile
      const isKnown = ok && result.known === true;
      this.#isUserEnabled = isKnown && result.enabled === true;
      if (!isKnown) this.#loadingUser = undefined;
      return this.#isUserEnabled;
    });
    this.#loadingUser = loading;
    return loading;
  }

  /** Forgets what belongs to the account. */
  clearAuthOnLogout(): void {
    this.#isUserEnabled = false;
    this.#loadingUser = undefined;
  }
}

/** Earlier clients kept the assistant's tokens in the session's storage, where every script of the page could read them. */
export function removeOldAssistantKeys(): void {
  try {
    for (const key of Object.keys(sessionStorage)) if (key.startsWith('OSTREL_')) sessionStorage.removeItem(key);
  } catch {
    // a blocked storage holds none
  }
}
