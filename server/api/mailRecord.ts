/*
 * Turns stored mails into the records that the client receives. Listed and whole mails both run
 * through read, which first hides what the reader can't decrypt and then asks READERS for each
 * field; they differ only in the fields and in whether a preview length is set. A mail inside an
 * attachment has no stored state, so attachedMail builds its record directly from the content and
 * fills in fixed flags. Both ways share the helpers for parts, attachments and headers.
 */
import { type ApiRecord, fieldsOf } from '../../app/web/webmail/api/catalogue/shape.ts';
import { attachmentId, idPath } from '../world/ids.ts';
import { type Item, idOf } from '../world/item.ts';
import { hasAttachment, type MailContent, type StoredFile, type StoredMail } from '../world/mail.ts';
import { writeStamp } from '../world/zone.ts';
import type { Call } from './call.ts';
import { readableBy } from './mailSecurity.ts';
import { plainTextOf } from './mailText.ts';

type Mail = ApiRecord<'Mail'>;
type Field = keyof ApiRecord<'Mail'>;

const PREVIEW = 100; // characters, when a list asks for texts without saying how long

interface Reading {
  call: Call;
  zone: string;
  /** How many characters of its text a listed mail shows; whole mails have no such limit. */
  preview?: number;
}

/**
 * Ties each reader to the type of its field. A field may lack a reader, and read then leaves it
 * out of the record.
 */
type Readers = { [F in Field]?: (mail: StoredMail, reading: Reading) => Mail[F] };

const READERS: Readers = {
  id: idOf,
  folderId: (mail) => mail.folder.id,
  watermark: (mail) => mail.watermark,
  from: (mail) => mail.from,
  sender: (mail) => mail.sender,
  to: (mail) => mail.to,
  cc: (mail) => mail.cc,
  bcc: (mail) => mail.bcc,
  sendDate: (mail, { zone }) => writeStamp(mail.sentAt, zone),
  receiveDate: (mail, { zone }) => writeStamp(mail.receivedAt, zone),
  modifiedDate: (mail, { zone }) => writeStamp(mail.modifiedAt, zone),
  replyTo: (mail) => mail.replyTo,
  notificationTo: (mail) => mail.notificationTo,
  subject: (mail) => mail.subject,
  priority: (mail) => mail.priority,
  size: (mail) => mail.size,
  isSeen: (mail) => mail.isSeen,
  isAnswered: (mail) => mail.isAnswered,
  isFlagged: (mail) => mail.isFlagged,
  isForwarded: (mail) => mail.isForwarded,
  isJunk: (mail) => mail.isJunk,
  isMDNSent: (mail) => mail.isMDNSent,
  showExternal: (mail) => mail.showExternal,
  requestDSN: (mail) => mail.requestDSN,
  hasAttachment: (mail) => mail.hasAttachment,
  isDraft: (mail) => mail.isDraft,
  // Depends on who asks, so it can't be kept with the mail.
  isReadOnly: (mail, { call }) => !call.mayChange(mail),
  plainBody: isPlain,
  signInfo: (mail) => mail.signInfo,
  encryptInfo: (mail) => mail.encryptInfo,
  // With a preview length, the parts shrink to one plain text part cut to that many characters,
  // even if the mail has only HTML. Without one, all parts go out unchanged.
  displayableParts: (mail, { preview }) =>
    preview === undefined
      ? partRecords(mail)
      : [{ id: '1', contentType: 'ctTextPlain', content: plainTextOf(mail).slice(0, preview) }],
  // The id joins folder, mail number and part, so that a later download can find the file again
  // without the mail's record.
  attachments: (mail) =>
    mail.files.map((file) => attachmentRecord(file, attachmentId(mail.folder.id, mail.number, file.part))),
  headers: (mail) => headersOf(mail),
  exclamationColor: (mail) => mail.exclamationColor,
  flagColor: (mail) => mail.flagColor,
};

const ALL = fieldsOf('Mail');

/** A mail as a list shows it, with the fields that the client asked for. */
export function listedMail(call: Call, mail: StoredMail, fields: readonly string[] = ALL, preview = PREVIEW): Mail {
  return read(mail, fields as readonly Field[], { call, zone: call.account.timeZone, preview }); // unknown ones drop out
}

/** A mail with its bodies, files and headers. */
export function wholeMail(call: Call, mail: StoredMail): Mail {
  return read(mail, ALL, { call, zone: call.account.timeZone });
}

/** The mail that an attached message holds. It lies in no folder of its own, so nothing about it can change. */
export function attachedMail(call: Call, id: string, holder: Item, size: number, content: MailContent): Mail {
  const { files, from, sender, to, cc, bcc, replyTo, notificationTo, subject, priority, requestDSN } = content;
  // The content carries only the time of sending, which therefore stands for all three dates.
  const date = writeStamp(content.sentAt, call.account.timeZone);
  return {
    ...{ from, sender, to, cc, bcc, replyTo, notificationTo, subject, priority, requestDSN },
    id,
    folderId: holder.folder.id,
    sendDate: date,
    receiveDate: date,
    modifiedDate: date,
    size,
    isSeen: true,
    isDraft: false,
    isReadOnly: true,
    isMDNSent: true,
    hasAttachment: hasAttachment(content),
    plainBody: isPlain(content),
    displayableParts: partRecords(content),
    attachments: files.map((file) => attachmentRecord(file, `${id}/${file.part}`)),
    headers: headersOf(content),
    signInfo: content.signInfo,
    encryptInfo: content.encryptInfo,
  };
}

function read(stored: StoredMail, fields: readonly Field[], reading: Reading): Mail {
  // Must come before any field is read: the readers below trust that parts and files are already
  // emptied if the mail is sealed.
  const mail = readableBy(reading.call, stored);
  const record: Record<string, unknown> = {};
  for (const field of fields) {
    // The names come from the client. Without the check for own keys, `toString` would find the
    // function that every object inherits and call it.
    const value = Object.hasOwn(READERS, field) ? READERS[field]?.(mail, reading) : undefined;
    // Only undefined is dropped; false, 0 and empty text are real values and stay.
    if (value !== undefined) record[field] = value;
  }
  return record;
}

/**
 * The id is also the path of the download, followed by the file's name. Unless the file has a
 * urlName, the name is escaped: `a b.txt` ends the address as `a%20b.txt`. For a file in an
 * attached mail, the id is that mail's id plus one more part.
 */
export function attachmentRecord(file: StoredFile, id: string): ApiRecord<'Attachment'> {
  return {
    id,
    url: `/webmail/api/download/${idPath(id)}/${file.urlName ?? encodeURIComponent(file.name)}`,
    name: file.name,
    contentType: file.contentType,
    contentId: file.contentId,
    size: file.content.length,
  };
}

/**
 * A mail without any parts counts as plain too, which includes one that the reader can't decrypt.
 */
function isPlain({ parts }: MailContent): boolean {
  return !parts.some((part) => part.contentType === 'ctTextHtml');
}

/**
 * Parts are numbered from 1 in their stored order, so the first gets the id `1`, like the single
 * part of a preview.
 */
function partRecords({ parts }: MailContent): Mail['displayableParts'] {
  return parts.map((part, index) => ({ id: String(index + 1), ...part }));
}

function headersOf(mail: MailContent): ApiRecord<'MimeHeader'>[] {
  const id = { type: 'mhMessageID', value: mail.messageId } as const;
  return mail.inReplyTo ? [id, { type: 'mhInReplayTo', value: mail.inReplyTo }] : [id];
}
