import type { MailModel } from './MailModel.ts';

/** The records that somebody shows or waits for, by id: there is one for each mail of the window. */
export const heldMails = new Map<string, MailModel>();

/** To be called when a record has left a place; it is forgotten if that was the last. */
export function letGo(mail: MailModel): void {
  if (mail.stores.length === 0 && heldMails.get(mail.id) === mail) heldMails.delete(mail.id);
}
