import { Source } from '../../../ui/Source.ts';
import { changeDistributor } from '../../api/api.ts';
import type { Change } from '../../api/feed/Change.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailStore } from '../data/MailStore.ts';
import { refreshMails } from '../data/refresh.ts';

const LISTENER = 'mailListener';
/** Orders that a mark of a mail may change. */
const ORDERS_OF_MARKS: readonly unknown[] = ['isSeen', 'isFlagged', 'priority', 'hasAttachment'];

/** Keeps the open folder's list in step with what others do there: other people, and other windows of the user. */
export class MailChanges extends Source {
  constructor(private readonly mails: MailStore) {
    super();
    changeDistributor.setListener({
      id: LISTENER,
      isFolder: false,
      itemTypes: ['itMail'],
      changeTypes: [
        'chtCreated',
        'chtCopied',
        'chtNewMail',
        'chtMoved',
        'chtDeleted',
        'chtReadFlagChanged',
        'chtModified',
        'chtModifiedMetadata',
      ],
      directChangeTypes: ['chtNewMail', 'chtDeleted'],
      async: true,
      bufferServerChanges: true,
      onBlockChanges: (changes, isLocal) => {
        // the client's own writes show already
        if (!isLocal) this.#follow(changes);
      },
    });
    this.own(() => changeDistributor.removeListener(LISTENER));
  }

  #follow(changes: readonly Change[]): void {
    const { mails } = this;
    const folderId = mails.folder?.id;
    // what a search has found stays as it was found
    if (folderId === undefined || mails.isSearchResults()) return;
    const gone = new Set<MailModel>();
    const changed = new Set<string>();
    for (const change of changes) {
      const { itemId = '', messageUnread, origId, origParentId, parentId, type } = change;
      const mail = mails.getById(itemId);
      const isLeaving =
        type === 'chtMoved' ? origParentId === folderId : type === 'chtDeleted' && parentId === folderId;
      if (isLeaving) {
        const leaving = mails.getById(origId ?? '') ?? mail;
        if (leaving) gone.add(leaving);
      } else if (parentId !== folderId) {
        // elsewhere
      } else if (type === 'chtReadFlagChanged' || type?.startsWith('chtModified')) {
        if (ORDERS_OF_MARKS.includes(mails.sorters[0]?.property)) {
          void mails.reload(true);
          return;
        }
        // the word of a moment ago may be outdated by now, so the server is asked for what it has
        const isKnown = type === 'chtReadFlagChanged' && mail?.isUnread() === Boolean(messageUnread);
        if (mail && !isKnown) changed.add(itemId);
      } else if (type !== 'chtDeleted' && !mail) {
        void mails.reload(true);
        return;
      }
    }
    if (gone.size > 0) mails.takeOut([...gone]);
    void refreshMails(changed);
  }
}
