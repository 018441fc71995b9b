import { layer } from '../../../../ui/floating/layer.ts';
import { ajax, Certificates, changeDistributor, Version } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import type { ProductVersion } from '../../../api/catalogue/types.ts';
import { isUsedHttps } from '../../application/secureConnection.ts';
import { locator } from '../../navigation/navigation.ts';
import { constants } from '../../start/constants.ts';
import { settings } from '../../start/SettingsManager.ts';
import { windowMode } from '../../start/windowMode.ts';
import { IDENTITY_DELAY, identityMessage, loginFollowers } from './loginFollowers.ts';

const VERSION_CHECK_DELAY = 300;
/** How often a window that has to reload looks whether the user has closed the dialog in which he writes. */
const PATIENCE = 1000;

/** Sends everything that has waited for the new session. */
export function resumeWork(): void {
  if (!windowMode.isInWindow) changeDistributor.resume();
  const answered = ajax.resendKeptRequests();
  setTimeout(() => void reloadAfterUpgrade(answered), VERSION_CHECK_DELAY);
  loginFollowers.refreshMyStatus?.();
  void reconcileCertificateStore();
}

/** A server of another version needs another client. */
async function reloadAfterUpgrade(answered: Promise<void>): Promise<void> {
  const version = await attempt(Version.getProductVersion({ quiet: true }));
  if (!version.ok || isSameVersion(version.result.productVersion, constants.productVersion)) return;
  await answered;
  while (layer.front) await new Promise((resolve) => setTimeout(resolve, PATIENCE));
  locator.reloadPage();
}

function isSameVersion(server: ProductVersion | undefined, own: Partial<ProductVersion> = {}): boolean {
  return (['major', 'minor', 'revision', 'build'] as const).every((part) => server?.[part] === own[part]);
}

/** The login may have opened or closed the certificate store, so its status is read again. */
async function reconcileCertificateStore(): Promise<void> {
  loginFollowers.endCertificateEditing?.();
  const known = loginFollowers.certStoreStatus?.() ?? constants.certStoreStatus ?? 'Uninitialized';
  if (known === 'Uninitialized') return;
  const answer = await attempt(Certificates.getStatus());
  if (!answer.ok) return;
  const { status } = answer.result;
  // the login itself has opened a store that goes by the login password
  const isOpenedByLogin = status === 'Opened' && settings.get('webmail.smime.usedLoginPassword') === true;
  const isKept = isOpenedByLogin || status === 'FailedToOpen' || status === 'Uninitialized';
  if (isKept) changeDistributor.fireChangeCertStoreStatusChanged(status);
  else if ((await attempt(Certificates.close())).ok) changeDistributor.fireChangeCertStoreStatusChanged('Closed');
  if (status !== 'FailedToOpen' || !isUsedHttps()) return;
  setTimeout(() => loginFollowers.verifyIdentity?.(identityMessage()), IDENTITY_DELAY);
}
