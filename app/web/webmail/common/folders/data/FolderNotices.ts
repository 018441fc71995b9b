import { Source } from '../../../../ui/Source.ts';
import type { Change } from '../../../api/feed/Change.ts';
import type { ChangeDistributor } from '../../../api/feed/ChangeDistributor.ts';

const LISTENER = 'globalfolderchanges';
const ITEM_TYPES = ['itMail', 'itCalendar', 'itContact', 'itTask', 'itNote'] as const;
const STRUCTURAL = new Set<unknown>(['chtCreated', 'chtDeleted', 'chtMoved', 'chtModified']);

export interface NoticeHandlers {
  /**
   * Whether a change notice reports something that the list lacks. Asked after the burst, with the number of equal
   * notices: another client may have changed a folder at the same moment as the user.
   */
  isNews(change: Change, times: number): boolean;
  count(folderId: string, unread: number): void;
  /** Other clients have added, changed or removed folders. */
  changed(): void;
}

/**
 * Handles the change notices of folders: unread counts apply at once, structural changes are debounced into one reload.
 */
export class FolderNotices extends Source {
  readonly #changes = new Map<string, { change: Change; times: number }>();
  readonly #timer = this.timer(() => this.#flush());
  readonly #quietTime: number;
  readonly #handlers: NoticeHandlers;

  constructor(feed: ChangeDistributor, quietTime: number, handlers: NoticeHandlers) {
    super();
    this.#quietTime = quietTime;
    this.#handlers = handlers;
    this.own(
      feed.setListener({
        id: LISTENER,
        isFolder: true,
        itemTypes: ITEM_TYPES,
        async: true, // setting a count raises a local notice, which must not nest in this one
        onChanges: (changes, isLocal) => {
          if (!isLocal) for (const change of changes) this.#take(change);
        },
      }),
    );
    this.own(
      feed.setStateListener({ id: LISTENER, changeTypes: ['changesMissed'], onChange: () => handlers.changed() }),
    );
  }

  #take(change: Change): void {
    const { type, itemType, itemId, messageUnread } = change;
    if (itemId === undefined) return;
    if (itemType === 'itMail' && messageUnread !== undefined) this.#handlers.count(itemId, messageUnread);
    if (!STRUCTURAL.has(type)) return;
    const key = `${type} ${itemId}`;
    const times = (this.#changes.get(key)?.times ?? 0) + (change.times ?? 1);
    this.#changes.set(key, { change, times });
    this.#timer.restart(this.#quietTime);
  }

  #flush(): void {
    const news = [...this.#changes.values()].filter(({ change, times }) => this.#handlers.isNews(change, times));
    this.#changes.clear();
    if (news.length > 0) this.#handlers.changed();
  }
}
