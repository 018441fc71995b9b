import type * as api from '../../api/api.ts';
import { attempt, Mails } from '../../api/api.ts';
import { CallFailure } from '../../api/calls/CallFailure.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import type { CallError } from '../../api/calls/types.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { withoutName } from '../../common/addresses/typedAddresses.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { ensureUniqueRecipients, setMimeHeader } from '../data/composeData.ts';
import { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { outgoingMail } from '../data/outgoing.ts';
import type { MailValues } from './MailValues.ts';
import { withDefaultFont } from './withDefaultFont.ts';

/** What a written mail holds beside the values of the form. */
export interface MailContext {
  isSend: boolean;
  pictures: readonly MailAttachment[];
  /** Of a new draft, and of a mail that is sent; a draft keeps its own. */
  messageId: string | undefined;
  /** The message id of the mail that it answers. */
  inReplyTo: string | undefined;
  /** The draft of a reply is marked as answered. */
  isReply: boolean;
}

export interface WriteAnswer {
  /** The server has stored or sent the mail. */
  isDone: boolean;
  /** Of the stored mail; the server may leave it out. */
  id?: string;
  /** The server's stamp of this write. */
  watermark?: number;
  errors: readonly CallError[];
  /** The server may have carried the write out all the same. */
  uncertain: boolean;
  aborted: boolean;
  response?: CallResponse;
  /** What the server was given, with the sizes of the files. */
  content: api.Mail;
}

/** Marks that the user may have set on the draft in the list: a save leaves them alone. */
const MARKS = new Set('isFlagged flagColor exclamationColor isJunk isForwarded isMDNSent showExternal'.split(' '));

/** The record of a snapshot, without the files that are lost. */
export function mailOf({ typedText, wantedFrom: _wanted, ...values }: MailValues, context: MailContext) {
  const { inReplyTo, isReply, isSend, messageId, pictures } = context;
  const isThere = ({ isLost }: MailAttachment) => !isLost;
  const mail = new MailModel({
    ...values,
    to: [...values.to, ...typedRecipients(typedText.to)],
    cc: [...values.cc, ...typedRecipients(typedText.cc)],
    bcc: [...values.bcc, ...typedRecipients(typedText.bcc)],
    body: isSend ? withDefaultFont(values.body) : values.body,
    attachments: values.attachments.filter(isThere),
    inlineAttachments: pictures.filter(isThere),
    send: isSend,
    isSeen: isSend,
    isAnswered: isReply && !isSend,
    replyTo: isSend ? replyToOf(values) : [],
  });
  setMimeHeader(mail, 'mhMessageID', messageId);
  setMimeHeader(mail, 'mhInReplayTo', inReplyTo);
  if (isSend) ensureUniqueRecipients(mail);
  return mail;
}

/** Writes the whole mail, over the draft if there is one. Errors are the caller's to show. */
export async function writeMail(mail: MailModel, draftId: string | undefined): Promise<WriteAnswer> {
  const isKept = ([name, value]: [string, unknown]) => (name === 'isAnswered' ? value === true : !MARKS.has(name));
  const fields = outgoingMail(mail);
  const wire = draftId ? { ...Object.fromEntries(Object.entries(fields).filter(isKept)), id: draftId } : fields;
  const params = { mails: [wire] };
  const settings = { quiet: true, keepalive: true }; // phones end a page without asking
  const call: Promise<{ result: { result: { id?: string; watermark?: number }[] } }> = draftId
    ? Mails.set(params, settings)
    : Mails.create(params, settings);
  const { aborted, errors, ok, result, uncertain } = await attempt(call);
  const sizes = new Map(mail.get('attachments').map(({ id, size }) => [id, size]));
  const content = { ...wire, attachments: wire.attachments?.map((file) => ({ ...file, size: sizes.get(file.id) })) };
  if (ok) {
    const { id, watermark } = result.result?.[0] ?? {};
    return { isDone: true, id: id || draftId, watermark, errors, uncertain, aborted, content };
  }
  const response = await call.then(
    () => undefined,
    (failure) => (failure instanceof CallFailure ? failure.response : undefined),
  );
  return { isDone: false, errors, uncertain, aborted, content, response };
}

/** Also what is no address: whoever goes on with the draft sees it marked as wrong. */
function typedRecipients(text: string): Email[] {
  return MailAddressParser.parseAddresses(text).map(({ source }) => withoutName({ address: source }));
}

/** Answers to a mail that is sent on behalf of another user go to that user's mailbox. */
function replyToOf({ from, sender }: Pick<MailValues, 'from' | 'sender'>): Email[] {
  if (sender.address && sender.address !== from.address) return [from];
  const address = settings.get('userDetails.replyToAddress');
  return address ? [{ address, name: constants.fullName }] : [];
}
