import type * as api from '../../../api/api.ts';
import { addressKey } from '../cache/AddressHolders.ts';
import type { ContactData } from '../cache/ContactData.ts';

/** Groups further below the expanded one than this contribute nothing. */
const MAX_DEPTH = 20;

/** Which group holds whom. Groups may hold groups, also each other. */
export class ContactGroups {
  readonly #groups = new Map<string, ContactData>();
  /** The ids of the groups that name a contact or group as a member, by that member's id. */
  readonly #holders = new Map<string, Set<string>>();
  readonly #memberAddresses = new Set<string>();

  get ids(): string[] {
    return [...this.#groups.keys()];
  }

  get(id: string): ContactData | undefined {
    return this.#groups.get(id);
  }

  set(group: ContactData): void {
    this.delete(group.id);
    this.#groups.set(group.id, group);
    for (const member of group.emailAddresses ?? []) {
      const { refId } = member;
      if (refId) this.#holders.set(refId, (this.#holders.get(refId) ?? new Set<string>()).add(group.id));
      if (!isNested(member)) this.#memberAddresses.add(addressKey(member.address));
    }
  }

  /** The groups that name the deleted one keep doing so until they are rewritten. */
  delete(id: string): void {
    for (const { refId = '' } of this.#groups.get(id)?.emailAddresses ?? []) {
      const holders = this.#holders.get(refId);
      if (holders?.delete(id) && holders.size === 0) this.#holders.delete(refId);
    }
    this.#groups.delete(id);
  }

  hasMemberAddress(key: string): boolean {
    return this.#memberAddresses.has(key);
  }

  /** These groups and all that hold one of them, directly or through others. */
  withAncestors(ids: Iterable<string>): Set<string> {
    const found = new Set(ids);
    for (const id of found) for (const holder of this.#holders.get(id) ?? []) found.add(holder);
    return found;
  }

  /** The addresses of a group, each once: its own first, then those of its nested groups in their order. */
  expand(groupId: string): api.EmailAddress[] {
    const members = new Map<string, api.EmailAddress>();
    const depths = new Map<string, number>();
    const visit = (id: string, depth: number) => {
      const known = depths.get(id);
      // only a shorter path can reach groups that the depth limit has cut off before
      if (depth > MAX_DEPTH || (known !== undefined && known <= depth)) return;
      depths.set(id, depth);
      const entries = this.#groups.get(id)?.emailAddresses ?? [];
      for (const entry of known === undefined ? entries : []) {
        const key = isNested(entry) ? '' : addressKey(entry.address);
        if (key && !members.has(key)) members.set(key, entry);
      }
      for (const entry of entries) if (isNested(entry) && entry.refId) visit(entry.refId, depth + 1);
    };
    visit(groupId, 0);
    return [...members.values()];
  }
}

function isNested({ type }: api.EmailAddress): boolean {
  return type === 'RefDistributionList';
}
