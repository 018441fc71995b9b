import type * as api from '../../api/api.ts';
import { loadInboundDelegations } from '../../common/people/peopleProviders.ts';
import type { Fields } from '../../frame/data/fields.ts';
import { ListStore } from '../../frame/data/ListStore.ts';
import { Model } from '../../frame/data/Model.ts';
import { constants, getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { Email } from './mailFields.ts';

interface SenderFields {
  name: string;
  value: string;
  /** The address in lower case, for look-ups. */
  index: string;
  /** A delegated mailbox: mails sent from it name the user as `sender`. */
  useSender: boolean;
}

/** An address from which the user may write. */
export class SenderIdentity extends Model<SenderFields> {
  static override readonly fields: Fields<SenderFields> = {
    name: { defaultValue: '' },
    value: { defaultValue: '' },
    index: { defaultValue: '' },
    useSender: { defaultValue: false },
  };
}

type Address = string | Email;
/** Gives nothing when the server doesn't answer: the user's own addresses serve without the others. */
type DelegationSource = () => Promise<readonly api.InboundDelegation[] | undefined>;

let instance: MailFromStore | undefined;
let loadDelegations: DelegationSource = loadInboundDelegations;

/** For tests: where the mailboxes come from for which the user is a delegate. */
export function setDelegationSource(load: DelegationSource): void {
  loadDelegations = load;
}

/**
 * The addresses from which the user may write: the preferred one first, then the user's others, then those of people
 * for whom the user acts.
 */
export class MailFromStore extends ListStore<SenderIdentity> {
  static getInstance(): MailFromStore {
    if (instance) return instance;
    instance = new MailFromStore({ model: SenderIdentity });
    instance.resetData();
    return instance;
  }

  /** Builds the list anew; without `delegations` the server is asked for them. */
  resetData(delegations?: readonly api.InboundDelegation[]): void {
    const preferred = settings.get('userDetails.preferredAddress');
    const own = new Map<string, string>();
    for (const address of [preferred, ...constants.userEmails]) {
      const index = address?.toLowerCase();
      if (address && index && !own.has(index)) own.set(index, address);
    }
    this.loadRecords(Array.from(own, ([index, value]) => identity(constants.fullName, value, index, false)));
    if (delegations) this.#addDelegations(delegations);
    else void this.loadInboundDelegations();
  }

  /** False after a failure, which the user has been shown. */
  async loadInboundDelegations(): Promise<boolean> {
    const delegations = await loadDelegations();
    if (delegations && !this.destroyed) this.#addDelegations(delegations);
    return delegations !== undefined;
  }

  /** The position of an address, which may be 0, or false. */
  contains(address: Address): number | false {
    const index = addressOf(address).toLowerCase();
    const position = index ? this.find('index', index) : -1;
    return position >= 0 && position;
  }

  /** The first of the addresses from which the user may write, else the user's main address. */
  findMyAddress(addresses: readonly Address[], ownOnly = false): Email {
    for (const address of addresses) {
      const position = this.contains(address);
      const found = position === false ? undefined : this.getAt(position);
      if (found && !(ownOnly && found.get('useSender'))) return this.getAddressFomModel(found);
    }
    return getMyMail();
  }

  getAddressFomModel(identity: SenderIdentity): Email {
    return { address: identity.get('value'), name: identity.get('name') };
  }

  #addDelegations(delegations: readonly api.InboundDelegation[]): void {
    for (const { accepted, principal } of delegations) {
      const { displayName: name = '', mailAddress = '' } = principal ?? {};
      if (accepted !== true || !mailAddress) continue;
      const position = this.contains(mailAddress);
      if (position === false) this.add(identity(name, mailAddress, mailAddress.toLowerCase(), true));
      else this.getAt(position)?.set({ name, useSender: true });
    }
  }
}

function identity(name: string, value: string, index: string, useSender: boolean): SenderIdentity {
  return new SenderIdentity({ name, value, index, useSender });
}

function addressOf(address: Address): string {
  return typeof address === 'string' ? address : (address.address ?? '');
}
