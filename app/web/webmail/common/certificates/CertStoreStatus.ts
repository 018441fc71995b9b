// Signed and encrypted mail. The server does all cryptography, with a certificate store that each session unlocks for
// itself. Of all this, only this file loads at the start. Each announcement of a status reaches every window, which
// drops its list of certificates and reads its encrypted mail anew; an unchanged status is announced too, after the
// certificates were edited. Decrypted text shows only where `canDecrypt()` holds (`mail/secure/`), and
// `mail/composer/ComposerSecurity.ts` prevents every write without the chosen protection. Settings pages with secrets
// have no `form`, because the host gets a form's values.

import type { Off } from '../../../ui/Source.ts';
import { attempt, Certificates, changeDistributor } from '../../api/api.ts';
import type { Attempt } from '../../api/calls/attempt.ts';
import { ErrorCodeOperationFailed } from '../../api/catalogue/consts.ts';
import type * as api from '../../api/catalogue/types.ts';
import { constants } from '../../frame/start/constants.ts';

/** The settings of a call that carries a password: its caller shows a wrong one at the field. */
export const PASSWORD_CALL = { quiet: [ErrorCodeOperationFailed] };

export const isWrongPassword = ({ errors }: Attempt<unknown>): boolean =>
  errors.some(({ code }) => code === ErrorCodeOperationFailed);

let listeners = 0;

/**
 * Whether the user's certificate store is open in this session, and the calls that change that. The status travels to
 * the client's other windows; "open for editing" stays in the window that asked for it.
 */
export class CertStoreStatus {
  #status: api.CertStoreStatus | undefined;
  #isOpenedForEdit = false;
  #closingEdit: Promise<void> | undefined;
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
    if (status !== 'Opened') this.#isOpenedForEdit = false;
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

  isOpenedForEdit(): boolean {
    return this.#isOpenedForEdit;
  }

  /** Asks the server, as after a new login, when this window's status may be outdated. */
  async refresh(): Promise<void> {
    const { ok, result } = await attempt(Certificates.getStatus());
    if (ok && result.status !== this.getStatus()) this.setStatus(result.status);
  }

  init(password: string, isLoginPassword: boolean): Promise<Attempt<unknown>> {
    return this.#open(Certificates.init({ password, isLoginPassword }, PASSWORD_CALL), true);
  }

  open(password: string): Promise<Attempt<unknown>> {
    return this.#open(Certificates.open({ password }, PASSWORD_CALL));
  }

  openOldPwd(oldPassword: string): Promise<Attempt<unknown>> {
    return this.#open(Certificates.openWithOldLoginPassword({ oldPassword }, PASSWORD_CALL));
  }

  /** The server checks the password every time: an editing that is still open is ended first. */
  async openEdit(password: string): Promise<Attempt<unknown>> {
    await this.closeEdit();
    return this.#open(Certificates.openEdit({ password }, PASSWORD_CALL), true);
  }

  async openEditWithOldPwd(oldPassword: string): Promise<Attempt<unknown>> {
    await this.closeEdit();
    return this.#open(Certificates.openEditWithOldLoginPassword({ oldPassword }, PASSWORD_CALL), true);
  }

  async closeEdit(): Promise<void> {
    if (!this.#isOpenedForEdit) return;
    this.#closingEdit ??= attempt(Certificates.closeEdit()).then(({ ok }) => {
      this.#closingEdit = undefined;
      if (ok) this.#isOpenedForEdit = false;
    });
    await this.#closingEdit;
  }

  /** For an editing that has ended with its session. */
  forgetEditing(): void {
    this.#isOpenedForEdit = false;
  }

  async #open(call: Promise<{ result: unknown }>, forEditing = false): Promise<Attempt<unknown>> {
    const outcome = await attempt(call);
    if (!outcome.ok) return outcome;
    this.#isOpenedForEdit ||= forEditing;
    this.setStatus('Opened');
    return outcome;
  }
}

export const certStoreStatus = new CertStoreStatus();

export const certStoreHooks = {
  setCertStoreStatus: (status: api.CertStoreStatus) => certStoreStatus.takeStatus(status),
};
