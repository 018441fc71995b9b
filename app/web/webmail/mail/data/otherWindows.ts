import type { Plain } from '../../frame/data/mapping.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { wholeMail } from './incoming.ts';
import { MailModel } from './MailModel.ts';
import { mailFields } from './mailFields.ts';

/** Fields that are derived or client-only, and so not passed to other windows. */
const DERIVED = new Set(['body', 'displayBody', 'css', 'externalImages', 'inlineAttachments', 'shown', 'received']);

/** A mail as a plain object in the server's form, for other windows. */
export function rawMail(mail: MailModel): Plain {
  const names = Object.keys(mailFields).filter((name) => !DERIVED.has(name));
  const { attachments, parts } = mail.get('received') ?? {};
  return {
    ...Object.fromEntries(names.map((name) => [name, mail.value(name)])),
    displayableParts: parts,
    attachments,
  };
}

/** Applies a mail that another window has reloaded to this window's record. */
export function readMail(raw: Plain): MailModel {
  const mail = MailModel.byId(String(raw.id));
  mail.takeOver(wholeMail(raw), nextOrder());
  return mail;
}
