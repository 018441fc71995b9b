/*
 * Decides who can read an encrypted mail, and which marks a written one gets. Reading goes through
 * isSealed: readableBy swaps a sealed mail for an emptied copy, and readableFile holds back the
 * files inside it. Writing goes through protectionOf, which looks for valid certificates and
 * records in encryptedFor the ids of those whose keys open the mail. isSealed later compares these
 * ids with the certificates in the reader's opened store, so both sides must use the same kind of
 * id.
 */
import { ErrorCodeSendingFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { certificateIdOf } from '../data/certificates.ts';
import type { Item } from '../world/item.ts';
import { isMail, type MailContent, type StoredFile } from '../world/mail.ts';
import type { Call } from './call.ts';
import { accessOf } from './certificateStore.ts';
import { openedStore } from './certificates.ts';
import { certificateFor } from './contactCertificates.ts';
import { ServerError } from './errors.ts';

type Mail = ApiRecord<'Mail'>;
type Certificate = ApiRecord<'Certificate'>;

/** The session of the reader, and whether its connection is secure. */
export type Reader = Pick<Call, 'world' | 'session' | 'isSecure'>;

export type Protection = Pick<MailContent, 'signInfo' | 'encryptInfo' | 'encryptedFor'>;

/** The content of an encrypted mail needs the encrypted address, an open store and the key in it. */
export function isSealed({ isSecure, session }: Reader, mail: MailContent): boolean {
  if (!mail.encryptInfo?.isEncrypted) return false;
  const access = accessOf(session);
  if (!isSecure || access?.status !== 'Opened') return true;
  // Mails without recorded ids fall back on the sender and the To addresses; the map applies to
  // that fallback only, as encryptedFor already holds ids.
  const keys = mail.encryptedFor ?? [mail.from, ...mail.to].map(({ address }) => certificateIdOf(address));
  return !access.store.certificates.some(({ id = '' }) => keys.includes(id));
}

/** The mail itself, or a copy without what the reader can't decrypt. */
export function readableBy<T extends MailContent>(reader: Reader, mail: T): T {
  return isSealed(reader, mail) ? withoutContent(mail) : mail;
}

export function withoutContent<T extends MailContent>(mail: T): T {
  // A copy, so the stored mail keeps its content for readers who have the key. The text must go as
  // well: it caches the body and the search texts, and would still reveal what the empty parts
  // hide. Subject, addresses and size stay.
  return { ...mail, parts: [], files: [], text: undefined, encryptInfo: { isEncrypted: true, result: 'DecryptNoKey' } };
}

/** A file of an item, unless it lies inside a mail that the reader can't decrypt. */
export function readableFile(reader: Reader, id: string): { file: StoredFile; holder: Item } | undefined {
  const { session, world } = reader;
  const found = world.file(id, session.account);
  // A sealed file looks the same as one that doesn't exist.
  if (!found || (isMail(found.holder) && isSealed(reader, found.holder))) return undefined;
  // A file can lie in a mail that is itself attached. Cutting the last part of the id gives the
  // file around it; if that one holds a mail, it must be readable too, and so on outwards until
  // the id no longer names such a file.
  const outerId = id.slice(0, id.lastIndexOf('/'));
  const outer = world.file(outerId, session.account)?.file.mail;
  return outer && (isSealed(reader, outer) || !readableFile(reader, outerId)) ? undefined : found;
}

/** The marks of a written mail; a flag that the write doesn't name stays as the draft has it. */
export function protectionOf(call: Call, given: Mail, content: MailContent): Protection {
  // Only a missing flag falls back on the draft; an explicit false takes the mark away.
  const { sign = content.signInfo?.isSigned, encrypt = content.encryptInfo?.isEncrypted } = given;
  // The keys are named although they are undefined, because the callers assign this result over
  // the content and the old marks have to be overwritten.
  if (!sign && !encrypt) return { signInfo: undefined, encryptInfo: undefined, encryptedFor: undefined };
  const address = content.sender?.address ?? content.from.address;
  const own = certificateFor(openedStore(call).certificates.filter(isValid), address);
  if (!own) {
    throw new ServerError(
      ErrorCodeSendingFailed,
      encrypt
        ? 'There is no suitable certificate to encrypt the message in your personal certificate store.'
        : 'There is no suitable private key to sign the message in your personal certificate store.',
    );
  }
  // A saved draft is encrypted for its writer alone, so a recipient without a certificate matters
  // only on sending. The writer's own certificate is always among them, which keeps the sent copy
  // readable to its sender.
  const readers = encrypt && given.send ? [own, ...recipientCertificates(call, given, content)] : [own];
  return {
    signInfo: sign ? { isSigned: true, isValid: true, cert: own } : undefined,
    encryptInfo: encrypt ? { isEncrypted: true, result: 'DecryptSuccesful' } : undefined,
    encryptedFor: encrypt ? readers.map(({ id = '' }) => id) : undefined,
  };
}

function recipientCertificates({ account, world }: Call, given: Mail, content: MailContent): Certificate[] {
  // The lists as given come first because they still carry contactId, which mailWrite.ts drops
  // when it takes over a person.
  const recipients = (['to', 'cc', 'bcc'] as const).flatMap((list) => given[list] ?? content[list]);
  const found = recipients.map(({ address, contactId = '' }) => {
    const contact: (Item & { certificates?: Certificate[] }) | undefined = world.item(contactId, account);
    return certificateFor(contact?.certificates?.filter(isValid) ?? [], address);
  });
  // Collects all addresses without a certificate before failing, so one error names them together.
  const missing = recipients.filter((_, place) => !found[place]).map(({ address }) => address);
  if (missing.length === 0) return found.filter((one) => one !== undefined);
  const text = 'These recipients (%1) have no suitable certificate to encrypt your message.';
  throw new ServerError(ErrorCodeSendingFailed, text, missing.join(', '));
}

/**
 * A certificate whose validity is unknown counts as invalid.
 */
const isValid = ({ validity }: Certificate) => validity?.isValid === true;
