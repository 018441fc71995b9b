import type * as api from '../../api/api.ts';
import { attempt, Mails } from '../../api/api.ts';
import type { CallSettings } from '../../api/calls/types.ts';
import type { ServiceMail } from '../../common/assistant/OstrelClient.ts';
import { textOf } from '../../common/assistant/replies.ts';
import type { MailModel } from '../data/MailModel.ts';

/** The headers by which the assistant's service identifies a mail. The times are as the server wrote them. */
export interface MailHeaders {
  id: string;
  messageId?: string;
  inReplyTo?: string;
  modifiedDate?: string;
  /** When it was received, else sent. */
  timestamp?: string;
}

/** A list's records have no headers, and reading a whole mail for them is costly: it is done once. */
const known = new Map<string, MailHeaders>();

/** In the order of the ids, without the mails that couldn't be read. */
export async function readHeaders(
  ids: readonly string[],
  settings: Pick<CallSettings, 'quiet' | 'signal'> = { quiet: true },
): Promise<MailHeaders[]> {
  const missing = ids.filter((id) => !known.has(id));
  if (missing.length > 0) {
    const { result } = await attempt(Mails.getById({ ids: missing }, settings));
    for (const mail of result?.result ?? []) if (mail?.id) known.set(mail.id, headersOf(mail.id, mail));
  }
  return ids.flatMap((id) => known.get(id) ?? []);
}

/** A mail that has been shown has its headers, and needs no request. */
export async function headersOfMail(mail: MailModel): Promise<MailHeaders | undefined> {
  const received = mail.get('received');
  if (!received) return (await readHeaders([mail.id]))[0];
  return headersOf(mail.id, { headers: [...mail.get('headers')], receiveDate: textOf(received.timestamp) });
}

/** A reply has the labels of the mail that it answers. */
export function askedForLabels({
  id,
  inReplyTo,
  messageId,
  modifiedDate,
  timestamp,
}: MailHeaders): ServiceMail | undefined {
  const full_message_id = inReplyTo ?? messageId;
  return full_message_id ? { full_message_id, message_id: id, timestamp: modifiedDate ?? timestamp } : undefined;
}

/** Insights and feedback concern the mail itself. */
export async function askedAsItself(mail: MailModel): Promise<ServiceMail | undefined> {
  const { inReplyTo, messageId, timestamp } = (await headersOfMail(mail)) ?? {};
  const full_message_id = messageId ?? inReplyTo;
  return full_message_id ? { full_message_id, message_id: mail.id, timestamp } : undefined;
}

function headersOf(id: string, { headers, modifiedDate, receiveDate, sendDate }: api.Mail): MailHeaders {
  const header = (type: string) => headers?.find((one) => one?.type === type)?.value || undefined;
  return {
    id,
    messageId: header('mhMessageID'),
    inReplyTo: header('mhInReplayTo'),
    modifiedDate: modifiedDate || undefined,
    timestamp: receiveDate || sendDate || undefined,
  };
}
