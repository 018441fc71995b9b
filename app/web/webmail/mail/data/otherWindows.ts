import type { Plain } from '../../frame/data/mapping.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { wholeMail } from './incoming.ts';
import { MailModel } from './MailModel.ts';
import { mailFields } from './mailFields.ts';

/** Made from others, or of this client alone. */
const DERIVED = new Set(['body', 'displayBody', 'css', 'externalImages', 'inlineAttachments', 'shown', 'received']);

/** A mail as other windows can take it: plain, in the server's form. */
export function rawMail(mail: MailModel): Plain {
  const names = Object.keys(mailFields).filter((name) => !DERIVED.has(name));
  const { attachments, parts } = mail.get('received') ?? {};
  return {
    ...Object.fromEntries(names.map((name) => [name, mail.value(name)])),
    displayableParts: parts,
    attachments,
  };
}

/** The mail that another window has read again. */
export function readMail(raw: Plain): MailModel {
  const mail = MailModel.byId(String(raw.id));
  mail.takeOver(wholeMail(raw), nextOrder());
  return mail;
}
