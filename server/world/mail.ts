import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Content, Item } from './item.ts';

/** A file inside a mail. */
export interface StoredFile {
  /** Number inside its mail, counted from 1. It stays when other files of the mail go. */
  part: number;
  name: string;
  contentType: string;
  contentId: string;
  content: Uint8Array;
  /** The mail that an attached message holds. */
  mail?: MailContent;
  /** Last part of the download address, where it isn't the plain file name. */
  urlName?: string;
}

export interface BodyPart {
  contentType: 'ctTextHtml' | 'ctTextPlain';
  content: string;
  /** The server made this text from the HTML part. */
  converted?: boolean;
}

/** The content of a mail, which all its copies share. */
export interface MailContent {
  from: ApiRecord<'Email'>;
  sender?: ApiRecord<'Email'>;
  to: ApiRecord<'Email'>[];
  cc: ApiRecord<'Email'>[];
  bcc: ApiRecord<'Email'>[];
  replyTo: ApiRecord<'Email'>[];
  notificationTo?: ApiRecord<'Email'>;
  subject: string;
  priority: 'Normal' | 'Low' | 'High';
  sentAt: number;
  parts: BodyPart[];
  files: StoredFile[];
  messageId: string;
  inReplyTo?: string;
  requestDSN: boolean;
  signInfo?: ApiRecord<'SignInfo'>;
  encryptInfo?: ApiRecord<'EncryptInfo'>;
  /** The ids of the certificates whose keys decrypt it; missing: those of its sender and of the people in To. */
  encryptedFor?: string[];
}

/** What the owner, or the server, has put on a mail. */
export interface MailMarks {
  receivedAt: number;
  modifiedAt: number;
  isSeen: boolean;
  isAnswered: boolean;
  isFlagged: boolean;
  isForwarded: boolean;
  isJunk: boolean;
  isMDNSent: boolean;
  isDraft: boolean;
  showExternal: boolean;
  flagColor?: ApiEnum<'mails.Color'>;
  exclamationColor?: ApiEnum<'mails.Color'>;
}

export interface StoredMail extends Item, MailContent, MailMarks {
  size: number;
  /** Files besides the pictures in the text. */
  hasAttachment: boolean;
  /** Made on first use; dropped when the content changes. */
  text?: MailText;
}

/** What the list shows of a body, and what searches compare: without accents and letter case, made on first use. */
export interface MailText {
  plain: string;
  subject?: string;
  sender?: string;
  recipients?: string;
  all?: string;
}

/** A mail for a folder. Every member is written out: thousands of mails are made at once, and objects of one form are quick. */
export function makeMail(content: MailContent, marks: Partial<MailMarks>): Content<StoredMail> {
  const mail: Content<StoredMail> = {
    from: content.from,
    sender: content.sender,
    to: content.to,
    cc: content.cc,
    bcc: content.bcc,
    replyTo: content.replyTo,
    notificationTo: content.notificationTo,
    subject: content.subject,
    priority: content.priority,
    sentAt: content.sentAt,
    parts: content.parts,
    files: content.files,
    messageId: content.messageId,
    inReplyTo: content.inReplyTo,
    requestDSN: content.requestDSN,
    signInfo: content.signInfo,
    encryptInfo: content.encryptInfo,
    encryptedFor: content.encryptedFor,
    receivedAt: marks.receivedAt ?? content.sentAt,
    modifiedAt: marks.modifiedAt ?? content.sentAt,
    isSeen: marks.isSeen ?? true,
    isAnswered: marks.isAnswered ?? false,
    isFlagged: marks.isFlagged ?? false,
    isForwarded: marks.isForwarded ?? false,
    isJunk: marks.isJunk ?? false,
    isMDNSent: marks.isMDNSent ?? false,
    isDraft: marks.isDraft ?? false,
    showExternal: marks.showExternal ?? false,
    flagColor: marks.flagColor,
    exclamationColor: marks.exclamationColor,
    size: 0,
    hasAttachment: false,
    text: undefined,
  };
  measure(mail);
  return mail;
}

export const isMail = (item: Item): item is StoredMail => item.folder.type === 'FMail';

/** After the content of a mail has changed. */
export function measure(mail: Content<StoredMail>): void {
  mail.size = sizeOf(mail);
  mail.hasAttachment = hasAttachment(mail);
  mail.text = undefined;
}

export function hasAttachment(mail: MailContent): boolean {
  if (mail.files.length === 0) return false;
  const html = mail.parts.map((part) => part.content).join('');
  return mail.files.some(({ contentId }) => !contentId || !html.includes(`cid:${contentId.replace(/^<|>$/g, '')}`));
}

/** Bytes of the whole message: files travel as text, which makes them a third longer. */
function sizeOf(mail: MailContent): number {
  const bodies = mail.parts.reduce((sum, part) => sum + (part.converted ? 0 : Buffer.byteLength(part.content)), 0);
  const files = mail.files.reduce((sum, file) => sum + Math.ceil(file.content.length * 1.37) + 200, 0);
  return 900 + mail.subject.length + bodies + files;
}
