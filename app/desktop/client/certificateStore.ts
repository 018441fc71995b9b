import { attempt, Certificates } from '../../web/webmail/api/api.ts';
import { ErrorCodeOperationFailed } from '../../web/webmail/api/catalogue/consts.ts';
import type { AppInterface } from '../../web/webmail/frame/start/AppInterface.ts';
import { shell } from '../shell.ts';
import { runDefault } from './runDefault.ts';

/** Stores the password of the certificate store, and tries it before the dialog asks for it. */
export const certificateStoreHooks = {
  saveCertStorePassword: (password) => void shell.passwordStore.set('certificateStore', password),

  async checkSavedCertStorePassword(action) {
    const password = await shell.passwordStore.get('certificateStore');
    // a stored password that is no longer valid is dropped without a message
    const answer = password
      ? await attempt(Certificates.open({ password }, { quiet: [ErrorCodeOperationFailed] }))
      : undefined;
    const [success] = action.args ?? [];
    if (answer?.ok && typeof success === 'function') return success.call(action.scope);
    if (answer?.errors[0]?.code === ErrorCodeOperationFailed) await shell.passwordStore.delete('certificateStore');
    runDefault(action);
  },
} satisfies Partial<AppInterface>;
