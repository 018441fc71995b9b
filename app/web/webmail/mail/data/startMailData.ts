import { apiEvents } from '../../api/api.ts';
import { appUnloadHandler } from '../../frame/navigation/navigation.ts';
import { flushBeforeUnload } from './flushBeforeUnload.ts';
import { MailStore } from './MailStore.ts';
import { mailWrites } from './MailWrites.ts';

declare global {
  interface StoreIds {
    'mail.MailStore': MailStore;
  }
}

let mails: MailStore | undefined;

/** The store of the window's mail list. */
export function getMailStore(): MailStore {
  startMails();
  return (mails ??= new MailStore({ storeId: 'mail.MailStore' }));
}

let isStarted = false;

/** Joins the mails of the window with the layers below. A reading view without a list calls it before its first mail. */
export function startMails(): void {
  if (isStarted) return;
  isStarted = true;
  apiEvents.on('beforepoll', () => !mailWrites.hasOperations());
  apiEvents.on('beforelogout', () => mailWrites.sendAll());
  appUnloadHandler.addListener({ onUnload: flushBeforeUnload });
}
