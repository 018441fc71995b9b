// Signed and encrypted mail. The server does all cryptography, with a certificate store that each session unlocks for
// itself. Of all this, only this file loads at the start. Each announcement of a status reaches every window, which
// drops its list of certificates and reads its encrypted mail anew; an unchanged status is announced too, after the
// certificates were edited. Decrypted text shows only where `canDecrypt()` holds (`mail/secure/`), and
// `mail/composer/ComposerSecurity.ts` prevents every write without the chosen protection. Settings pages with secrets
// have no `form`, because the host gets a form's values.

import type { Off } from '../../../ui/Source.ts';
import { attempt, Certificates, changeDistributor } from '../../api/api.ts';
import type * as api from '../../api/catalogue/types.ts';
import { constants } from '../../frame/start/constants.ts';

let listeners = 0;

/**
 * Whether the user's certificate store is open in this session. The status travels to the client's other windows; "open
 * for editing" stays in the window that asked for it.
 */
export class CertStoreStatus {
  /** Ends with the session, too. */
  isOpenedForEdit = false;
  #status: api.CertStoreStatus | undefined;
  #announcements = 0;

  getStatus(): string | undefined {
    return this.#status ?? constants.certStoreStatus;
  }

  /** Changes with every announcement, also of an unchanged status: the certificates may be others now. */
  get revision(): number {
    return this.#announcements;
  }

  /** Announces the status to all windows; each of them stores it through `takeStatus`. */
  setStatus(status: api.CertStoreStatus): void {
    changeDistributor.fireChangeCertStoreStatusChanged(status);
  }

  takeStatus(status: api.CertStoreStatus): void {
    this.#status = status;
    this.#announcements++;
    if (status !== 'Opened') this.isOpenedForEdit = false;
  }

  /** Runs at every announcement, also from other windows. */
  onChange(onChange: () => void): Off {
    const id = `certStoreStatus${++listeners}`;
    return changeDistributor.setStateListener({ id, changeTypes: ['certStoreStatusChanged'], onChange });
  }

  isInitialized(): boolean {
    return this.getStatus() !== 'Uninitialized';
  }

  isOpened(): boolean {
    return this.getStatus() === 'Opened';
  }

  isFailedToOpen(): boolean {
    return this.getStatus() === 'FailedToOpen';
  }

  /** Asks the server, as after a new login, when this window's status may be outdated. */
  async refresh(): Promise<void> {
    const { ok, result } = await attempt(Certificates.getStatus());
    if (ok && result.status !== this.getStatus()) this.setStatus(result.status);
  }
}

export const certStoreStatus = new CertStoreStatus();

export const certStoreHooks = {
  setCertStoreStatus: (status: api.CertStoreStatus) => certStoreStatus.takeStatus(status),
};
