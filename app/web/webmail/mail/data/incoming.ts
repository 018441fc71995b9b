import type * as api from '../../api/api.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { previewText } from './shownBody.ts';

/** A mail of a list as the record takes it. Its parts are cut short, so they mustn't pass for its text. */
export function listedMail({ displayableParts, ...mail }: api.Mail): Plain {
  return displayableParts ? { ...mail, preview: previewText(displayableParts) } : mail;
}

/** A mail that was read as a whole. What is shown of its text and files is made when somebody looks at it. */
export function wholeMail({ displayableParts: parts, attachments, ...mail }: api.Mail): Plain {
  const allowsRemote = Boolean(settings.get('webmail.mailImgAllowRemote'));
  return { ...mail, received: { parts, attachments, allowsRemote } };
}
