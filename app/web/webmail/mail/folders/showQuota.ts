import { Session } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import { clientEvents } from '../../frame/application/clientEvents.ts';
import type { MailboxStats } from './MailboxStats.ts';

/** Fills the box with the mailbox's quota, and keeps it up to date with the warning in the bar. */
export async function showQuota(box: MailboxStats): Promise<void> {
  box.listen(clientEvents, 'quota', (quota) => box.setData(quota));
  const { ok, result } = await attempt(Session.getQuotaInformation());
  if (ok) box.setData(result.quotaInfo);
}
