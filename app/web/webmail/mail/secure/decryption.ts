import { attempt, Mails } from '../../api/api.ts';
import { outerMailId } from '../../api/feed/GuidParser.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { isUsedHttps } from '../../frame/application/secureConnection.ts';
import type { MailModel } from '../data/MailModel.ts';

/** The last read of a mail that was begun for the sake of its decryption. */
interface Read {
  revision: number;
  done: Promise<boolean>;
  hasSucceeded: boolean;
}

const reads = new WeakMap<MailModel, Read>();

/** Whether decrypted text may be shown in this window at all. */
export const canDecrypt = (): boolean => isUsedHttps() && certStoreStatus.isOpened();

export const isDecrypted = (mail: MailModel): boolean =>
  canDecrypt() && mail.get('encryptInfo')?.result === 'DecryptSuccesful';

/**
 * Whether a mail was read with the present status of the certificate store. Otherwise its "no key" may only mean that
 * the store was locked.
 */
export function isCurrent(mail: MailModel): boolean {
  const read = reads.get(mail);
  return read?.revision === certStoreStatus.revision && read.hasSucceeded;
}

/** Whether a mail was attached to an encrypted one. Without an answer it counts as such. */
export async function isInsideEncrypted({ id }: MailModel): Promise<boolean> {
  const outerId = outerMailId(id);
  if (!outerId || !isUsedHttps()) return false;
  const { ok, result } = await attempt(Mails.getById({ ids: [outerId] }, { quiet: true }));
  return !ok || result.result[0]?.encryptInfo?.isEncrypted === true;
}

/** Reads a mail once for each announcement of the store's status, however many ask; false after a failure. */
export function readAnew(mail: MailModel): Promise<boolean> {
  const { revision } = certStoreStatus;
  const last = reads.get(mail);
  if (last?.revision === revision) return last.done;
  const done = mail.load().then(({ successful }) => {
    read.hasSucceeded = successful;
    if (!successful && reads.get(mail) === read) reads.delete(mail);
    return successful;
  });
  const read: Read = { revision, done, hasSucceeded: false };
  reads.set(mail, read);
  return done;
}
