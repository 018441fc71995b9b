// The people of a window: contacts (`cache/`), addresses, roster and delegations. They load after the first screen, and
// nothing waits for them; code of the start asks `frame/shell/people/people.ts`, which knows no people until they are
// there.
//
// Contacts flow one way: server → `GlobalContactStore` (the cache) → local change notices → `MailAddressStore` and
// every list. All writes go through the cache (`cache.write.update([{ id, nickName }])`), which takes in only what the
// server has accepted. It holds 16 fields of a contact: `loadContacts(id, { fromServerCache: false })` before a form is
// filled. The roster (`StatusStore`) owns the chat socket's sign-on: `await roster.signOn()` before any `im.` call.
// Every `onLoaded()` resolves also when the load has failed, and the next call tries again.

import { Source } from '../../../ui/Source.ts';
import { changeDistributor } from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { ErrorCodeSessionExpired } from '../../api/catalogue/consts.ts';
import type { LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { msg } from '../../frame/application/Msg.ts';
import { loginFollowers } from '../../frame/notices/relogin/loginFollowers.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { tr } from '../../locale/translate.ts';
import { MailAddressStore } from './addresses/MailAddressStore.ts';
import { GlobalContactStore } from './cache/GlobalContactStore.ts';
import { StatusStore } from './roster/StatusStore.ts';

/** Counted from the start of the page: the mails load first, unless an address is needed earlier. */
const LOAD_DELAY = 2000;

/** Starts the roster and the address store of a window, and shows an error if the contacts can't be loaded. */
export class PeopleController extends Source implements LaunchedController {
  #hasTold = false;

  onLaunch(): void {
    const cache = GlobalContactStore.getInstance();
    this.listen(cache, 'contactloadfailed', (errors) => this.#notifyFailure(errors));
    this.listen(cache, 'contactautocompleteloadfailed', (errors) => this.#notifyFailure(errors));
    const roster = StatusStore.started();
    loginFollowers.refreshMyStatus = () => roster.refreshMyStatus();

    const load = () => void MailAddressStore.getInstance().onLoaded();
    // a message window copies the contacts of its opener
    this.after(windowMode.isInWindow ? 0 : Math.max(0, LOAD_DELAY - performance.now()), load);
    this.own(
      changeDistributor.setStateListener({ id: 'people', changeTypes: ['reloginStateChanged'], onChange: load }),
    );
  }

  /** Every use tries again, and so does every typed letter, but one message is enough. */
  #notifyFailure(errors: readonly CallError[]): void {
    if (this.#hasTold || errors.every(({ code }) => code === ErrorCodeSessionExpired)) return;
    this.#hasTold = true;
    msg().showServerError(tr('Failed to load contacts', 'contacts'));
  }
}
