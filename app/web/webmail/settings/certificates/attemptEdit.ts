import { type Attempt, attempt } from '../../api/calls/attempt.ts';
import { ErrorCodeNotPermitted } from '../../api/catalogue/consts.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';

/**
 * Awaits a call that needs the store open for editing. Another tab of the same session may have ended that; the page
 * then locks, and offers to unlock it again.
 */
export async function attemptEdit<T>(call: Promise<{ result: T }>): Promise<Attempt<T>> {
  const outcome = await attempt(call);
  if (outcome.errors.some(({ code }) => code === ErrorCodeNotPermitted)) {
    certStoreStatus.isOpenedForEdit = false;
    certStoreStatus.setStatus('Opened');
  }
  return outcome;
}
