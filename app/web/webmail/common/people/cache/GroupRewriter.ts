import { Source } from '../../../../ui/Source.ts';
import type * as api from '../../../api/api.ts';
import { isUncertain } from '../../../api/calls/attempt.ts';
import { isSameDeep } from '../../../frame/data/mapping.ts';
import { getFolders } from '../../folders/data/startFolders.ts';
import { addressKey } from './AddressHolders.ts';
import { type ContactData, isAutoCreated, isGroup } from './ContactData.ts';
import type { GlobalContactStore } from './GlobalContactStore.ts';

/** What has become of a contact. */
export interface MemberChange {
  /** As the groups may still know it. */
  previous: api.Contact & { id: string };
  /** None after a deletion. */
  contact?: ContactData;
}

/** Milliseconds. */
const RETRY_DELAY = 10_000;
/**
 * All clients that can write a group hear of a colleague's change. They take their turns at random, so that those after
 * the first find the group up to date.
 */
const LONGEST_WAIT = 5000;

/**
 * A group holds copies of its members' names and addresses, and names each member by its id, which a move changes. The
 * server doesn't keep them current, so the client does after every change in the contact cache, whoever made it.
 */
export class GroupRewriter extends Source {
  #changes: MemberChange[] = [];
  readonly #due = this.timer(() => {
    const rewrite = () => this.#rewrite();
    this.#last = this.#last.then(rewrite, rewrite);
  });
  /** One rewrite at a time: only in the result of the one before does a group name a moved member by its new id. */
  #last: Promise<unknown> = Promise.resolve();
  readonly #cache: GlobalContactStore;

  constructor(cache: GlobalContactStore) {
    super();
    this.#cache = cache;
    this.listen(cache, 'contactchange', (previous, contact) => {
      if (!isSameDeep(copiedValues(previous), copiedValues(contact))) this.follow({ previous, contact });
    });
  }

  /** Remembered addresses don't count: one goes when a contact has it too, and then its groups keep it. */
  follow(change: MemberChange): void {
    if (isAutoCreated(change.previous)) return;
    this.#changes.push(change);
    this.#due.start(Math.random() * LONGEST_WAIT);
  }

  /** Doesn't wait for other clients, after a change that the user has made here. */
  flush(): void {
    this.#due.flush();
  }

  async #rewrite(): Promise<void> {
    await this.#cache.onLoaded();
    const changes = this.#changes;
    this.#changes = [];
    const changesOf = ({ emailAddresses: members = [] }: ContactData) => {
      const emailAddresses = changes.reduce(followedMembers, members);
      return isSameDeep(emailAddresses, members) ? undefined : { emailAddresses };
    };
    const isOutdated = (contact: ContactData) =>
      isGroup(contact) && getFolders().isFolderWriteableById(contact.folderId ?? '') && changesOf(contact);
    const ids = this.#cache.getContacts().flatMap((contact) => (isOutdated(contact) ? contact.id : []));
    const { refused } = await this.#cache.write.revise(ids, changesOf, { handles: isUncertain });
    if (![...refused.values()].some(isUncertain)) return;
    this.#changes.unshift(...changes);
    this.#due.start(RETRY_DELAY);
  }
}

/** What a group repeats of a member. */
function copiedValues({ commonName, emailAddresses = [], id }: ContactData): unknown[] {
  return [id, commonName, ...emailAddresses.map(({ address }) => address)];
}

function followedMembers(members: api.EmailAddress[], { contact, previous }: MemberChange): api.EmailAddress[] {
  if (!members.some(({ refId }) => refId === previous.id)) return members;
  return members.flatMap((member) => {
    if (member.refId !== previous.id) return member;
    return contact ? { ...followedMember(member, contact, previous), refId: contact.id } : [];
  });
}

/**
 * An address that the contact no longer has is replaced by the one in its position, unless positions may have shifted.
 */
export function followedMember(
  member: api.EmailAddress,
  contact: api.Contact,
  previous: api.Contact,
): api.EmailAddress {
  const renamed = contact.commonName ? { ...member, name: contact.commonName } : member;
  const [now, before] = [contact.emailAddresses ?? [], previous.emailAddresses ?? []];
  const isOwn = ({ address }: api.EmailAddress) => addressKey(address) === addressKey(member.address);
  if (isGroup(contact) || now.length !== before.length || now.some(isOwn)) return renamed;
  const successor = now[before.findIndex(isOwn)];
  return successor ? { ...renamed, address: successor.address } : renamed;
}
