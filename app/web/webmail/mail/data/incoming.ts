import type * as api from '../../api/api.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { previewText } from './shownBody.ts';

/**
 * Converts a mail of a list answer. Its parts are truncated, so they become the preview, never the body; those of an
 * encrypted mail are for the reading view only, which may hide them.
 */
export function listedMail(given: api.Mail): Plain {
  const { displayableParts, encryptInfo, ...mail } = given;
  const isHidden = encryptInfo?.isEncrypted && !settings.get('webmail.smime.mailDisplayDecrypted');
  return displayableParts ? { ...mail, preview: isHidden ? '' : previewText(displayableParts) } : mail;
}

/** Converts a fully read mail. Its body and attachments are sanitized lazily, at first access. */
export function wholeMail(given: api.Mail): Plain {
  const { displayableParts: parts, attachments, ...mail } = given;
  const allowsRemote = Boolean(settings.get('webmail.mailImgAllowRemote'));
  const timestamp = mail.receiveDate || mail.sendDate;
  return { ...mail, received: { parts, attachments, allowsRemote, timestamp } };
}
