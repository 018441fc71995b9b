import { passwordField } from '../../../ui/fields/passwordField.ts';
import type { WindowEvents } from '../../../ui/floating/Window.ts';
import type { Attempt } from '../../api/calls/attempt.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { ErrorCodeOperationFailed } from '../../api/catalogue/consts.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { tr } from '../../locale/translate.ts';
import { certStoreStatus } from './CertStoreStatus.ts';
import { ErrorLine, IN_ERROR_LINE, SecurityDialog } from './SecurityDialog.ts';
import { isWrongPassword, storePassword } from './storePassword.ts';

export interface OpenCertStoreDialogEvents extends WindowEvents {
  /** Raised by every way of closing, also when a password of the host has opened the store unseen. */
  certstorestatechanged: [status: string | undefined];
}

export interface CertStoreDialogConfig {
  msg: string;
  actionButtonText?: string;
}

/** Unlocks the certificate store with its password. */
export class OpenCertStoreDialog extends SecurityDialog {
  static override readonly alias: string = 'opencertstoredialog';
  declare readonly events: OpenCertStoreDialogEvents;

  readonly #password = this.add(passwordField('certStorePassword', tr('Password:', 'common'), IN_ERROR_LINE));
  readonly #error = this.add(new ErrorLine());

  constructor({ actionButtonText = tr('Unlock', 'common'), msg }: CertStoreDialogConfig) {
    const title = tr('Certificate store is locked', 'mail');
    super({ cls: 'openCertStoreDialog', title, msg, action: { text: actionButtonText } });
    this.on('close', () => this.fire('certstorestatechanged', certStoreStatus.getStatus()));
    // the store has opened, here or in another window, or it needs another password by now
    const status = certStoreStatus.getStatus();
    this.own(certStoreStatus.onChange(() => certStoreStatus.getStatus() !== status && this.close()));
  }

  /** A host that keeps the password gets its chance first. */
  override show(): void {
    const show = () => super.show();
    const opened = () => certStoreStatus.setStatus('Opened');
    const refused = (_errors: unknown, { response }: { response?: CallResponse } = {}) => {
      if (response?.hasErrors(ErrorCodeOperationFailed)) response.stopErrorProcessing(); // the saved one is stale
      show();
    };
    appInterface.checkSavedCertStorePassword<unknown[]>({ defaultFn: show, scope: this, args: [opened, refused, []] });
  }

  protected async act(): Promise<void> {
    this.#error.clear();
    const outcome = await this.during(tr('Opening store…', 'secureMessages'), this.unlock(this.#password.getValue()));
    if (outcome.ok) this.close();
    if (this.destroyed) return;
    this.#password.reset();
    if (isWrongPassword(outcome)) this.#error.showError(tr('Incorrect password', 'common'), this.#password);
  }

  protected async unlock(password: string): Promise<Attempt<unknown>> {
    const outcome = await storePassword.open(password);
    if (outcome.ok) appInterface.saveCertStorePassword(password);
    return outcome;
  }
}

/** Opens a store that the login password protects, after that password has changed. */
export class UpdateCertStorePwdDialog extends OpenCertStoreDialog {
  constructor({ actionButtonText = tr('Verify', 'common'), msg }: CertStoreDialogConfig) {
    super({ actionButtonText, msg });
    this.setTitle(tr('Verify your identity', 'mail'));
  }

  /** The host isn't told this password, because it no longer opens anything. */
  protected override unlock(password: string): Promise<Attempt<unknown>> {
    return storePassword.openOldPwd(password);
  }
}

let asking: Promise<boolean> | undefined;

/** Asks for the password that the store needs now; true when it is open. Concurrent callers share the one dialog. */
export function unlockStore(config: CertStoreDialogConfig): Promise<boolean> {
  if (certStoreStatus.isOpened()) return Promise.resolve(true);
  if (asking) return asking;
  const dialog = new (certStoreStatus.isFailedToOpen() ? UpdateCertStorePwdDialog : OpenCertStoreDialog)(config);
  const answer = new Promise<boolean>((answered) =>
    dialog.on('certstorestatechanged', (status) => {
      asking = undefined;
      answered(status === 'Opened');
    }),
  );
  asking = answer;
  dialog.show();
  return answer;
}

declare global {
  interface ComponentAliases {
    opencertstoredialog: OpenCertStoreDialog;
  }
}
