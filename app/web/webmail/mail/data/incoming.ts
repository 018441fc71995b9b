import type * as api from '../../api/api.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { previewText } from './shownBody.ts';

/** A mail of a list as the record takes it. Its parts are cut short, so they mustn't pass for its text. */
export function listedMail(given: api.Mail): Plain {
  const { displayableParts, ...mail } = withoutNulls(given);
  return displayableParts ? { ...mail, preview: previewText(displayableParts) } : mail;
}

/** A mail that was read as a whole. What is shown of its text and files is made when somebody looks at it. */
export function wholeMail(given: api.Mail): Plain {
  const { displayableParts: parts, attachments, ...mail } = withoutNulls(given);
  const allowsRemote = Boolean(settings.get('webmail.mailImgAllowRemote'));
  return { ...mail, received: { parts, attachments, allowsRemote } };
}

/** Some servers write `null` where others leave a field out. Dates, of mails from other windows, stay as they are. */
function withoutNulls<T>(value: T): T {
  const isThere = (member: unknown) => member !== null;
  // the same type again: whoever reads it expects that fields are missing
  if (Array.isArray(value)) return value.filter(isThere).map(withoutNulls) as T;
  if (Object.prototype.toString.call(value) !== '[object Object]') return value;
  const members = Object.entries(value as object).filter(([, member]) => isThere(member));
  return Object.fromEntries(members.map(([name, member]) => [name, withoutNulls(member)])) as T;
}
