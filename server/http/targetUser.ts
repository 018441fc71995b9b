import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import { ServerError } from '../api/errors.ts';
import type { Account } from '../world/account.ts';
import type { World } from '../world/world.ts';
import type { RpcRequest } from './rpc.ts';

/** Reminders, the change feed and subscriptions are the user's own, whichever mailboxes they name. */
const ANYWHERE = /^(Alarms|Changes|Session)\.|^Folders\.[gs]etSubscri/;
/** Parameters that name what a call reads or changes. The target of a move or copy is none of them. */
const SUBJECTS = [
  'ids',
  'id',
  'itemId',
  'folderIds',
  'folderId',
  'sourceId',
  'mailboxIds',
  'mailboxId',
  'attachmentIds',
];
const MAILBOX_IN_ID = /^tavrostorage:\/\/[^/]+\/([^/]+)\/([^/]+)/;

/**
 * Plays one of several servers: it has only the mailbox of the header `Target-User`, and refuses a call that names
 * anything of another one.
 */
export function checkTargetUser(world: World, user: Account, targetUser: string | undefined, call: RpcRequest): void {
  if (ANYWHERE.test(call.method)) return;
  const target = targetUser?.toLowerCase();
  const here = (target ? world.account(target) : user)?.principal.mailAddress ?? target;
  for (const id of subjectsOf(call.params)) {
    const [, domain, login] = MAILBOX_IN_ID.exec(String(id)) ?? [];
    const owner = domain && world.mailbox(domain, login)?.owner.mailAddress;
    if (owner && owner.toLowerCase() !== here?.toLowerCase()) {
      throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
    }
  }
}

/** Of a record its id, or for a new one the folder in which it is to be made. */
function subjectsOf(params: RpcRequest['params']): unknown[] {
  return Object.entries(params).flatMap(([name, value]) => {
    if (SUBJECTS.includes(name)) return value;
    return Array.isArray(value) ? value.map((record) => record?.id || record?.folderId || record?.parentId) : [];
  });
}
