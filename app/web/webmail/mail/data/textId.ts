import { frozenTexts } from '../../common/html/frozenTexts.ts';
import type { MailModel } from './MailModel.ts';

/**
 * By what `frozenTexts` knows the text of a mail. The id of a mail changes when it is moved, as to the trash; its message
 * id stays. An answer quotes the mail before it, and so freezes the window like that one.
 */
export function textIdOf(mail: MailModel): string {
  const quoted = mail.getMimeHeader('mhInReplayTo');
  return quoted && frozenTexts.has(quoted) ? quoted : mail.getMimeHeader('mhMessageID') || mail.id;
}
