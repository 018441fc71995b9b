import { isRecord } from '../../api/calls/CallResponse.ts';
import type { ApiHooks } from '../../api/calls/hooks.ts';
import { MailModel } from './MailModel.ts';
import { rawMail, readMail } from './otherWindows.ts';

/** How the relay between windows packs and unpacks mails. */
export const mailHooks: Partial<ApiHooks> = {
  rawMail: (mail) => (mail instanceof MailModel ? rawMail(mail) : mail),
  readMail: (raw) => (isRecord(raw) ? readMail(raw) : raw),
};
