/*
 * Answers the calls that list, create, change, move, empty and delete folders, with checks of
 * rights, names and default folders before a folder is touched. Ids from the client are first
 * turned into folders that the user can see, then the helpers demand the rights that the action
 * needs. Calls with several folders handle them one by one, so that a refused one doesn't stop the
 * others. Changes to folders are reported through `call.write`, and a move to another mailbox is a
 * copy followed by a removal.
 */
import {
  ErrorCodeAccessDenied,
  ErrorCodeAlreadyExists,
  ErrorCodeNoSuchEntity,
  ErrorCodeNotPermitted,
  ErrorCodeOperationFailed,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { ServerMessage } from '../messages.ts';
import type { Folder, Mailbox } from '../world/folder.ts';
import type { Call, Methods } from './call.ts';
import { each, eachOnly, ServerError } from './errors.ts';
import { foldersOf, sharedMailbox } from './folderRecord.ts';
import { copyItem, moveItem } from './items.ts';
import { subscriptionsOf } from './subscriptions.ts';

/** The names that folders may have; the client gets the same pattern. */
export const FOLDER_NAME = '^[^/\\\\\\u0000-\\u001f]+$';
const LONGEST_NAME = 97; // bytes

/** By the kind of folder that has the name already. */
const TAKEN = {
  create: {
    FMail: 'Unable to create the folder. An email folder with the same name already exists.',
    FCalendar: 'Unable to create the folder. A calendar folder with the same name already exists.',
    FContact: 'Unable to create the folder. A contact folder with the same name already exists.',
    FTask: 'Unable to create the folder. A task folder with the same name already exists.',
    FNote: 'Unable to create the folder. A note folder with the same name already exists.',
    FRoot: 'Unable to create the folder. The folder already exists.',
  },
  rename: {
    FMail: 'Unable to rename or move the folder. An email folder with the same name already exists.',
    FCalendar: 'Unable to rename or move the folder. A calendar folder with the same name already exists.',
    FContact: 'Unable to rename or move the folder. A contact folder with the same name already exists.',
    FTask: 'Unable to rename or move the folder. A task folder with the same name already exists.',
    FNote: 'Unable to rename or move the folder. A note folder with the same name already exists.',
    FRoot: 'Unable to rename or move the folder. The destination folder already exists.',
  },
} as const;

export const folders: Methods = {
  'Folders.get': (call) => ({ list: foldersOf(call, call.account.mailbox) }),

  'Folders.getPublic': (call) => ({ list: foldersOf(call, call.world.publicMailbox) }),

  'Folders.getShared': (call, { mailboxId }) => {
    // The user's own mailbox and the public one aren't among these, so their ids are refused here.
    const mailbox = otherMailboxes(call).find(({ id }) => id === mailboxId);
    if (!mailbox) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
    return { list: foldersOf(call, mailbox) };
  },

  'Folders.getSubscribed': (call) => {
    const list = sharedMailboxes(call);
    // Only subscribed folders that the user can see count, because `sharedMailbox` picks the ids
    // from the visible ones.
    return { list: list.filter(({ subscribedFolderIds }) => subscribedFolderIds.length > 0) };
  },

  'Folders.getSharedMailboxList': (call) => ({ mailboxes: sharedMailboxes(call) }),

  'Folders.setSubscriptionList': (call, { folderIds }) => {
    // The new set replaces the old one: folders that aren't named lose their subscription, and ids
    // without a folder are dropped.
    subscriptionsOf(call.account).subscribed = new Set(folderIds.filter((id) => call.world.folder(id)));
    return {};
  },

  'Folders.create': (call, { folders: given }) =>
    each(given, (wanted, inputIndex) => {
      // Without a `parentId` the folder goes below the first root of the user's mailbox.
      const parent = parentOf(call, wanted.parentId ?? '');
      const { name = '', type = 'FMail', color = '', checked = false } = wanted;
      // "FRoot" needs a test of its own because it is a key of the table too. `hasOwn` keeps out
      // inherited names such as "toString".
      if (type === 'FRoot' || !Object.hasOwn(TAKEN.create, type))
        throw new ServerError(ErrorCodeNotPermitted, 'Unable to create the folder. Invalid folder type.');
      needName(parent, name, 'create');
      const { mailbox } = parent;
      const folder = mailbox.add(parent, { segment: mailbox.newSegment(), name, type, color, checked });
      const { subscribed } = subscriptionsOf(call.account);
      if (subscribed.has(parent.id)) subscribed.add(folder.id); // a new folder is visible at once
      call.write.folder('chtCreated', folder);
      return { inputIndex, id: folder.id, watermark: call.write.watermark };
    }),

  'Folders.set': (call, { folders: given }) => eachOnly(given, (wanted) => setFolder(call, wanted)),

  'Folders.moveByType': (call, { ids, targetId }) => {
    // Looked up once, outside the loop: a bad target fails the whole call, a bad id only its own
    // entry.
    const target = parentOf(call, targetId);
    return eachOnly(ids, (id) => {
      const folder = removable(call, id);
      // two deleted folders of one name are no reason to keep the second
      folder.name = freeName(target, folder);
      moveFolder(call, folder, target);
    });
  },

  'Folders.removeByType': (call, { ids }) => eachOnly(ids, (id) => removeFolder(call, removable(call, id))),

  'Folders.remove': (call, { ids, recursive = true }) =>
    eachOnly(ids, (id) => {
      const folder = removable(call, id);
      // A missing `recursive` counts as true, so only a client that says false is held back by
      // subfolders.
      if (!recursive && folder.children.length > 0) {
        throw new ServerError(ErrorCodeNotPermitted, 'Unable to delete the folder. The folder contains subfolders.');
      }
      removeFolder(call, folder);
    }),

  'Folders.clearToItemId': (call, { itemId }) => {
    // `itemId` is used as the id of a folder. The loop runs over a copy of the list, because
    // removing items changes the original. Subfolders aren't visited.
    for (const item of [...call.writeable(itemId).items.values()]) call.write.remove(item);
    return {};
  },

  'Folders.copyAllMessages': (call, { sourceId, destId, doMove = false }) => {
    // A move takes mails out of the source and so needs the right to write there; for a copy,
    // reading is enough.
    const source = doMove ? call.writeable(sourceId) : call.readable(sourceId);
    const target = call.writeable(destId);
    // Without this, copying a folder to itself would double its mails.
    if (source === target) return {};
    // Here nothing catches a refusal, so the first mail that is refused, for instance for want of
    // room, ends the loop.
    for (const mail of [...source.mails.values()]) (doMove ? moveItem : copyItem)(call, mail, target);
    return {};
  },
};

/** The mailboxes of other people, and of rooms and things, in which the user may see something. */
export function otherMailboxes({ account, world }: Call): Mailbox[] {
  const people = [...world.accounts.values()].filter((other) => other !== account).map((other) => other.mailbox);
  // The public mailbox is left out because it has a listing of its own.
  const common = [...world.common.values()].filter((mailbox) => mailbox !== world.publicMailbox);
  return [...people, ...common];
}

function sharedMailboxes(call: Call): Required<ApiRecord<'SharedMailbox'>>[] {
  // The empty array makes `flatMap` drop a mailbox in which the user sees nothing.
  return otherMailboxes(call).flatMap((mailbox) => sharedMailbox(call, mailbox) ?? []);
}

/** A folder that is there for the user, whatever they may do with it. */
function any(call: Call, id: string): Folder {
  const folder = call.world.folder(id);
  // A hidden folder gets the same answer as a missing one, so the client can't tell that it
  // exists.
  if (!folder || !call.access(folder)) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
  return folder;
}

/** The parent folder by its id; the roots also have names, which clients use before they know the ids. */
function placeNamed(call: Call, id: string): Folder {
  const roots = call.account.mailbox.roots;
  // Relies on the order of the roots: the first is the main one, the second the archive. If a root
  // is missing, the entry is undefined and the name is looked up as an id.
  const named = new Map([
    ['', roots[0]],
    ['#archive', roots[1]],
    ['#public', call.world.publicMailbox.roots[0]],
  ]);
  return named.get(id) ?? any(call, id);
}

/**
 * Used for a new folder and for the target of a move; both need full rights on the parent.
 */
function parentOf(call: Call, id: string): Folder {
  const parent = placeNamed(call, id);
  needAdmin(call, parent, 'Unable to create the folder. Access denied.');
  return parent;
}

/**
 * Changes a folder's name and place, and how the user sees it. Role and rights in the client's record are ignored: they
 * come from the folder's parents.
 */
function setFolder(call: Call, wanted: ApiRecord<'Folder'>): void {
  const folder = any(call, wanted.id ?? '');
  const { name = folder.name, color, checked } = wanted;
  // An absent `parentId` means that the folder stays where it is.
  const parent = wanted.parentId === undefined ? folder.parent : placeNamed(call, wanted.parentId);
  // A root has no parent and never counts as moved. Its record carries an empty `parentId`, which
  // would otherwise be read as the first root, so that sending back an unchanged record could look
  // like a move.
  const isMoved = parent !== undefined && folder.parent !== undefined && parent !== folder.parent;
  const isRenamed = name !== folder.name;
  // Colour and checked state alone need no special rights; seeing the folder is enough.
  if (isRenamed || isMoved) {
    needAdmin(call, folder, "Unable to rename the folder. You haven't appropriate rights.");
    if (folder.subType !== 'FSubNone' || !folder.parent) {
      throw new ServerError(
        ErrorCodeNotPermitted,
        isMoved
          ? 'Unable to move the folder. This is a default folder and it cannot be moved.'
          : 'Unable to rename the folder. This is a default folder and it cannot be renamed.',
      );
    }
    // A moved folder must fit among the children of its new parent, a renamed one among its
    // present siblings. The folder itself is passed along so that it doesn't clash with its own
    // name, as when "plans" becomes "Plans".
    needName(isMoved ? parentOf(call, parent.id) : folder.parent, name, 'rename', folder);
    // Must come before the move, since a copy in another mailbox takes its name from this folder.
    folder.name = name;
  }
  const isOwn = folder.mailbox === call.account.mailbox;
  if (isOwn) {
    folder.checked = checked ?? folder.checked;
    folder.color = color ?? folder.color;
  } else {
    // each user has settings of their own for other people's folders
    const own = subscriptionsOf(call.account);
    if (checked !== undefined) own.checked.set(folder.id, checked);
    if (color !== undefined) own.colors.set(folder.id, color);
  }
  // A move sends its own notices. Otherwise there is one notice, which names the user's account
  // only if nothing but their own settings for someone else's folder has changed.
  if (isMoved) moveFolder(call, folder, parent);
  else call.write.folder('chtModified', folder, isOwn || isRenamed ? undefined : call.account);
}

function needAdmin(call: Call, folder: Folder, message: ServerMessage): void {
  const access = call.access(folder);
  if (access !== 'FAccessAdmin') throw new ServerError(ErrorCodeAccessDenied, message);
}

function removable(call: Call, id: string): Folder {
  const folder = any(call, id);
  needAdmin(call, folder, "Unable to delete the folder. You haven't appropriate rights.");
  // Folders with a special role and roots stay, so callers can count on the result having a
  // parent.
  if (folder.subType !== 'FSubNone' || !folder.parent) {
    const text = 'Unable to delete the folder. This is a default folder and it cannot be removed.';
    throw new ServerError(ErrorCodeNotPermitted, text);
  }
  return folder;
}

/** In another mailbox a folder can't keep its id: it is made there anew, with all that it holds. */
function moveFolder(call: Call, folder: Folder, parent: Folder): void {
  // A folder placed inside its own branch would cut that branch off from the root.
  if (parent.isWithin(folder)) throw new ServerError(ErrorCodeNotPermitted, 'Unable to move the folder.');
  if (parent.mailbox === folder.mailbox) {
    folder.moveTo(parent);
    call.write.folder('chtModified', folder);
    return;
  }
  // The copy reads items and subfolders from the original, so the removal has to wait until it is
  // complete.
  copyFolder(call, folder, parent);
  removeFolder(call, folder);
}

function copyFolder(call: Call, { name, type, color, checked, items, children }: Folder, parent: Folder): void {
  // The segment comes from the target mailbox, as it must be new there.
  const segment = parent.mailbox.newSegment();
  const copy = parent.mailbox.add(parent, { segment, name, type, color, checked });
  for (const item of items.values()) copy.add(item, call.write.watermark);
  call.write.folder('chtCreated', copy);
  // Subfolders follow once their parent's copy exists and has been reported.
  for (const child of children) copyFolder(call, child, copy);
}

function removeFolder(call: Call, folder: Folder): void {
  // `tree` gives a folder before its subfolders; reversed, the deepest are reported first and no
  // notice speaks of a folder whose parent is already gone. The notices are written while the
  // branch is still in place.
  for (const gone of [...folder.tree()].reverse()) call.write.folder('chtDeleted', gone);
  folder.remove();
}

function needName(parent: Folder, name: string, action: 'create' | 'rename', self?: Folder): void {
  // Chooses the text by action and always throws, so the checks below run in order and the first
  // that fails decides the message.
  const refuse = (creating: ServerMessage, renaming: ServerMessage, ...values: string[]): never => {
    throw new ServerError(ErrorCodeOperationFailed, action === 'create' ? creating : renaming, ...values);
  };
  // Trimming serves just this test; spaces around a name are kept when it is stored.
  if (name.trim() === '') {
    const text = 'Unable to rename the folder. Name "%1" is not allowed.';
    refuse('Unable to create the folder. Folder name is missing.', text, name);
  }
  if (!new RegExp(FOLDER_NAME).test(name)) {
    const text = 'Unable to rename the folder. Name "%1" is not allowed.';
    refuse('Unable to create the folder. Wrong characters found.', text, name);
  }
  // Counts UTF-8 bytes, not characters: 97 plain letters fit, but 49 letters "é" make 98 bytes and
  // are refused.
  if (Buffer.byteLength(name) > LONGEST_NAME) {
    refuse(
      'Unable to create the folder. The maximum length of folder name was exceeded.',
      'Unable to rename the folder. The maximum length of folder name was exceeded.',
    );
  }
  // The kind of folder doesn't matter: a calendar "Plans" also blocks an email folder "plans"
  // below the same parent.
  const taken = parent.children.find((child) => child !== self && isSameName(child.name, name));
  if (taken) throw new ServerError(ErrorCodeAlreadyExists, TAKEN[action][taken.type]);
}

function freeName(parent: Folder, folder: Folder): string {
  let name = folder.name;
  const isTaken = () => parent.children.some((child) => child !== folder && isSameName(child.name, name));
  // The number is added to the original name each time. If "Plans" and "Plans (2)" are taken, the
  // result is "Plans (3)", not "Plans (2) (3)". A name that is free comes back unchanged.
  for (let count = 2; isTaken(); count++) name = `${folder.name} (${count})`;
  return name;
}

const isSameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();
