/*
 * Turns a mail into the starting values of a composer for an answer, a forward or a draft, and
 * adjusts headers and recipients of a mail being written. Answers take their recipients from
 * getReplyAddress, and answers and forwards share applyPrefixToSubject and prepareBodyForReSend.
 * Where the received form of a mail is at hand, its text can be rendered anew through showBody,
 * and otherwise the stored body serves. The functions that build composer data only read the mail,
 * while setMimeHeader and ensureUniqueRecipients change the one they are given.
 */
import type * as api from '../../api/api.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { escapeText } from '../../common/html/escape.ts';
import { constants } from '../../frame/start/constants.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { t_htmlEncode, tr } from '../../locale/translate.ts';
import { MailFromStore } from './MailFromStore.ts';
import type { MailModel } from './MailModel.ts';
import type { Email, MailFields } from './mailFields.ts';
import { createEmailString, createEmailsString } from './mailTexts.ts';
import { type ShownBody, showBody } from './shownBody.ts';

/** What the composer starts with. */
export type ComposeData = Partial<MailFields>;

type Recipients = Record<'to' | 'cc' | 'bcc', Email[]>;

/** The recipients of the answer to a mail, and the address of the user from which it is sent. */
export function getReplyAddress(mail: MailModel, replyAll: boolean): Recipients & { from: Email } {
  const recipients: Recipients = { to: [], cc: [], bcc: [] };
  // Shared by the three lists, so an address goes into the first list that names it and is skipped
  // in later ones.
  const taken = new Set<string>();
  const add = (list: Email[], candidates: readonly Email[]) => {
    for (const candidate of candidates) {
      const [parsed] = MailAddressParser.parseAddresses(candidate.address ?? '');
      const address = `${parsed?.mailbox}@${parsed?.domain}`.toLowerCase();
      if (!parsed?.valid || taken.has(address)) continue;
      taken.add(address);
      list.push(candidate);
    }
  };
  const replyTo = mail.get('replyTo');
  // A Reply-To replaces the sender entirely, even if none of its addresses is valid; To is then
  // empty.
  add(recipients.to, replyTo.length > 0 ? replyTo : [mail.get('from')]);
  if (replyAll) {
    // This must come after the sender was added. Otherwise answering everybody on a mail of one's
    // own would drop the user, who is its sender.
    for (const own of [constants.loginName, ...constants.userEmails]) taken.add(own.toLowerCase());
    for (const name of ['to', 'cc', 'bcc'] as const) add(recipients[name], mail.get(name));
  }
  return { ...recipients, from: MailFromStore.getInstance().findMyAddress(mail.get('to')) };
}

export function getReplyData(mail: MailModel): ComposeData {
  const { from, to } = getReplyAddress(mail, false);
  return { from, to, subject: applyPrefixToSubject(mail.get('subject'), true), body: prepareBodyForReSend(mail) };
}

export function getReplyAllData(mail: MailModel): ComposeData {
  // answering the Bcc recipients would reveal them
  const { cc, from, to } = getReplyAddress(mail, true);
  return { from, to, cc, subject: applyPrefixToSubject(mail.get('subject'), true), body: prepareBodyForReSend(mail) };
}

/**
 * No recipients are set. The inline attachments go along because the quoted body may still show
 * them.
 */
export function getForwardData(mail: MailModel): ComposeData {
  return {
    isForwarded: true,
    subject: applyPrefixToSubject(mail.get('subject'), false),
    attachments: mail.get('attachments'),
    inlineAttachments: mail.get('inlineAttachments'),
    body: prepareBodyForReSend(mail),
  };
}

const DRAFT_FIELDS = [
  ...['from', 'to', 'cc', 'bcc', 'subject', 'attachments', 'body', 'priority', 'notificationTo', 'requestDSN'],
] as const;

export function getDraftData(mail: MailModel): ComposeData {
  // The body read here is only provisional, as the return below puts its own body over it and adds
  // the css.
  const fields = Object.fromEntries(DRAFT_FIELDS.map((name) => [name, mail.value(name)]));
  const written = bodyAsWritten(mail, { isDraft: true });
  return { ...fields, body: written?.html.html ?? mail.get('body'), css: written?.css ?? mail.get('css') };
}

