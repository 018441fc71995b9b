/*
 * Joins a view of the mails, its selection and a pager over one store, so that all of them show
 * the same page. Opening a folder first settles the order in pager and store, then the fields the
 * rows show, and last has the store load it.
 */
import { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { tr } from '../../locale/translate.ts';
import { addAssistantToList } from '../assistant/mailAssistant.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailStore } from '../data/MailStore.ts';
import { getDateField } from '../data/mailOrder.ts';
import { getMailStore } from '../data/startMailData.ts';
import { applyFolderOrder, type MailListEvents, type MailListPanel, setUpMailList } from './MailListPanel.ts';
import { MailListView } from './MailListView.ts';
import { PagingToolbar } from './PagingToolbar.ts';

/** The mail list beside the reading view: two lines for each mail. */
export class SimpleMailList extends AbstractItemList<MailModel> implements MailListPanel {
  static override readonly alias: string = 'simplemaillist';
  static override readonly cls: string = 'itemList simpleMailList';
  declare readonly events: MailListEvents;

  readonly pager: PagingToolbar;
  readonly #view: MailListView;
  readonly #store: MailStore;

  constructor(store: MailStore = getMailStore()) {
    // Made before `super`, which needs it, and kept in the private field afterwards, because
    // `this` can't be used earlier.
    const view = new MailListView(store);
    super({ itemId: 'mailList', view });
    this.#store = store;
    this.#view = view;
    this.pager = new PagingToolbar({ itemId: 'mailListPagingToolbar', store });
    setUpMailList(this, store);
    addAssistantToList(this, store);
  }

  override getView(): MailListView {
    return this.#view;
  }

  override getSelectionModel() {
    return this.#view.selection;
  }

  setFolder(folder: Folder, mailId?: string): void {
    const date = getDateField(folder);
    const sort = applyFolderOrder(this.pager, this.#store, folder);
    // The date field also decides on the person: where mails go by `receiveDate` it is the sender,
    // otherwise the recipients.
    this.#view.setFields({ date, correspondent: date === 'receiveDate' ? 'from' : 'to' });
    // Not awaited, so the method returns before the mails are there.
    void this.#store.setFolder(folder, sort, mailId);
  }

  setEmptyText(text = tr('No messages', 'mail')): void {
    this.#view.setEmptyText(text);
  }
}

declare global {
  interface ComponentAliases {
    simplemaillist: SimpleMailList;
  }
}
