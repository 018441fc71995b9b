import type * as api from '../../api/api.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { addressKey } from '../../common/people/cache/AddressHolders.ts';
import { type ContactData, isGroup } from '../../common/people/cache/ContactData.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import { isWriteable } from './cachedContacts.ts';

type Members = readonly api.EmailAddress[];

/** A group holds copies of its members' names and addresses. The server doesn't keep them current, so the client does. */
export class GroupRewriter {
  /** One rewrite at a time: each sends whole member lists, and must start from the result of the one before. */
  #last: Promise<void> = Promise.resolve();

  followChange(contact: ContactData, previous: api.Contact): Promise<void> {
    return this.#rewrite([contact.id], (members) =>
      members.map((member) => (member.refId === contact.id ? followedMember(member, contact, previous) : member)),
    );
  }

  async followRemoval(ids: readonly string[]): Promise<void> {
    const gone = new Set(ids);
    await this.#rewrite(ids, (members) => members.filter(({ refId = '' }) => !gone.has(refId)));
    for (const id of ids) MailAddressStore.getInstance().removeFromContactToDistributionList(id);
  }

  #rewrite(memberIds: readonly string[], change: (members: Members) => api.EmailAddress[]): Promise<void> {
    const run = async () => {
      const [addresses, cache] = [MailAddressStore.getInstance(), GlobalContactStore.getInstance()];
      await addresses.onLoaded();
      const groupIds = new Set(memberIds.flatMap((id) => addresses.getDistributionsLists(id).map((one) => one.id)));
      const patches = [...groupIds].flatMap((id) => {
        const group = cache.getContact(id);
        if (!group?.emailAddresses || !isWriteable(group)) return [];
        const emailAddresses = change(group.emailAddresses);
        return isSameDeep(emailAddresses, group.emailAddresses) ? [] : [{ id, emailAddresses }];
      });
      await cache.write.update(patches);
    };
    this.#last = this.#last.then(run, run);
    return this.#last;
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
