import { changeDistributor } from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import type { MailModel } from '../data/MailModel.ts';
import { mailCache } from '../data/mailCache.ts';
import type { SaveNotice } from './Composer.ts';

/**
 * Keeps the unread count of Drafts in step with one composer's draft: every save makes the draft unread, and the change
 * feed, which drops the echoes of a window's own writes, brings the exact count later, if at all. A message window
 * doesn't change the count, since the main window gets its writes from the server.
 */
export class DraftCount {
  #draft: { id: string; folderId: string | undefined; isUnread: boolean } | undefined;

  /** `opened`: the draft that the user continues. */
  constructor(opened?: MailModel) {
    this.#draft = opened && { id: opened.id, folderId: opened.folderId, isUnread: opened.isUnread() };
  }

  saved({ folderId, id }: MailModel, { isNew, startedAt }: Pick<SaveNotice, 'isNew' | 'startedAt'>): void {
    const wasCounted = !isNew && this.#isCounted;
    this.#draft = { id, folderId: (!isNew && folderId) || getFolders().getDraftsId(), isUnread: true };
    mailCache.get(id)?.show({ isSeen: false });
    if (!wasCounted) this.#announce(false, startedAt);
  }

  /** The draft has been sent or deleted, by a request that went out at `startedAt`. */
  left(startedAt: number): void {
    if (this.#isCounted) this.#announce(true, startedAt);
    this.#draft = undefined;
  }

  /** The user may have marked it in the list meanwhile. */
  get #isCounted(): boolean {
    const draft = this.#draft;
    return draft !== undefined && (mailCache.get(draft.id)?.isUnread() ?? draft.isUnread);
  }

  #announce(isSeen: boolean, startedAt: number): void {
    const { folderId, id = '' } = this.#draft ?? {};
    // a server that sent the count before its answer has counted this write, or counts it next
    if (!folderId || windowMode.isInWindow || getFolders().isCountedSince(folderId, startedAt)) return;
    changeDistributor.fireChangeItemReadChange(id, folderId, isSeen);
  }
}
