import { Session } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import type { MailboxStats } from '../list/MailboxStats.ts';

const HOUR = 3_600_000;

/** Fills the box that tells how full the mailbox is. When the server doesn't say it, it is asked again in an hour. */
export function showQuota(box: MailboxStats): void {
  const ask = async () => {
    const { ok, result } = await attempt(Session.getQuotaInformation());
    if (ok) box.setData(result.quotaInfo);
    else box.after(HOUR, () => void ask());
  };
  void ask();
}
