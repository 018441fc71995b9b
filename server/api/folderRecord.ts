/*
 * Turns folders into the records that clients get, as this user sees them. A walk through the
 * roots of a mailbox makes one record for each folder the user has access to. For someone else's
 * mailbox these records are wrapped with the owner and the user's subscriptions. Names and places
 * come from the folder, while colour and checked state may come from the user's own settings.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Folder, Mailbox } from '../world/folder.ts';
import type { Call } from './call.ts';
import { delegatorsOf } from './delegation.ts';
import { subscriptionsOf } from './subscriptions.ts';

/** The folders of a mailbox that the user may see, each before what lies below it. */
export function foldersOf(call: Call, mailbox: Mailbox): ApiRecord<'Folder'>[] {
  return mailbox.roots.flatMap((root) =>
    [...root.tree()].flatMap((folder) => {
      // A hidden folder drops out alone. What lies below it is judged by itself, so a `parentId`
      // may name a folder that isn't in the list.
      const record = folderRecord(call, folder);
      return record ? [record] : [];
    }),
  );
}

export function sharedMailbox(call: Call, mailbox: Mailbox): Required<ApiRecord<'SharedMailbox'>> | undefined {
  const { subscribed } = subscriptionsOf(call.account);
  const folders = foldersOf(call, mailbox);
  // Callers leave out a mailbox in which the user sees nothing.
  if (folders.length === 0) return undefined;
  // For a mailbox asked apart the folders are held back and `isLoaded` is false, but the
  // subscribed ids are still given, which is why the folders are worked out in either case.
  return {
    principal: mailbox.owner,
    mailboxId: mailbox.id,
    isLoaded: !mailbox.isAskedApart,
    folders: mailbox.isAskedApart ? [] : folders,
    subscribedFolderIds: folders.flatMap(({ id = '' }) => (subscribed.has(id) ? [id] : [])),
  };
}

function folderRecord(call: Call, folder: Folder): ApiRecord<'Folder'> | undefined {
  const access = call.access(folder);
  if (!access) return undefined;
  const { mailbox } = folder;
  const isOwn = mailbox === call.account.mailbox;
  // With the right to list only, the user sees the folder, but its counts and size read 0.
  const isOpen = access !== 'FAccessListingOnly';
  // The user's own settings come before the folder's. A stored `false` counts too, since `??`
  // passes over nothing but null and undefined.
  const { checked, colors } = subscriptionsOf(call.account);
  return {
    id: folder.id,
    parentId: folder.parent?.id ?? '',
    name: folder.name,
    ownerName: mailbox.owner.displayName,
    emailAddress: mailbox.owner.mailAddress,
    type: folder.type,
    subType: folder.subType,
    placeType: !isOwn && folder.place === 'FPlaceMailbox' ? 'FPlacePeople' : folder.place,
    access,
    isShared: isOwn && folder.grants.length > 0,
    isDelegated: !isOwn && isDelegated(call, folder),
    nestingLevel: folder.level,
    messageCount: isOpen ? folder.items.size : 0,
    messageUnread: isOpen ? folder.unread : 0,
    messageSize: isOpen ? folder.bytes : 0,
    checked: checked.get(folder.id) ?? folder.checked,
    color: colors.get(folder.id) ?? folder.color,
    published: folder.published,
  };
}

/** The folders in which a delegate acts for the owner: the default calendar, and the Inbox if the owner agreed. */
function isDelegated({ account }: Call, { mailbox, type, subType }: Folder): boolean {
  if (!delegatorsOf(account).get(mailbox.user)) return false;
  // Folders of other types can be "FSubDefault" as well, so the calendar needs its type checked.
  return subType === 'FSubInbox' || (subType === 'FSubDefault' && type === 'FCalendar');
}
