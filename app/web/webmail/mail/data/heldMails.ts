import type { MailModel } from './MailModel.ts';

/** The records that somebody shows or waits for, by id: there is one for each mail of the window. */
export const heldMails = new Map<string, MailModel>();

const awaited = new Set<MailModel>();

/** Keeps a record that is in no list and may come back, until `isAwaited` is withdrawn. */
export function setAwaited(mail: MailModel, isAwaited: boolean): void {
  if (isAwaited) {
    awaited.add(mail);
    heldMails.set(mail.id, mail);
  } else {
    awaited.delete(mail);
    letGo(mail);
  }
}

/** To be called when a record has left a place; it is forgotten if that was the last. */
export function letGo(mail: MailModel): void {
  if (mail.stores.length === 0 && !awaited.has(mail) && heldMails.get(mail.id) === mail) heldMails.delete(mail.id);
}
