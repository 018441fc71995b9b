import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Folder } from './folder.ts';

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

/** What a mail says, whoever holds a copy of it. */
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
}

export interface StoredMail extends MailContent {
  number: number;
  folder: Folder;
  watermark: number;
  receivedAt: number;
  modifiedAt: number;
  size: number;
  /** Files besides the pictures that stand in the text. */
  hasAttachment: boolean;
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

const NEW_MAIL = {
  cc: [],
  bcc: [],
  replyTo: [],
  priority: 'Normal',
  requestDSN: false,
  isSeen: true,
  isAnswered: false,
  isFlagged: false,
  isForwarded: false,
  isJunk: false,
  isMDNSent: false,
  isDraft: false,
  showExternal: false,
} as const;

export type NewMail = Partial<Omit<StoredMail, 'number' | 'folder' | 'size' | 'hasAttachment' | 'text'>> &
  Pick<MailContent, 'from' | 'to' | 'subject' | 'sentAt' | 'parts' | 'messageId'>;

/** A mail from what its maker said about it. */
export function makeMail(folder: Folder, number: number, watermark: number, given: NewMail): StoredMail {
  const mail: StoredMail = {
    ...NEW_MAIL,
    cc: [],
    bcc: [],
    replyTo: [],
    files: [],
    receivedAt: given.sentAt,
    modifiedAt: given.sentAt,
    ...given,
    folder,
    number,
    watermark,
    size: 0,
    hasAttachment: false,
  };
  measure(mail);
  return mail;
}

/** After the content of a mail has changed. */
export function measure(mail: StoredMail): void {
  mail.size = sizeOf(mail);
  mail.hasAttachment = hasAttachment(mail);
  mail.text = undefined;
}

export function hasAttachment(mail: MailContent): boolean {
  const html = mail.parts.map((part) => part.content).join('');
  return mail.files.some(({ contentId }) => !contentId || !html.includes(`cid:${contentId.replace(/^<|>$/g, '')}`));
}

/** Bytes of the whole message: files travel as text, which makes them a third longer. */
function sizeOf(mail: MailContent): number {
  const bodies = mail.parts.reduce((sum, part) => sum + (part.converted ? 0 : Buffer.byteLength(part.content)), 0);
  const files = mail.files.reduce((sum, file) => sum + Math.ceil(file.content.length * 1.37) + 200, 0);
  return 900 + mail.subject.length + bodies + files;
}
