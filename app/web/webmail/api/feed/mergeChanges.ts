import type { Change } from './Change.ts';

/** Each covers those after it: a reload of the whole item includes its flags. */
const MODIFICATIONS = ['chtModified', 'chtModifiedMetadata', 'chtReadFlagChanged'];

const IMPORTANCE: Record<string, number> = {
  chtModified: 1,
  chtModifiedMetadata: 1,
  chtReadFlagChanged: 1,
  chtCreated: 2,
  chtNewMail: 2,
  chtMoved: 3,
  chtDeleted: 3,
};

/** Drops the changes to which nobody has subscribed, and merges the others into one for each item. */
export function mergeChanges(changes: readonly Change[], isSubscribed: (folderId?: string) => boolean): Change[] {
  // a change without an identifier is never merged
  const kept = new Map<string | symbol, Change>();
  const deletedFolders = new Set<string | undefined>();

  for (const change of changes) {
    if (change.isFolder && change.type === 'chtDeleted') deletedFolders.add(change.itemId);
    const key = change.itemId ?? Symbol();
    // a moved item has a new identifier; what came before is known by the former one. Of several moves each stays: it
    // may have left one list for another, or be back
    const origin = change.type === 'chtMoved' && !kept.has(key) && change.origId;
    const formerKey = origin && kept.get(origin)?.type !== 'chtMoved' ? origin : key;
    const former = kept.get(formerKey);
    if (!former) {
      if (change.isFolder || isRelevant(change, isSubscribed)) kept.set(key, change);
      continue;
    }
    const staying = whatStays(former, change);
    const messageUnread = change.messageUnread ?? former.messageUnread;
    const merged = staying && { ...staying };
    if (merged && messageUnread !== undefined) merged.messageUnread = messageUnread;
    if (merged && change.isFolder && former.type === change.type) merged.times = (former.times ?? 1) + 1;
    if (staying !== former) kept.delete(formerKey);
    if (merged) kept.set(staying === former ? formerKey : key, merged);
  }
  return [...kept.values()].flatMap((change) => {
    if (change.isFolder || !deletedFolders.has(change.parentId)) return change;
    return change.type === 'chtMoved' && change.origId ? asDeletion(change, change) : []; // it has left another folder
  });
}

function isRelevant(change: Change, isSubscribed: (folderId?: string) => boolean): boolean {
  return (
    isSubscribed(change.parentId) ||
    (change.type === 'chtMoved' && isSubscribed(change.origParentId)) ||
    (change.type === 'chtNewMail' && change.itemType === 'itMail') ||
    change.itemType === 'itCalendarInbox' ||
    change.itemType === 'itDelegation'
  );
}

/** Which of two changes of one item its listeners need; none when the item came and went meanwhile. */
function whatStays(former: Change, change: Change): Change | undefined {
  // nobody has heard of the identifier that it had in between
  if (former.type === 'chtMoved' && former.origId && change.type === 'chtDeleted') {
    return asDeletion(former, change);
  }
  const before = IMPORTANCE[former.type ?? ''] ?? 0;
  const now = IMPORTANCE[change.type ?? ''] ?? 0;
  if (now === 3 && before < 3) {
    const isNew = before === 2 || former.type === 'chtCopied';
    // a store may have read the item between its two changes; only the mail list reads its folder again
    return isNew && change.type === 'chtDeleted' && change.itemType === 'itMail' ? undefined : change;
  }
  if (now === 1 && before === 1) return coverage(change) <= coverage(former) ? change : former;
  return now > before ? change : former;
}

function coverage(change: Change): number {
  return MODIFICATIONS.indexOf(change.type ?? '');
}

function asDeletion({ origId, origParentId }: Change, change: Change): Change {
  return { ...change, type: 'chtDeleted', itemId: origId, parentId: origParentId };
}
