import { environment } from '../../../ui/environment.ts';
import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { GridEvents } from '../../../ui/lists/Grid.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { ErrorCodeFolderReindexing, ErrorCodeOperationInProgress } from '../../api/catalogue/consts.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { type FolderSort, sortProvider } from '../../common/sorting/SortProvider.ts';
import type { Operation } from '../../frame/data/Operation.ts';
import { normalizeServerErrors, translateServerError } from '../../frame/utils/errors.ts';
import { MailModel } from '../data/MailModel.ts';
import type { MailProxy } from '../data/MailProxy.ts';
import type { MailStore } from '../data/MailStore.ts';
import { getDateField } from '../data/mailOrder.ts';
import type { MailListView } from './MailListView.ts';
import type { MailRowSelectionModel } from './MailRowSelectionModel.ts';
import type { PagingToolbar } from './PagingToolbar.ts';

/** A list without columns never raises the events of columns. */
export interface MailListEvents extends GridEvents<MailModel> {
  /** The user wants to be rid of a mail. */
  removeItems: [mail: MailModel];
}

/** Either mail list, the compact one or the one in columns. Controllers find it as `#mailList`. */
export interface MailListPanel extends AbstractItemList<MailModel> {
  readonly events: MailListEvents;
  readonly pager: PagingToolbar;
  getView(): MailListView;
  getSelectionModel(): MailRowSelectionModel;
  /** Opens a folder in its own order; a mail can be named whose page is to be shown. */
  setFolder(folder: Folder, mailId?: string): void;
  /** The text of the list while it has no rows. */
  setEmptyText(text?: string): void;
  /** The fields of the columns that are hidden now. */
  getHiddenColumnIds?(): string[];
}

/** The folder is there, but can't be read for a while. */
const BUSY = [ErrorCodeFolderReindexing, ErrorCodeOperationInProgress];

/** Places a list's pager, and has the list follow the store's refills and failures. */
export function setUpMailList(list: MailListPanel, store: MailStore): void {
  const view = list.getView();
  list.setEmptyText();
  view.on('removeItems', (mail) => list.fire('removeItems', mail));

  const isNewer = environment.look === 'newer';
  list.add(list.pager, isNewer ? 0 : undefined);
  const showPager = () => list.pager.setVisible(store.getCount() > 0);
  if (!isNewer) {
    showPager();
    list.listen(store, 'datachanged', showPager);
  }

  list.listen(store, 'beforeloadrestofpage', () => view.blockRefresh(true));
  list.listen(store, 'afterloadrestofpage', () => view.blockRefresh(false));
  const proxy = MailModel.proxy as MailProxy; // the type of the record class doesn't name its own proxy
  list.listen(proxy, 'exception', (_, response, operation) => showFailure(view, store, response, operation));
}

/** Shows a folder's order and quick filters in the pager's sort fields, and gives the order to load it in. */
export function applyFolderOrder(pager: PagingToolbar, store: MailStore, folder: Folder): FolderSort {
  const date = getDateField(folder);
  const sort = sortProvider.getSort(folder);
  const { sortByDate, sortByField } = pager;
  sortByField?.setSendDateItemValue(date);
  sortByDate?.setSendDateItemValue(date);
  if (environment.look === 'newer') {
    // it offers dates only; the folder may have another order in the older look
    sort.property = date;
    sortByField?.setFilters(sortProvider.getFilters(folder));
    for (const { filterSelected, fullTextFilter, value } of sortByField?.menu.filters ?? []) {
      if (filterSelected) store.queryFilters.set(value, fullTextFilter);
      else store.queryFilters.delete(value);
    }
  }
  sortByField?.setSort(sort);
  sortByDate?.setSort(sort, true);
  return sort;
}

/** A busy folder is reported in the list only; other errors are also shown by the window. */
function showFailure(view: MailListView, store: MailStore, response: CallResponse, { action, id }: Operation): void {
  const isList = (action === 'read' && id === undefined) || action === 'readPage';
  if (!isList) return;
  const [error] = response.hasErrors(...BUSY) ? normalizeServerErrors(response.decoded?.error ?? []) : [];
  view.setErrorText(error && translateServerError(error));
  if (!error) return;
  response.stopErrorProcessing();
  store.removeAll();
}
