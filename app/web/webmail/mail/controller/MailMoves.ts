import type { SelectionModel } from '../../../ui/lists/SelectionModel.ts';
import { Timer } from '../../../ui/timers.ts';
import { finishRemoval } from '../../../ui/unasked.ts';
import type { Params } from '../../api/catalogue/shape.ts';
import { folderIdFromItemId } from '../../api/feed/GuidParser.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { loadMask } from '../../frame/application/LoadMask.ts';
import { msg } from '../../frame/application/Msg.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { groupBy } from '../../frame/utils/groupBy.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailStore } from '../data/MailStore.ts';
import { setPinned } from '../data/mailCache.ts';
import { sendTransfer } from '../data/mailCall.ts';
import { formatSubject } from '../data/mailTexts.ts';
import { selectionWithout } from './selectionWithout.ts';

/** What a mailbox has for the mails that people with access to its Inbox remove there. */
type SharedTarget = Params<'Mails.delegateMove'>['targetFolderType'];

/** Characters of the subjects in a question. */
const LONGEST_LIST = 200;

/** Deletes, moves and copies mails of the list. The selection moves first, then the rows leave. */
export class MailMoves {
  readonly #store: MailStore;
  readonly #selection: SelectionModel<MailModel> | undefined;
  readonly #showList: () => void;
  /** On their way to another mailbox: still in the list, but nothing to go on with. */
  readonly #going = new Set<MailModel>();
  /** Several moves may end with one answer. */
  readonly #arrival = new Timer(() => void this.#store.followOthers());

  /** A message window has no selection and no list. */
  constructor(store: MailStore, selection?: SelectionModel<MailModel>, showList = () => {}) {
    this.#store = store;
    this.#selection = selection;
    this.#showList = showList;
  }

