import type { MailModel } from './MailModel.ts';

/** The window's one record of each mail that is in a store or pinned, by id. */
export const mailCache = new Map<string, MailModel>();

const pinned = new Set<MailModel>();

/** Pins a record that is in no store but may come back, as when its move is refused. */
export function setPinned(mail: MailModel, isPinned: boolean): void {
  if (isPinned) {
    pinned.add(mail);
    mailCache.set(mail.id, mail);
  } else {
    pinned.delete(mail);
    releaseMail(mail);
  }
}

/** Whether the mail is being moved or deleted, in any mailbox: the server may have done it, and hasn't answered yet. */
export function isPinned(id: string): boolean {
  const mail = mailCache.get(id);
  return mail !== undefined && pinned.has(mail);
}

/** Drops a record from the cache once it is in no store and not pinned. */
export function releaseMail(mail: MailModel): void {
  if (mail.stores.length === 0 && !pinned.has(mail) && mailCache.get(mail.id) === mail) mailCache.delete(mail.id);
}
