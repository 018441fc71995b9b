import { attempt, Mails } from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type * as api from '../../api/catalogue/types.ts';
import { folderIdFromItemId } from '../../api/feed/GuidParser.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { wholeMail } from './incoming.ts';
import { type MailWrite, mailWrites } from './MailWrites.ts';
import { mailCache } from './mailCache.ts';

/**
 * Reads cached mails again, in one request; false when that failed for any of them. Mails that no longer exist are
 * skipped without an error.
 */
export async function refreshMails(ids: Iterable<string>, isSilent = false): Promise<boolean> {
  const order = nextOrder();
  const { isWhole, mails = [] } = await readMails(new Set(ids), order, isSilent);
  for (const mail of mails) mailCache.get(mail.id ?? '')?.takeOver(wholeMail(mail), order);
  return isWhole;
}

interface Answer {
  /** Absent when the request failed as a whole. */
  mails?: readonly api.Mail[];
  isWhole: boolean;
}

async function readMails(ids: ReadonlySet<string>, order: number, isSilent: boolean): Promise<Answer> {
  if (ids.size === 0) return { mails: [], isWhole: true };
  mailWrites.readBegins(order);
  const quiet = isSilent || [ErrorCodeNoSuchEntity];
  const { result, errors, aborted } = await attempt(Mails.getById({ ids: [...ids] }, { quiet }));
  const isWhole = !aborted && errors.every(({ code }) => code === ErrorCodeNoSuchEntity);
  const mails = result?.result ?? (isWhole ? [] : undefined);
  for (const mail of mails ?? []) mailWrites.applyTo(mail, order);
  mailWrites.readEnds(order);
  return { mails, isWhole };
}

/** Undoes refused optimistic updates: with the server's values, or with the former ones if it can't be reached. */
export async function putBack(writes: ReadonlyMap<string, MailWrite>): Promise<void> {
  const order = nextOrder();
  const { mails: found } = await readMails(new Set(writes.keys()), order, true);
  const former = () => Array.from(writes, ([id, { before }]): api.Mail => ({ ...before, id }));
  for (const mail of found ?? former()) {
    const { id = '' } = mail;
    const record = mailCache.get(id);
    const write = writes.get(id);
    const wasSeen = record ? record.isSeen() : write?.changes.isSeen;
    if (found) record?.takeOver(wholeMail(mail), order);
    else {
      mailWrites.applyTo(mail, order); // the user may have made further changes
      record?.takeOver({ ...mail }, order);
    }
    const isSeen = record ? record.isSeen() : mail.isSeen;
    const folderId = mail.folderId ?? record?.folderId ?? folderIdFromItemId(id);
    // the folder's unread count was adjusted optimistically too
    const { counted } = write ?? {};
    const isOther = isSeen !== undefined && wasSeen !== undefined && isSeen !== wasSeen;
    if (counted && folderId && isOther) {
      getFolders().takeBackUnreadCount(folderId, isSeen ? 1 : -1, counted.at);
    }
  }
}

/** Takes marks out of the unread counts whose mails were gone: the server had counted the folder without them. */
export function uncountGone(writes: ReadonlyMap<string, MailWrite | undefined>): void {
  for (const [id, write] of writes) {
    const folderId = folderIdFromItemId(id);
    if (write?.counted && folderId) getFolders().takeBackUnreadCount(folderId, write.counted.by, write.counted.at);
  }
}
