/*
 * Parses the source of a mail into a `MailContent`. An attached message goes through the same
 * function again, so the result nests as the source does. What the source lacks gets a default, so
 * that there is always a sender and at least one text part.
 */
import PostalMime, { type Address } from 'postal-mime';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { BodyPart, MailContent, StoredFile } from '../world/mail.ts';

/**
 * The mail that a message file holds, with the messages attached to it.
 * @param now the time of a message that names none
 */
export async function readMessage(source: Uint8Array, now: number): Promise<MailContent> {
  // Without this option the parser may merge an attached message into the text of the outer mail.
  const mail = await PostalMime.parse(source, { forceRfc822Attachments: true });
  const bodies: [BodyPart['contentType'], string | undefined][] = [
    ['ctTextHtml', mail.html],
    ['ctTextPlain', mail.text],
  ];
  const parts = bodies.flatMap(([contentType, content]) => (content ? [{ contentType, content }] : []));
  const [from = { name: '', address: '' }] = people(mail.from);
  // These are promises, since attached messages are read asynchronously; awaiting them together
  // below keeps their order.
  const files = mail.attachments.map(
    async ({ content, contentId = '', filename, mimeType }, at): Promise<StoredFile> => {
      const bytes = typeof content === 'string' ? Buffer.from(content) : new Uint8Array(content);
      const attached = mimeType === 'message/rfc822' ? await readMessage(bytes, now) : undefined;
      const name = filename ?? (attached ? `${attached.subject || 'mail'}.eml` : 'file');
      return { part: at + 1, name, contentType: mimeType, contentId, content: bytes, mail: attached };
    },
  );
  // A date that can't be parsed is `NaN` and so falls back to `now` as well.
  return {
    from,
    sender: people(mail.sender)[0],
    to: people(mail.to),
    cc: people(mail.cc),
    bcc: people(mail.bcc),
    replyTo: people(mail.replyTo),
    subject: mail.subject ?? '',
    priority: 'Normal',
    sentAt: Date.parse(mail.date ?? '') || now,
    parts: parts.length > 0 ? parts : [{ contentType: 'ctTextPlain', content: '' }],
    files: await Promise.all(files),
    messageId: mail.messageId ?? '',
    inReplyTo: mail.inReplyTo,
    requestDSN: false,
  };
}

function people(given: Address | Address[] | undefined): ApiRecord<'Email'>[] {
  // A group is replaced by its members, and its own name is dropped.
  return [given ?? []].flat().flatMap((one) => one.group ?? [{ name: one.name, address: one.address }]);
}
