import { environment } from '../../../ui/environment.ts';
import { AbstractItemList, type ItemListEvents } from '../../../ui/lists/AbstractItemList.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { ErrorCodeFolderReindexing, ErrorCodeOperationInProgress } from '../../api/catalogue/consts.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { sortProvider } from '../../common/sorting/SortProvider.ts';
import type { Operation } from '../../frame/data/Operation.ts';
import { normalizeServerErrors, translateServerError } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import { MailModel } from '../data/MailModel.ts';
import type { MailProxy } from '../data/MailProxy.ts';
import type { MailStore } from '../data/MailStore.ts';
import { getDateField } from '../data/mailOrder.ts';
import { getMailStore } from '../data/startMailData.ts';
import { MailListView } from './MailListView.ts';
import { PagingToolbar } from './PagingToolbar.ts';

export interface SimpleMailListEvents extends ItemListEvents<MailModel> {
  /** The user wants to be rid of a mail. */
  removeItems: [mail: MailModel];
}

/** The folder is there, but can't be read for a while. */
const BUSY = [ErrorCodeFolderReindexing, ErrorCodeOperationInProgress];

/** The mail list beside the reading view: two lines for each mail. Controllers find it as `#mailList`. */
export class SimpleMailList extends AbstractItemList<MailModel> {
  static override readonly alias: string = 'simplemaillist';
  static override readonly cls: string = 'itemList simpleMailList';
  declare readonly events: SimpleMailListEvents;

  readonly pager: PagingToolbar;
  readonly #view: MailListView;
  readonly #store: MailStore;

  constructor(store: MailStore = getMailStore()) {
    const view = new MailListView(store);
    super({ itemId: 'mailList', view });
    this.#store = store;
    this.#view = view;
    this.setEmptyText();
    view.on('removeItems', (mail) => this.fire('removeItems', mail));

    const isNewer = environment.look === 'newer';
    this.pager = new PagingToolbar({ itemId: 'mailListPagingToolbar', store });
    this.add(this.pager, isNewer ? 0 : undefined);
    const showPager = () => this.pager.setVisible(store.getCount() > 0);
    if (!isNewer) {
      showPager();
      this.listen(store, 'datachanged', showPager);
    }

    this.listen(store, 'beforeloadrestofpage', () => view.blockRefresh(true));
    this.listen(store, 'afterloadrestofpage', () => view.blockRefresh(false));
    const proxy = MailModel.proxy as MailProxy; // the record class says no more of it than all do
    this.listen(proxy, 'exception', (_, response, operation) => this.#onFailure(response, operation));
  }

  override getView(): MailListView {
    return this.#view;
  }

  override getSelectionModel() {
    return this.#view.selection;
  }

  /** Opens a folder in its own order, with its quick filters; a mail can be named whose page is to be shown. */
  setFolder(folder: Folder, mailId?: string): void {
    const date = getDateField(folder);
    const sort = sortProvider.getSort(folder);
    const { sortByDate, sortByField } = this.pager;
    sortByField?.setSendDateItemValue(date);
    sortByDate?.setSendDateItemValue(date);
    if (environment.look === 'newer') {
      // it offers dates only; the folder may have another order in the older look
      sort.property = date;
      this.#setFilters(sortProvider.getFilters(folder));
    }
    this.#view.setFields({ date, correspondent: date === 'receiveDate' ? 'from' : 'to' });
    sortByField?.setSort(sort);
    sortByDate?.setSort(sort, true);
    void this.#store.setFolder(folder, sort, mailId);
  }

  /** What stands in the list while it has no rows. */
  setEmptyText(text = tr('No messages', 'mail')): void {
    this.#view.setEmptyText(text);
  }

  #setFilters(ids: readonly string[]): void {
    const { sortByField } = this.pager;
    sortByField?.setFilters(ids);
    const { queryFilters } = this.#store;
    for (const { filterSelected, fullTextFilter, value } of sortByField?.menu.filters ?? []) {
      if (filterSelected) queryFilters.set(value, fullTextFilter);
      else queryFilters.delete(value);
    }
  }

  /** A folder that is busy says so in the list only; whatever else goes wrong is told by the window as well. */
  #onFailure(response: CallResponse, { action, id }: Operation): void {
    const isList = (action === 'read' && id === undefined) || action === 'readPage';
    if (!isList) return;
    const [error] = response.hasErrors(...BUSY) ? normalizeServerErrors(response.decoded?.error ?? []) : [];
    this.#view.setErrorText(error && translateServerError(error));
    if (!error) return;
    response.stopErrorProcessing();
    this.#store.removeAll();
  }
}

declare global {
  interface ComponentAliases {
    simplemaillist: SimpleMailList;
  }
}
