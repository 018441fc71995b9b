/*
 * Shows and replaces the grants on a folder. Both calls go through adminOf first, so only a caller
 * with admin access gets any further. Reading adds to each permission whether its principal is a
 * delegate of the folder's owner; writing turns the given list into grants and lays them on one
 * folder or a tree of folders, with a notice before and after each change.
 */
import { ErrorCodeAccessDenied, ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from '../world/account.ts';
import type { Folder, Grant } from '../world/folder.ts';
import { permissionsOf } from '../world/rights.ts';
import type { Call, Methods } from './call.ts';
import { delegatorsOf } from './delegation.ts';
import { ServerError } from './errors.ts';

/** The rights of other users on a folder. */
export const permissions: Methods = {
  'Folders.getPermissions': (call, { folderId }) => {
    const folder = adminOf(call, folderId);
    const { accounts } = call.world;
    const owner = accounts.get(folder.mailbox.user);
    // The link is stored on the delegate's side, so the owner is looked for among the user's
    // delegators. If either has no account, the answer is no.
    const isDelegate = (user: Account | undefined) => !!owner && !!user && delegatorsOf(user).has(owner.login);
    return {
      permissions: permissionsOf(folder).map((permission) => ({
        ...permission,
        isDelegatee: isDelegate(accounts.get(permission.principal.id ?? '')),
      })),
    };
  },

  'Folders.setPermissions': (call, { folderId, permissions: given, recursive = false }) => {
    const folder = adminOf(call, folderId);
    // Entries without access and inherited ones are dropped, so of three entries with one of each
    // kind a single grant remains. The result replaces the old grants, and leaving a principal out
    // takes its rights away. An unknown principal throws here, before any folder has changed.
    const grants: Grant[] = given.flatMap(({ access, principal, inherited }) =>
      access && !inherited ? [{ access, principal: knownPrincipal(call, principal) }] : [],
    );
    const folders = recursive ? [...folder.tree()] : [folder];
    for (const changed of folders) {
      // users who lose the folder get the notice before the change, those who gain it afterwards
      call.write.folder('chtModified', changed);
      // Each folder gets an array of its own, so adding a grant to one later doesn't add it to the
      // others.
      changed.grants = [...grants];
      call.write.folder('chtModified', changed);
    }
    return {};
  },
};

/** Clients name a principal by id and type alone. One that isn't known refuses the whole list. */
function knownPrincipal({ world }: Call, { id, type }: ApiRecord<'Principal'> = {}): ApiRecord<'Principal'> {
  // These two stand for no single account, so there is nothing to look up and the record stays
  // blank.
  if (type === 'ptAuthUser' || type === 'ptAnonymous') return { id: '', type, displayName: '', mailAddress: '' };
  const users = [...world.accounts.values()].map(({ principal }) => principal);
  const rooms = [...world.common.values()].map(({ owner }) => owner);
  // Id and type must both match. The grant gets the record known here, not the name or address
  // that the client sent along.
  const known = [...users, ...rooms, ...world.directory].find((one) => one.id === id && one.type === type);
  if (!known) throw new ServerError(ErrorCodeNoSuchEntity, 'User not found.');
  return known;
}

/**
 * The folder must be readable to the caller before its access level is compared.
 */
function adminOf(call: Call, id: string): Folder {
  const folder = call.readable(id);
  if (call.access(folder) === 'FAccessAdmin') return folder;
  throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
}
