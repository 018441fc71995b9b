import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { StateSetters } from '../side/command.ts';
import { perAccount } from '../world/account.ts';

interface CertificateStore {
  status: ApiEnum<'certificates.CertStoreStatus'>;
}

/** A user's personal certificate store. */
export const certificateStoreOf = perAccount((): CertificateStore => ({ status: 'Uninitialized' }));

export const certificateState: StateSetters = {
  certStoreStatus(status: CertificateStore['status'], { account }) {
    certificateStoreOf(account).status = status;
  },
};