  /**
   * Deletes mails for good where deleted ones and spam lie, and asks first if the list doesn't say that they lie there;
   * others go to the trash of the mailbox that they lie in.
   */
  async remove(chosen: readonly MailModel[]): Promise<void> {
    const folders = getFolders();
    const mails = chosen.filter((mail) => !this.#going.has(mail)); // their bins can still be pressed
    if (mails.length === 0) return;
    if (!mails.every(({ folderId = '' }) => folders.isFolderWriteableById(folderId))) {
      msg().cantBeDone(tr("Can't remove item(s)", 'mail'), tr("You don't have appropriate rights.", 'mail'));
      return;
    }
    const trashId = folders.getDeletedItemsId();
    const isGoneForGood = ({ folderId = '' }: MailModel) =>
      folderId === folders.getJunkEmailId() || folders.getById(folderId)?.subType === 'FSubDeletedItems';
    // a move to nowhere would delete for good what the user may want back
    if (trashId === undefined && !mails.every(isGoneForGood)) {
      msg().cantBeDone(tr("Can't remove item(s)", 'mail'), tr('There is no trash folder.', 'folders'));
      return;
    }
    // told apart before the first one moves, since a mail on its way counts as lying in the trash already
    const toDelete = mails.filter(isGoneForGood);
    const toTrash = mails.filter((mail) => !isGoneForGood(mail));
    const isExpected = toDelete.every(({ folderId = '' }) => this.#store.isListOf(folderId));
    if (!isExpected && !(await mayDelete(toDelete))) return;
    if (!toDelete.every(isGoneForGood)) return; // another window has put one back meanwhile
    await this.#selectOthers(mails, () =>
      Promise.all([this.#send(toDelete), this.#sendByOwner(toTrash, trashId, 'D_DeletedItems')]),
    );
  }

  /** Gives the mails that have stayed. */
  move(mails: readonly MailModel[], folderId: string): Promise<readonly MailModel[]> {
    return this.#selectOthers(mails, () => this.#send(mails, folderId));
  }

  /** The list stays as it is. */
  async copy(mails: readonly MailModel[], folderId: string): Promise<void> {
    const unread = mails.filter((mail) => mail.isUnread());
    const isCounted = countsUnread(folderId);
    const countedAt = performance.now();
    if (isCounted) count(new Map([[folderId, unread.length]]));
    const ids = mails.map(({ id }) => id);
    const sources = mails.map((mail) => mail.folderId);
    const sending = sendTransfer('Mails.copy', { ids, folder: folderId }, sources);
    const { refused } = await loadMask.during(tr('Copying messages…', 'mail'), sending);
    const missing = unread.filter((mail) => refused.has(mails.indexOf(mail)));
    if (isCounted) takeBack(new Map([[folderId, missing.length]]), countedAt);
  }

  /** Each mail goes among the spam of the mailbox that it lies in. */
  markAsSpam(mails: readonly MailModel[]): void {
    const folderId = getFolders().getJunkEmailId();
    if (folderId) void this.#selectOthers(mails, () => this.#sendByOwner(mails, folderId, 'D_JunkEmail'));
  }

  /** What lies among the spam goes back to the Inbox of that mailbox; other mails lose the mark only. */
  markAsNotSpam(mails: readonly MailModel[]): void {
    const byInbox = groupBy(mails, inboxOfSpam);
    const others = byInbox.get(undefined) ?? [];
    for (const mail of others) mail.notSpam();
    const send = () => Promise.all([...byInbox].map(([inboxId, group]) => inboxId && this.#send(group, inboxId)));
    void (others.length === 0 ? this.#selectOthers(mails, send) : send());
  }

  /** Selects what stays, before `send` lets the others leave. */
  #selectOthers<T>(leaving: readonly MailModel[], send: () => Promise<T>): Promise<T> {
    const selection = this.#selection;
    if (!selection) return send();
    return selection.duringRemoval(() => {
      const selected = selection.getSelection();
      // where a mail has the window to itself, the next one would open in its place, and be marked as read
      if (selected.some((mail) => leaving.includes(mail))) this.#showList();
      const next = selectionWithout(this.#store.records, selected, [...leaving, ...this.#going]);
      const isOther = next.length !== selected.length || next.some((mail) => !selected.includes(mail));
      // when the whole page goes, what comes in its place isn't known yet
      if (isOther && next.length > 0) selection.select(next);
      return send();
    });
  }

  /**
   * Without a folder the mails are deleted. Unread mails are added to the target's count at once, and subtracted if the
   * server refuses.
   */
  async #send(mails: readonly MailModel[], folderId?: string): Promise<readonly MailModel[]> {
    if (mails.length === 0) return [];
    const unread = new Map(mails.filter((mail) => mail.isUnread()).map((mail) => [mail, mail.folderId ?? '']));
    const changesBy = (moved: readonly MailModel[]) => {
      const counts = new Map<string, number>();
      for (const mail of moved) {
        const source = unread.get(mail) ?? '';
        counts.set(source, (counts.get(source) ?? 0) - 1);
      }
      if (folderId !== undefined && countsUnread(folderId)) {
        counts.set(folderId, (counts.get(folderId) ?? 0) + moved.length);
      }
      return counts;
    };
    const countedAt = performance.now();
    count(changesBy([...unread.keys()]));
    const staying = await (folderId === undefined
      ? this.#store.remove(mails)
      : this.#store.moveToFolder(mails, folderId));
    // a mail is marked as read before it goes to the trash, and that may have worked
    takeBack(changesBy(staying.filter((mail) => unread.has(mail) && mail.isUnread())), countedAt);
    this.#followInto(folderId);
    return staying;
  }

  /** `folderId` is the user's own folder of that type. */
  async #sendByOwner(mails: readonly MailModel[], folderId: string | undefined, type: SharedTarget): Promise<void> {
    const groups = [...byOwner(mails)];
    await Promise.all(
      groups.map(([owner, group]) =>
        owner === undefined ? this.#send(group, folderId) : this.#sendToMailboxOf(owner, group, type),
      ),
    );
  }

  /**
   * The rows stay until the server has moved the mails, because the client doesn't know that folder of the other mailbox.
   */
  async #sendToMailboxOf(owner: string, mails: readonly MailModel[], type: SharedTarget): Promise<void> {
    const ids = mails.map(({ id }) => id);
    for (const mail of mails) {
      this.#going.add(mail);
      setPinned(mail, true); // the folder may be left and opened again meanwhile
    }
    const { refused, results } = await sendTransfer(
      'Mails.delegateMove',
      { ids, targetUserEmail: owner, targetFolderType: type },
      mails.map((mail) => mail.folderId),
    );
    const gone = mails.filter((_, place) => !refused.has(place));
    const elsewhere = gone.find((mail) => !mail.stores.includes(this.#store));
    finishRemoval(() => this.#store.takeOut(gone));
    for (const mail of mails) {
      this.#going.delete(mail);
      setPinned(mail, false);
    }
    if (windowMode.isInWindow && refused.size === 0) this.#store.fire('removeDone', this.#store);
    this.#followInto(folderIdFromItemId(results[0]?.id));
    this.#followInto(elsewhere?.folderId); // the rows of a page to which the user has turned meanwhile move up
  }

  /** The list may have been read before the mails were there, and the server's notice of them is held back for a while. */
  #followInto(folderId: string | undefined): void {
    const store = this.#store;
    if (!store.folder || store.folder.id !== folderId || store.isSearchResults()) return;
    // another read would take the place of the one that opens the folder where the user has left it
    if (!store.isBeingRead) this.#arrival.restart(0);
    // that event may begin the next read, and a listener that is added during an event is called at once, without end
    else store.on('load', () => queueMicrotask(() => this.#followInto(folderId)), { once: true });
  }
}

async function mayDelete(mails: readonly MailModel[]): Promise<boolean> {
  const subjects = mails.map((mail) => formatSubject(mail.get('subject'))).join(', ');
  const answer = await msg().askUser({
    title: tr('Permanently Delete ', 'folders').trim(),
    msg: tr('Do you really want to delete %1?', 'folders', { t_args: [shownText(subjects, LONGEST_LIST)] }),
    buttons: 'YESNO',
    buttonText: { yes: tr('Delete', 'mail'), no: tr('Cancel', 'common') },
    isDestructive: true,
  });
  return answer === 'yes';
}

/** The mails by the address of the mailbox's owner. Public mails and the user's own have none. */
function byOwner(mails: readonly MailModel[]): Map<string | undefined, MailModel[]> {
  const folders = getFolders();
  const own = folders.getById(folders.getDeletedItemsId() ?? '')?.emailAddress.toLowerCase();
  return groupBy(mails, (mail) => {
    const folder = folders.getById(mail.folderId ?? '');
    const address = folder?.emailAddress.toLowerCase();
    const isOwn = !own || !address || address === own || folder?.t_isPlacePublic();
    return isOwn ? undefined : address;
  });
}

/** Nothing for a mail that isn't among the spam, or whose Inbox the user can't write to. */
function inboxOfSpam({ folderId = '' }: MailModel): string | undefined {
  const folders = getFolders();
  const junk = folders.getById(folderId);
  const [inbox] = folders.getFoldersBy(
    (folder) => folder.subType === 'FSubInbox' && folder.emailAddress === junk?.emailAddress && folder,
  );
  return junk?.subType === 'FSubJunkEmail' && inbox?.isWriteableFolder() ? inbox.id : undefined;
}

/** Mails that go to the trash or among the spam are marked as read on their way. */
function countsUnread(folderId: string): boolean {
  const folders = getFolders();
  return folderId !== folders.getDeletedItemsId() && folderId !== folders.getJunkEmailId();
}

function count(changes: ReadonlyMap<string, number>): void {
  for (const [folderId, change] of changes) if (change !== 0) getFolders().changeUnreadCount(folderId, change);
}

/** The server has refused what was counted then. */
function takeBack(changes: ReadonlyMap<string, number>, countedAt: number): void {
  for (const [folderId, change] of changes) {
    if (change !== 0) getFolders().takeBackUnreadCount(folderId, change, countedAt);
  }
}
