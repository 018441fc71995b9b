import { onTestFinished } from 'vitest';
import { hooks } from '../../api/api.ts';
import type * as api from '../../api/catalogue/types.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { certStoreHooks, certStoreStatus } from './CertStoreStatus.ts';

/** For one test: a window with this status of the certificate store, by default over a secure connection. */
export function useCertStore(status: api.CertStoreStatus, isSecure = true): void {
  const { getServerWithProtocol } = appInterface;
  onTestFinished(() => void Object.assign(appInterface, { getServerWithProtocol }));
  appInterface.getServerWithProtocol = () => (isSecure ? 'https://x.org' : 'http://x.org');
  Object.assign(hooks, certStoreHooks);
  certStoreStatus.takeStatus('Closed'); // ends the editing of an earlier test
  certStoreStatus.setStatus(status);
}

export const certificateFor = (address: string, validTo = '29990101T000000+0000'): api.Certificate => ({
  id: address,
  subject: { emailAddresses: [address] },
  validFrom: '20000101T000000+0000',
  validTo,
  validity: { isValid: true },
});
