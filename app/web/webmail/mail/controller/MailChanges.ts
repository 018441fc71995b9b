import { Source } from '../../../ui/Source.ts';
import { changeUnasked } from '../../../ui/unasked.ts';
import { changeDistributor } from '../../api/api.ts';
import type { Change } from '../../api/feed/Change.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { getMailFolders } from '../../common/folders/data/startFolders.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailStore } from '../data/MailStore.ts';
import { mailWrites } from '../data/MailWrites.ts';
import { refreshMails } from '../data/refresh.ts';

const LISTENER = 'mailListener';
const DELEGATION_LISTENER = 'maildelegation2';
/** Orders that a mark of a mail may change. */
const ORDERS_OF_MARKS: readonly unknown[] = ['isSeen', 'isFlagged', 'priority', 'hasAttachment'];

/** Keeps the open folder's list in step with what others do there: other people, and other windows of the user. */
export class MailChanges extends Source {
  readonly #mails: MailStore;

  constructor(mails: MailStore) {
    super();
    this.#mails = mails;
    this.own(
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
        // read flags come with the folder's new count: who reads such a mail meanwhile would count it once more
        directChangeTypes: ['chtNewMail', 'chtDeleted', 'chtReadFlagChanged'],
        async: true,
        bufferServerChanges: true,
        onBlockChanges: (changes, isLocal) => {
          // the client's own writes show already
          if (!isLocal) this.#follow(changes);
        },
      }),
    );
    const reload = () => {
      if (mails.folder && !mails.isSearchResults()) void mails.followMissed();
    };
    this.own(
      changeDistributor.setStateListener({
        id: LISTENER,
        changeTypes: ['changesMissed'],
        onChange: reload,
      }),
    );
    // the rows may show the first words of encrypted mails
    this.own(certStoreStatus.onChange(() => certStoreStatus.isOpened() || reload()));
    this.own(
      changeDistributor.setListener({
        id: DELEGATION_LISTENER,
        isFolder: false,
        itemTypes: ['itDelegation'],
        changeTypes: ['chtCreated', 'chtDeleted'],
        onChanges: async ([first]) => {
          // the user acts for other people than before: other folders are open, and other addresses to write from
          void getMailFolders().reloadData();
          // only the delegation page's own notice carries the list
          const saved = first?.data?.inboundDelegation;
          const { MailFromStore } = await import('../data/MailFromStore.ts');
          MailFromStore.getInstance().resetData(Array.isArray(saved) ? saved : undefined);
        },
      }),
    );
  }

  #follow(changes: readonly Change[]): void {
    const mails = this.#mails;
    const folderId = mails.folder?.id;
    // what a search has found stays as it was found
    if (folderId === undefined || mails.isSearchResults()) return;
    const gone = new Set<MailModel>();
    const changed = new Set<string>();
    let isOld = false;
    for (const change of changes) {
      const { itemId = '', messageUnread, origId = '', origParentId, parentId, type } = change;
      const mail = mails.getById(itemId);
      if (type === 'chtMoved' ? origParentId === folderId : type === 'chtDeleted') {
        // the new id may be in the rows of the target, which stay until those of the open folder have come
        const leaving = mails.getById(origId || itemId);
        if (leaving) gone.add(leaving);
        // it stood on another page: there is one less, and perhaps every row moves up
        else isOld ||= (origParentId || parentId) === folderId && !mailWrites.isLeaving(origId || itemId);
      } else if (parentId !== folderId) {
        // something happened elsewhere
      } else if (!isModification(type)) isOld ||= mail === undefined;
      else if (ORDERS_OF_MARKS.includes(mails.sorters[0]?.property)) isOld = true;
      else if (mail && !(type === 'chtReadFlagChanged' && mail.isUnread() === Boolean(messageUnread))) {
        if (type === 'chtReadFlagChanged') {
          const state = { id: itemId, isSeen: !messageUnread };
          mailWrites.applyTo(state, nextOrder()); // the user may have changed it, too
          mail.show({ isSeen: state.isSeen });
        }
        changed.add(itemId); // the notice may be outdated by now, so the present state is read
      }
    }
    if (gone.size > 0) changeUnasked(() => mails.takeOut([...gone]));
    if (isOld) void mails.followOthers();
    else void this.#refresh(changed);
  }

  /** The server sends this notice only once, so if the mails can't be read now, the whole list is loaded again. */
  async #refresh(ids: ReadonlySet<string>): Promise<void> {
    const key = this.#mails.listKey;
    if (!(await refreshMails(ids)) && !this.#mails.destroyed && key === this.#mails.listKey)
      void this.#mails.followMissed();
  }
}

function isModification(type: Change['type']): boolean {
  return type === 'chtReadFlagChanged' || type === 'chtModified' || type === 'chtModifiedMetadata';
}
