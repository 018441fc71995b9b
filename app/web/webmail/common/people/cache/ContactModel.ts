import type { RecordProxy } from '../../../frame/data/Operation.ts';
import { StatusStore } from '../roster/StatusStore.ts';
import { ContactProxy } from './ContactProxy.ts';
import { GlobalContact } from './GlobalContact.ts';

/** A contact of a list or an editor: a record of the caller's own, whose `save` and `destroy` go through the cache. */
export class ContactModel extends GlobalContact {
  protected static override createProxy(): RecordProxy {
    return new ContactProxy(ContactModel);
  }

  /** Whether it is another user of the server, with whom the user can chat. */
  isChatContact(): boolean {
    if (this.t_isDistributionList()) return false;
    const roster = StatusStore.getInstance();
    const person = roster.getByEmail(this.get('emailAddresses').map(({ address = '' }) => address));
    return person !== undefined && person !== roster.getMe();
  }
}
