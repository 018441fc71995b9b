import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { perAccount } from '../world/account.ts';
import type { Call, Methods } from './call.ts';
import { eachOnly, ServerError } from './errors.ts';
import { foldersOf } from './folderRecord.ts';
import { otherMailboxes } from './folders.ts';

type Protocol = 'CalDAV' | 'ActiveSync';
type SyncFolder = ApiRecord<'SyncFolder'>;

/** What the user has chosen, by folder id. Each protocol has its own selection. */
const choicesOf = perAccount(() => ({ CalDAV: new Map<string, boolean>(), ActiveSync: new Map<string, boolean>() }));

/** Which folders phones and other clients get. */
export const syncFolders: Methods = {
  'Integration.getIPhoneSyncFolderList': (call) => ({ list: listFor(call, 'CalDAV') }),
  'Integration.setIPhoneSyncFolderList': (call, { folders }) => choose(call, 'CalDAV', folders),
  'Integration.getASyncFolderList': (call) => ({ list: listFor(call, 'ActiveSync') }),
  'Integration.setASyncFolderList': (call, { folders }) => choose(call, 'ActiveSync', folders),
};

/** CalDAV gets a flat list of calendars, tasks and contacts; ActiveSync the whole trees, under their headings. */
function listFor(call: Call, protocol: Protocol): SyncFolder[] {
  const choices = choicesOf(call.account)[protocol];
  const mailboxes = [call.account.mailbox, ...otherMailboxes(call), call.world.publicMailbox];
  const folders = mailboxes.flatMap((mailbox) => foldersOf(call, mailbox));
  // pages that don't know who is signed in use the end of the root's id as the header above the user's folders
  const ownRoot = folders[0].id;
  const named = (id?: string) => (id === ownRoot ? id?.replace(/[^/]*$/, call.account.loginName) : id);
  return folders
    .filter(({ type = '' }) => protocol === 'ActiveSync' || ['FCalendar', 'FTask', 'FContact'].includes(type))
    .map(({ id = '', parentId, name, type, subType, placeType, nestingLevel, ownerName, emailAddress, access }) => {
      const isOwn = placeType === 'FPlaceMailbox';
      // the user's standard folders always go along; what can't be read never does
      const isSelectable = type !== 'FRoot' && access !== 'FAccessListingOnly' && !(isOwn && subType !== 'FSubNone');
      const synchronize = choices.get(id) ?? (isOwn && type !== 'FRoot');
      return {
        id: named(id),
        parentId: named(parentId),
        name,
        type,
        subType,
        placeType,
        nestingLevel,
        ownerName: placeType === 'FPlacePublic' ? 'Public Folders' : ownerName,
        emailAddress,
        isSelectable,
        synchronize,
      };
    });
}

function choose(call: Call, protocol: Protocol, folders: readonly SyncFolder[]) {
  const offered = new Map(listFor(call, protocol).map((folder) => [folder.id, folder]));
  return eachOnly(folders, ({ id = '', synchronize = false }) => {
    const folder = offered.get(id);
    if (!folder) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
    if (folder.isSelectable) choicesOf(call.account)[protocol].set(id, synchronize);
  });
}
