import { changeDistributor } from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import type { MailModel } from '../data/MailModel.ts';
import { mailCache } from '../data/mailCache.ts';

/**
 * Keeps the unread count of Drafts in step with one composer's draft: every save makes the draft unread, and the change
 * feed drops the echoes of a window's own writes. A message window doesn't change the count, since the main window gets
 * its writes from the server.
 */
export class DraftCount {
  #draft: { id: string; folderId: string | undefined; isUnread: boolean } | undefined;

  /** `opened`: the draft that the user continues. */
  constructor(opened?: MailModel) {
    this.#draft = opened && { id: opened.id, folderId: opened.folderId, isUnread: opened.isUnread() };
  }

  saved({ folderId, id }: MailModel, isNew: boolean): void {
    const wasCounted = !isNew && this.#isCounted;
    this.#draft = { id, folderId: (!isNew && folderId) || getFolders().getDraftsId(), isUnread: true };
    mailCache.get(id)?.show({ isSeen: false });
    if (!wasCounted) this.#announce(false);
  }

  /** The draft has been sent or deleted. */
  left(): void {
    if (this.#isCounted) this.#announce(true);
    this.#draft = undefined;
  }

  /** The user may have marked it in the list meanwhile. */
  get #isCounted(): boolean {
    const draft = this.#draft;
    return draft !== undefined && (mailCache.get(draft.id)?.isUnread() ?? draft.isUnread);
  }

  #announce(isSeen: boolean): void {
    const { folderId, id = '' } = this.#draft ?? {};
    if (folderId && !windowMode.isInWindow) changeDistributor.fireChangeItemReadChange(id, folderId, isSeen);
  }
}