/** The string sanitizer turns addresses into links for the reader; what is written on stays as its author left it. */
function bodyToEdit(mail: MailModel): string {
  // An empty rendering also falls back to the stored body, because of the ||. The ?? in
  // getDraftData falls back only if there is no rendering, so a draft may come out empty.
  return (!constants.nativeHtmlSupport && bodyAsWritten(mail)?.html.html) || mail.get('body');
}

function bodyAsWritten(mail: MailModel, more?: { isDraft: boolean }): ShownBody | undefined {
  // Without a received form there is nothing to render, and the callers get undefined and use the
  // stored body.
  const received = mail.get('received');
  const marks = { showExternal: mail.get('showExternal'), isJunk: mail.get('isJunk'), textLinksStaysUntouched: true };
  return received && showBody(received, { ...marks, ...more });
}

/** A subject has one prefix, however often it goes back and forth. */
export function applyPrefixToSubject(subject: string, isReply: boolean): string {
  // " RE:  Plan" is trimmed, loses "RE:  " and becomes "Re: Plan". Only one prefix is taken off,
  // in any case of letters: re, fw or fwd.
  return (isReply ? 'Re: ' : 'Fwd: ') + subject.trim().replace(/^(?:re|fwd?):\s*/i, '');
}

/** The mail as a quotation below the user's own text. */
export function prepareBodyForReSend(mail: MailModel): string {
  const body = bodyToEdit(mail);
  // An encrypted mail may have no readable body, yet its header lines are still worth quoting.
  if (!body && !mail.isEncrypted()) return '';
  const cc = mail.get('cc');
  // Names and subjects are plain text, so the value is escaped last, after shownText: a name like
  // <b>Bob</b> appears as written and not in bold.
  const line = (label: string, value: string) =>
    `<strong>${t_htmlEncode(label)}</strong> ${escapeText(shownText(value, Number.POSITIVE_INFINITY))}<br />`;
  const header = [
    line(tr('From:', 'mail'), createEmailString(mail.get('from'))),
    line(tr('To:', 'mail'), createEmailsString(mail.get('to'))),
    ...(cc.length > 0 ? [line(tr('Cc:', 'mail'), createEmailsString(cc))] : []),
    line(tr('Sent:', 'mail'), formatDate(mail.get('sendDate'), 'dateAndTime')),
    line(tr('Subject:', 'mail'), mail.get('subject')),
  ].join('\n');
  const cls = mail.get('css') ? 'mcnt mori' : 'mori';
  const quote = `<blockquote class="${cls}" style="${QUOTE_STYLE}">${body}</blockquote>`;
  return `<br/><br/><br/><div>${header}<br/>${quote}</div>`;
}

/**
 * It may stand below the function that uses it, since that runs only after the module has loaded.
 */
const QUOTE_STYLE = 'margin:0 0 0 .8ex;border-left:1px solid #CCC;padding-left:1ex;';

export function setMimeHeader(mail: MailModel, type: NonNullable<api.MimeHeader['type']>, value?: string): void {
  // Dropping the old header of this type first is what keeps it single. An empty or missing value
  // then leaves it removed.
  const others = mail.get('headers').filter((header) => header.type !== type);
  mail.set('headers', value ? [...others, { type, value }] : others);
}

/** Keeps each recipient only where they are named first. */
export function ensureUniqueRecipients(mail: MailModel): void {
  const taken = new Set<string | undefined>();
  for (const name of ['to', 'cc', 'bcc'] as const) {
    // add returns the set itself, which is truthy, so the filter notes an address and keeps it in
    // one go. Addresses are compared exactly, unlike in getReplyAddress, and of several recipients
    // without one only the first stays.
    const unique = mail.get(name).filter(({ address }) => !taken.has(address) && taken.add(address));
    mail.set(name, unique);
  }
}
