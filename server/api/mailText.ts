import { decodeHTML } from 'entities';
import { unspacedNames } from '../../app/web/webmail/frame/utils/unspacedNames.ts';
import type { MailContent, StoredMail } from '../world/mail.ts';
import { fold } from './query.ts';

/**
 * What a reader sees of an HTML document, as one line of text. Whatever never ends reaches to the end of the document:
 * that is how browsers read it, and it keeps the time in proportion to the length.
 */
export function textOfHtml(html: string): string {
  const text = html
    .replace(/<(head|style|script|title)\b[\s\S]*?(?:<\/\1\s*>|(?=<body\b)|$)/gi, ' ')
    .replace(/<!--[\s\S]*?(?:-->|$)/g, ' ')
    .replace(/<\/?(?:b|i|u|a|em|strong|span|font|sub|sup|small|code)\b[^>]*(?:>|$)/gi, '')
    .replace(/<[a-z/!?][^>]*(?:>|$)/gi, ' ');
  return decodeHTML(text).replace(/\s+/g, ' ').trim();
}

/** The body as plain text on one line. */
export function plainTextOf(mail: StoredMail): string {
  return textsOf(mail).plain;
}

/** The text to search: the subject, the names and addresses, or the whole mail. */
export function searchTextOf(mail: StoredMail, where: 'subject' | 'sender' | 'recipients' | 'all'): string {
  const texts = textsOf(mail);
  texts[where] ??= fold(WHERE[where](mail));
  return texts[where];
}

const WHERE = {
  subject: (mail: MailContent) => mail.subject,
  sender: (mail: MailContent) => people([mail.from, ...(mail.sender ? [mail.sender] : [])]),
  recipients: (mail: MailContent) => people([...mail.to, ...mail.cc, ...mail.bcc]),
  all: (mail: StoredMail) =>
    [
      mail.subject,
      WHERE.sender(mail),
      WHERE.recipients(mail),
      plainTextOf(mail),
      ...mail.files.map((file) => file.name),
    ].join('\n'),
};

function textsOf(mail: StoredMail) {
  if (!mail.text) {
    const plain = mail.parts.find((part) => part.contentType === 'ctTextPlain');
    const html = mail.parts.find((part) => part.contentType === 'ctTextHtml');
    mail.text = { plain: plain ? plain.content.replace(/\s+/g, ' ').trim() : textOfHtml(html?.content ?? '') };
  }
  return mail.text;
}

const people = (list: MailContent['to']) =>
  list.map(({ name = '', address = '' }) => [name, ...unspacedNames(name), address].join(' ')).join('\n');
