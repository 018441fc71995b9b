import { Controller } from '../../../ui/Controller.ts';
import type { LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { isUsedHttps } from '../../frame/application/secureConnection.ts';
import { IDENTITY_DELAY, identityMessage, loginFollowers } from '../../frame/notices/relogin/loginFollowers.ts';
import { certStoreStatus } from './CertStoreStatus.ts';

/** Asks for the former login password, at the start and after a new login, when only that opens the certificate store. */
export class IdentityCheck extends Controller implements LaunchedController {
  onLaunch(): void {
    loginFollowers.endCertificateEditing = () => {
      certStoreStatus.isOpenedForEdit = false;
    };
    loginFollowers.certStoreStatus = () => certStoreStatus.getStatus();
    loginFollowers.verifyIdentity = (message) => void verifyIdentity(message);
    if (certStoreStatus.isFailedToOpen()) this.after(IDENTITY_DELAY, () => void verifyIdentity(identityMessage()));
  }
}

async function verifyIdentity(msg: string): Promise<void> {
  if (!isUsedHttps()) return;
  const { unlockStore } = await import('./OpenCertStoreDialog.ts');
  // another window may have been quicker
  if (certStoreStatus.isFailedToOpen()) await unlockStore({ msg });
}
