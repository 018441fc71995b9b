import type * as api from '../../api/api.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { previewText } from './shownBody.ts';

/**
 * Converts a mail of a list answer. Its parts are truncated, so they become the preview, never the body; those of an
 * encrypted mail are for the reading view only, which may hide them.
 */
export function listedMail(given: api.Mail): Plain {
  const { displayableParts, encryptInfo, ...mail } = withoutNulls(given);
  const isHidden = encryptInfo?.isEncrypted && !settings.get('webmail.smime.mailDisplayDecrypted');
  return displayableParts ? { ...mail, preview: isHidden ? '' : previewText(displayableParts) } : mail;
}

/** Converts a fully read mail. Its body and attachments are sanitized lazily, at first access. */
export function wholeMail(given: api.Mail): Plain {
  const { displayableParts: parts, attachments, ...mail } = withoutNulls(given);
  const allowsRemote = Boolean(settings.get('webmail.mailImgAllowRemote'));
  const timestamp = mail.receiveDate || mail.sendDate;
  return { ...mail, received: { parts, attachments, allowsRemote, timestamp } };
}

/** Some servers write `null` where others leave a field out. Dates, of mails from other windows, stay as they are. */
function withoutNulls<T>(value: T): T {
  const isThere = (member: unknown) => member !== null;
  // the type stays: all its fields are optional
  if (Array.isArray(value)) return value.filter(isThere).map(withoutNulls) as T;
  if (Object.prototype.toString.call(value) !== '[object Object]') return value;
  const members = Object.entries(value as object).filter(([, member]) => isThere(member));
  return Object.fromEntries(members.map(([name, member]) => [name, withoutNulls(member)])) as T;
}
