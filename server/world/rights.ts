import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from './account.ts';
import type { Access, Folder } from './folder.ts';

const RANKS: Access[] = ['FAccessListingOnly', 'FAccessReadOnly', 'FAccessReadWrite', 'FAccessAdmin'];

/** Members of the groups of people, by the group's id. */
export type Groups = ReadonlyMap<string, ReadonlySet<string>>;

export interface Permission {
  access: Access;
  principal: ApiRecord<'Principal'>;
  inherited: boolean;
}

/** The rights on a folder. An entry of its own replaces that of the same user or group on its parents. */
export function permissionsOf(folder: Folder): Permission[] {
  const permissions = new Map<string, Permission>();
  for (let place: Folder | undefined = folder; place; place = place.parent) {
    for (const { principal, access } of place.grants) {
      const key = `${principal.type}:${principal.id}`;
      if (!permissions.has(key)) permissions.set(key, { access, principal, inherited: place !== folder });
    }
  }
  return [...permissions.values()];
}

/** What a user may do in a folder; nothing when the folder isn't there for them. */
export function accessOf(account: Account, folder: Folder, groups: Groups): Access | undefined {
  if (folder.mailbox === account.mailbox) return 'FAccessAdmin';
  const given = permissionsOf(folder).filter(({ principal }) => isOneOf(account, principal, groups));
  if (given.length > 0) return RANKS[Math.max(...given.map(({ access }) => RANKS.indexOf(access)))];
  // a folder without rights is listed if it is on the path to one with rights
  return folder.children.some((child) => accessOf(account, child, groups)) ? 'FAccessListingOnly' : undefined;
}

export const canRead = (access: Access | undefined) => access !== undefined && access !== 'FAccessListingOnly';
export const canWrite = (access: Access | undefined) => access === 'FAccessReadWrite' || access === 'FAccessAdmin';

function isOneOf(account: Account, principal: ApiRecord<'Principal'>, groups: Groups): boolean {
  switch (principal.type) {
    case 'ptUser':
      return principal.id === account.login;
    case 'ptGroup':
      return groups.get(principal.id ?? '')?.has(account.login) ?? false;
    case 'ptDomain':
      return principal.id === account.domain;
    default:
      return principal.type === 'ptAuthUser' || principal.type === 'ptAnonymous';
  }
}
