import { attempt, Certificates } from '../../api/api.ts';
import type { Attempt } from '../../api/calls/attempt.ts';
import { ErrorCodeOperationFailed } from '../../api/catalogue/consts.ts';
import { certStoreStatus } from './CertStoreStatus.ts';

/** Settings of a call that carries a password: its caller shows a wrong one at the field. */
export const PASSWORD_CALL = { quiet: [ErrorCodeOperationFailed] };

export const isWrongPassword = ({ errors }: Attempt<unknown>): boolean =>
  errors.some(({ code }) => code === ErrorCodeOperationFailed);

let closingEdit: Promise<void> | undefined;

/** The calls that open the user's certificate store for this session, or for editing in this window. */
export const storePassword = {
  init: (password: string, isLoginPassword: boolean) =>
    open(Certificates.init({ password, isLoginPassword }, PASSWORD_CALL), true),

  open: (password: string) => open(Certificates.open({ password }, PASSWORD_CALL)),

  openOldPwd: (oldPassword: string) => open(Certificates.openWithOldLoginPassword({ oldPassword }, PASSWORD_CALL)),

  /** The server checks the password every time: an editing that is still open is ended first. */
  async openEdit(password: string): Promise<Attempt<unknown>> {
    await this.closeEdit();
    return open(Certificates.openEdit({ password }, PASSWORD_CALL), true);
  },

  async openEditWithOldPwd(oldPassword: string): Promise<Attempt<unknown>> {
    await this.closeEdit();
    return open(Certificates.openEditWithOldLoginPassword({ oldPassword }, PASSWORD_CALL), true);
  },

  async closeEdit(): Promise<void> {
    if (!certStoreStatus.isOpenedForEdit) return;
    closingEdit ??= attempt(Certificates.closeEdit()).then(({ ok }) => {
      closingEdit = undefined;
      if (ok) certStoreStatus.isOpenedForEdit = false;
    });
    await closingEdit;
  },
};

async function open(call: Promise<{ result: unknown }>, forEditing = false): Promise<Attempt<unknown>> {
  const outcome = await attempt(call);
  if (!outcome.ok) return outcome;
  certStoreStatus.isOpenedForEdit ||= forEditing;
  certStoreStatus.setStatus('Opened');
  return outcome;
}
