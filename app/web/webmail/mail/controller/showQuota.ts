import { Session } from '../../api/api.ts';
import { CallFailure } from '../../api/calls/CallFailure.ts';
import type { MailboxStats } from '../list/MailboxStats.ts';

const HOUR = 3_600_000;

/** Fills the box that tells how full the mailbox is. When the server doesn't say it, it is asked again in an hour. */
export function showQuota(box: MailboxStats): void {
  const ask = async () => {
    try {
      const { result } = await Session.getQuotaInformation({
        failure: (_, { response }) => response.stopErrorProcessing(),
      });
      box.setData(result.quotaInfo);
    } catch (failure) {
      if (!(failure instanceof CallFailure)) throw failure;
      box.after(HOUR, () => void ask());
    }
  };
  void ask();
}
