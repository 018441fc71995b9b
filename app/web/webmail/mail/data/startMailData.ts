import { hooks } from '../../api/api.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import type { ApiHooks } from '../../api/calls/hooks.ts';
import { appUnloadHandler } from '../../frame/navigation/navigation.ts';
import { sayFarewell } from './farewell.ts';
import { MailModel } from './MailModel.ts';
import { MailStore } from './MailStore.ts';
import { mailWrites } from './MailWrites.ts';
import { rawMail, readMail } from './otherWindows.ts';

declare global {
  interface StoreIds {
    'mail.MailStore': MailStore;
  }
}

let mails: MailStore | undefined;

/** The mails that the window's list shows. */
export function getMailStore(): MailStore {
  startMails();
  return (mails ??= new MailStore({ storeId: 'mail.MailStore' }));
}

let isStarted = false;

/** Joins the mails of the window with the layers below. A reading view without a list calls it before its first mail. */
export function startMails(): void {
  if (isStarted) return;
  isStarted = true;
  Object.assign(hooks, {
    hasOperations: () => mailWrites.hasOperations(),
    rawMail: (mail) => (mail instanceof MailModel ? rawMail(mail) : mail),
    readMail: (raw) => (isRecord(raw) ? readMail(raw) : raw),
    beforeLogout: () => mailWrites.sendAll(),
  } satisfies Partial<ApiHooks>);
  appUnloadHandler.addListener({ onUnload: sayFarewell });
}
