import { StatusStore } from '../roster/StatusStore.ts';
import { GlobalContact } from './GlobalContact.ts';

/** A contact of a list, which also knows the roster. */
export class ContactModel extends GlobalContact {
  /** Whether it is another user of the server, with whom the user can chat. */
  isChatContact(): boolean {
    if (this.t_isDistributionList()) return false;
    const roster = StatusStore.started();
    const person = roster.getByEmail(this.get('emailAddresses').map(({ address = '' }) => address));
    return person !== undefined && person !== roster.getMe();
  }
}
