import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import { type CertificateStore, seedStore } from '../data/certificates.ts';
import { perAccount } from '../world/account.ts';
import type { Session } from '../world/session.ts';

export type StoreStatus = ApiEnum<'certificates.CertStoreStatus'>;

/** What one session may do with its user's store. */
export interface StoreAccess {
  readonly store: CertificateStore;
  status: Exclude<StoreStatus, 'Uninitialized'>;
  isEditing: boolean;
}

/** `store` is missing until the user has initialised one. */
export const certificatesOf = perAccount((account): { store?: CertificateStore } => ({ store: seedStore(account) }));

const accesses = new WeakMap<Session, StoreAccess>();

/** Missing while the user has no store. */
export function accessOf(session: Session): StoreAccess | undefined {
  const { store } = certificatesOf(session.account);
  if (!store) return undefined;
  const known = accesses.get(session);
  if (known?.store === store) return known;
  // a store that has replaced the one which the session knew wasn't opened by its sign-in
  const access: StoreAccess = { store, status: known ? 'Closed' : statusAtSignIn(session, store), isEditing: false };
  accesses.set(session, access);
  return access;
}

export const storeStatusOf = (session: Session): StoreStatus => accessOf(session)?.status ?? 'Uninitialized';

function statusAtSignIn({ loginPassword }: Session, store: CertificateStore): StoreAccess['status'] {
  if (!store.isLoginPassword) return 'Closed';
  return store.password === loginPassword ? 'Opened' : 'FailedToOpen';
}
