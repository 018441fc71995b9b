/*
 * Turns the text that follows the compose location into the first values of a new mail. The prefix
 * before the colon selects how the rest is read: as a subject, addresses, a whole mailto link or a
 * body. Text for the body is encoded before any markup is added to it. An unknown prefix or an
 * empty rest gives an empty object, which leaves the mail blank.
 */
import { MailtoParser } from '../../common/addresses/MailtoParser.ts';
import { decodeComponent } from '../../frame/navigation/hashText.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { t_htmlEncode } from '../../locale/translate.ts';
import type { ComposeData } from '../data/composeData.ts';
import { parseEmailAddresses } from '../data/mailTexts.ts';

/** A field that a mail link may fill; a host can add its own. */
export interface MailtoField {
  name: string;
  isAddress?: boolean;
  isMultiLine?: boolean;
}

const MAILTO_FIELDS: readonly MailtoField[] = [
  { name: 'to', isAddress: true },
  { name: 'cc', isAddress: true },
  { name: 'bcc', isAddress: true },
  { name: 'subject' },
  { name: 'body', isMultiLine: true },
];

/** Between texts that were joined into one mail. */
export const DIVIDER = '\n<br/><br/><hr/><br/><br/>\n';

/**
 * The initial values of a new mail, from the part after "mail/compose". Any link can contain them, so none becomes
 * markup.
 */
export function composeTemplate(part = ''): ComposeData {
  const [, kind, rest] = /^(subject|compose|mailto|body):(.+)$/s.exec(part) ?? [];
  switch (kind) {
    case 'subject':
      return withSubject(rest);
    case 'compose':
      return { to: parseEmailAddresses(rest) };
    case 'mailto':
      // The parser gets the whole part, with its "mailto:" prefix.
      return fromMailto(part);
    case 'body':
      // The divider is markup, so it goes in after the text is encoded; earlier it would show up
      // as text.
      return { body: textToHtml(rest).replaceAll('%divider%', DIVIDER) };
    default:
      return {};
  }
}

export function textToHtml(text: string): string {
  // Encoding comes first, or the line breaks added here would be encoded as well.
  return t_htmlEncode(text).replace(/\r?\n/g, '<br/>');
}

function withSubject(text: string): ComposeData {
  const end = text.indexOf('?');
  // "Hi?compose:ann" gives the subject "Hi" and the recipient "ann". Without a question mark, or
  // with one at the very start, the whole text is the subject.
  if (end <= 0) return { subject: decodeComponent(text) };
  const [, to] = /^compose:(.*)$/s.exec(text.slice(end + 1)) ?? [];
  // Cut before decoding, so an encoded question mark doesn't end the subject.
  return { subject: decodeComponent(text.slice(0, end)), ...(to && { to: parseEmailAddresses(to) }) };
}

function fromMailto(address: string): ComposeData {
  const given = MailtoParser.parse(address);
  if (!given) return {};
  // The host gets a copy of the list, so adding to it leaves the constant as it is. Fields for
  // which the link has no value are dropped.
  const fields = appInterface.getMailtoTemplate([...MAILTO_FIELDS]).filter(({ name }) => given[name]);
  const convert = ({ isAddress, isMultiLine }: MailtoField, value: string) =>
    isAddress ? parseEmailAddresses(value) : isMultiLine ? textToHtml(value) : value;
  return Object.fromEntries(fields.map((field) => [field.name, convert(field, given[field.name])]));
}
