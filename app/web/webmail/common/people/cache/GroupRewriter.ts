import type * as api from '../../../api/api.ts';
import { isSameDeep } from '../../../frame/data/mapping.ts';
import { getFolders } from '../../folders/data/startFolders.ts';
import { addressKey } from './AddressHolders.ts';
import { type ContactData, isAutoCreated, isGroup } from './ContactData.ts';
import type { GlobalContactStore } from './GlobalContactStore.ts';

/** What a write has made of a contact. */
export interface MemberChange {
  /** As the groups may still know it. */
  previous: api.Contact & { id: string };
  /** None after a deletion. */
  contact?: ContactData;
}

/**
 * A group holds copies of its members' names and addresses, and names each member by its id, which a move changes. The
 * server doesn't keep them current, so the client does.
 */
export class GroupRewriter {
  /** One rewrite at a time: each sends whole member lists, and must start from the result of the one before. */
  #last: Promise<unknown> = Promise.resolve();
  readonly #cache: GlobalContactStore;

  constructor(cache: GlobalContactStore) {
    this.#cache = cache;
  }

  /** Remembered addresses don't count: one goes when a contact has it too, and then its groups keep it. */
  follow(changes: readonly MemberChange[]): void {
    const members = changes.filter(({ previous }) => !isAutoCreated(previous));
    if (members.length === 0) return;
    const rewrite = () => this.#rewrite(new Map(members.map((change) => [change.previous.id, change])));
    this.#last = this.#last.then(rewrite, rewrite);
  }

  async #rewrite(changes: ReadonlyMap<string | undefined, MemberChange>): Promise<void> {
    await this.#cache.onLoaded();
    const patches = this.#cache.getContacts().flatMap((group) => {
      const { emailAddresses: members = [], folderId = '', id } = group;
      if (!isGroup(group) || !members.some(({ refId }) => changes.has(refId))) return [];
      const emailAddresses = members.flatMap((member) => {
        const change = changes.get(member.refId);
        if (!change) return member;
        const { contact, previous } = change;
        return contact ? { ...followedMember(member, contact, previous), refId: contact.id } : [];
      });
      const isCurrent = isSameDeep(emailAddresses, members) || !getFolders().isFolderWriteableById(folderId);
      return isCurrent ? [] : [{ id, emailAddresses }];
    });
    await this.#cache.write.update(patches);
  }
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
