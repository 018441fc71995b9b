import type * as api from '../../api/api.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { partStatusOf } from '../data/partStatus.ts';
import type { MergedUpdate } from './mergeUpdates.ts';

/** What waits for the user about one occurrence. The object outlives reloads and merges, and with it the typed comment. */
export class InboxEntry {
  /** The occurrence as the server had it when the entry was last paired. */
  event: api.Occurrence | undefined;
  /** The calendar that holds the event. Without one the entry isn't listed. */
  folder: Folder | undefined;
  replyComment = '';
  /** An answer or a deletion is under way. */
  isBusy = false;
  /** The revision that the user has answered from this window. */
  #answered: number | undefined;

  constructor(public update: MergedUpdate) {}

  get isCorrupted(): boolean {
    return !this.update.start || !this.update.end;
  }

  get isResponded(): boolean {
    const { event } = this;
    if (this.#answered === (this.update.seqNumber ?? 0)) return true;
    if (!event) return false;
    return event.isCancelled || partStatusOf(event.attendees ?? [], this.folder?.emailAddress) !== 'PartNotResponded';
  }

  isRequest(): boolean {
    return this.update.type === 'EUpdateRequest';
  }

  isReply(): boolean {
    return this.update.type === 'EUpdateReply';
  }

  isCancel(): boolean {
    return this.update.type === 'EUpdateCancel';
  }

  noteAnswered({ seqNumber = 0 }: MergedUpdate): void {
    this.#answered = seqNumber;
    this.replyComment = '';
  }
}
