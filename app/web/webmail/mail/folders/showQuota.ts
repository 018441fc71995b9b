import { Session } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import type { MailboxStats } from './MailboxStats.ts';

const HOUR = 3_600_000;

/** Fills the box with the mailbox's quota. After a failure it asks again in an hour. */
export function showQuota(box: MailboxStats): void {
  const ask = async () => {
    const { ok, result } = await attempt(Session.getQuotaInformation());
    if (ok) box.setData(result.quotaInfo);
    else box.after(HOUR, () => void ask());
  };
  void ask();
}
