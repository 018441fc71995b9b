import type { SafeHtml } from '../../../ui/markup.ts';
import type * as api from '../../api/api.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import type { Fields } from '../../frame/data/fields.ts';
import type { Model } from '../../frame/data/Model.ts';
import { parseDate } from '../../locale/parseDate.ts';
import { parseEmailAddresses } from './mailTexts.ts';
import { type ReceivedBody, type ShownBody, showBody } from './shownBody.ts';

export type Email = api.Email;
export type MailColor = 'Blue' | 'Red' | 'Yellow';

/**
 * One mail as the client holds it. A list read brings the fields that a row shows, `load` the others; until then they
 * have their defaults.
 */
export interface MailFields {
  id: string;
  folderId?: string;
  /** On a write: the mail is to be sent, not stored as a draft. */
  send: boolean;
  /** The user has allowed this mail's outside pictures. */
  showExternal: boolean;
  subject: string;
  /** Where a read receipt is to go; without an address none was asked for. */
  notificationTo: Email;
  bcc: readonly Email[];
  cc: readonly Email[];
  /** The read receipt has been sent or declined. */
  isMDNSent: boolean;
  requestDSN: boolean;
  /** The text as HTML: what the composer has written, else what `displayBody` shows. */
  body: string;
  /** The sanitized body of a received mail. */
  displayBody: SafeHtml | undefined;
  /** The body's style rules, scoped to it. */
  css: string;
  /** Pictures of the text are held back. */
  externalImages: boolean;
  from: Email;
  to: readonly Email[];
  /** The user who sent it on behalf of `from`. */
  sender: Email;
  encrypt: boolean;
  sign: boolean;
  priority: api.PriorityType;
  hasAttachment: boolean;
  isAnswered: boolean;
  isForwarded: boolean;
  isJunk: boolean;
  isFlagged: boolean;
  isSeen: boolean;
  isDraft: boolean;
  isReadOnly: boolean;
  plainBody: boolean;
  size?: number;
  receiveDate?: Date;
  modifiedDate?: Date;
  sendDate?: Date;
  exclamationColor: MailColor;
  flagColor: MailColor;
  /** The attachments, without the inline pictures. */
  attachments: readonly MailAttachment[];
  replyTo: readonly Email[];
  headers: readonly api.MimeHeader[];
  /** The inline pictures of the body. */
  inlineAttachments: readonly MailAttachment[];
  encryptInfo?: api.EncryptInfo;
  signInfo?: api.SignInfo;
  watermark?: number;
  /** The first words as plain text, where the list asks for them. */
  preview: string;

  /** The raw body parts and attachments; absent until the mail has been loaded. */
  received?: ReceivedBody;
  /** The sanitized form of `received`, computed at first access. */
  shown?: ShownBody;
}

type Shown = Model<MailFields>;

const flag = (defaultValue: boolean) => ({ defaultValue });
const date = {
  persist: false,
  convert: (value: string | Date | undefined) => (typeof value === 'string' ? parseDate(value, 'iso') : value),
};
const people = {
  defaultValue: [] as readonly Email[],
  toDisplay: true,
  convert: (value: string | readonly Email[]) => (typeof value === 'string' ? parseEmailAddresses(value) : value),
};
const person: { defaultValue: Email; toDisplay: true } = { defaultValue: {}, toDisplay: true };
const color: { defaultValue: MailColor } = { defaultValue: 'Blue' };

/** A field that is derived from `shown` unless it was set explicitly. */
const shown = <V>(choose: (shown: ShownBody | undefined) => V) => ({
  weakDependencies: true,
  convert: (value: V | undefined, mail: Shown) => value ?? choose(mail.get('shown')),
});

export const mailFields: Fields<MailFields> = {
  id: {},
  folderId: {},
  send: flag(false),
  showExternal: flag(false),
  subject: { defaultValue: '', toDisplay: true },
  notificationTo: { defaultValue: {} },
  bcc: people,
  cc: people,
  isMDNSent: flag(true),
  requestDSN: flag(false),
  body: shown((made) => made?.html.html ?? ''),
  displayBody: { ...shown((made) => made?.html), persist: false },
  css: { ...shown((made) => made?.css ?? ''), persist: false },
  externalImages: { ...shown((made) => made?.externalImages ?? false), persist: false },
  from: person,
  to: people,
  sender: person,
  encrypt: flag(false),
  sign: flag(false),
  priority: { defaultValue: 'Normal' },
  hasAttachment: { defaultValue: false, persist: false },
  isAnswered: flag(false),
  isForwarded: flag(false),
  isJunk: flag(false),
  isFlagged: flag(false),
  isSeen: flag(true),
  isDraft: flag(true),
  isReadOnly: flag(false),
  plainBody: flag(true),
  size: { persist: false },
  receiveDate: date,
  modifiedDate: date,
  sendDate: date,
  exclamationColor: color,
  flagColor: color,
  attachments: { ...shown((made): readonly MailAttachment[] => made?.attachments ?? []), toDisplay: true },
  replyTo: people,
  headers: { defaultValue: [] },
  inlineAttachments: shown((made): readonly MailAttachment[] => made?.inlineAttachments ?? []),
  encryptInfo: { persist: false },
  signInfo: { persist: false },
  watermark: { persist: false },
  preview: { defaultValue: '', persist: false },
  received: { persist: false },
  shown: {
    persist: false,
    weakDependencies: true,
    convert: (_nothing, mail) => {
      const received = mail.get('received');
      return received && showBody(received, { showExternal: mail.get('showExternal'), isJunk: mail.get('isJunk') });
    },
  },
};
