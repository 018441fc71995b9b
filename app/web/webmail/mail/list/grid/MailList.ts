import { Grid } from '../../../../ui/lists/Grid.ts';
import type { Folder } from '../../../common/folders/data/Folder.ts';
import { type FolderSort, sortProvider } from '../../../common/sorting/SortProvider.ts';
import { tr } from '../../../locale/translate.ts';
import type { MailModel } from '../../data/MailModel.ts';
import type { MailStore } from '../../data/MailStore.ts';
import { getDateField } from '../../data/mailOrder.ts';
import { getMailStore } from '../../data/startMailData.ts';
import { applyFolderOrder, type MailListEvents, type MailListPanel, setUpMailList } from '../MailListPanel.ts';
import { MailListView } from '../MailListView.ts';
import { PagingToolbar } from '../PagingToolbar.ts';
import { MailSortMenu } from '../sortMenus.ts';
import './MailList.css';
import { type AddressField, compactColumns, inlineColumns } from './mailColumns.ts';

export interface MailListConfig {
  store?: MailStore;
  /** One line for each mail, under headers; otherwise two lines, sorted by the pager's field. */
  itemsInline?: boolean;
  /** Under this name the widths and the order of the columns are kept. */
  stateId?: string;
}

/** The mail list in columns. Widths and order of the columns hold everywhere; sort and hidden columns, for one folder. */
export class MailList extends Grid<MailModel> implements MailListPanel {
  static override readonly alias: string = 'maillist';
  static override readonly cls: string = 'itemList grid mailList';
  declare readonly events: MailListEvents;

  readonly pager: PagingToolbar;
  readonly itemsInline: boolean;
  readonly #store: MailStore;
  #address: AddressField = 'from';

  constructor({ itemsInline = false, stateId, store = getMailStore() }: MailListConfig = {}) {
    const shownAddress = () => this.#address;
    super({
      itemId: 'mailList',
      columns: itemsInline ? inlineColumns() : compactColumns(shownAddress),
      // by index, because the rows of a virtual list are in the page in any order
      rows: (row) => new MailListView(store, { row, rowCls: (_, index) => `mailGridRow${index % 2 ? ' stripe' : ''}` }),
      hideHeaders: !itemsInline,
      stateId,
    });
    this.itemsInline = itemsInline;
    this.#store = store;
    this.el.classList.toggle('itemsInline', itemsInline);
    this.pager = new PagingToolbar({ itemId: 'mailListPagingToolbar', store, addSortField: !itemsInline });
    setUpMailList(this, store);
    this.listen(this.pager, 'beforechange', () => this.setScrollTop(0));
    this.#sortMenu?.on('switchaddress', (_, address) => {
      this.#address = address;
      this.getView().refresh();
    });
  }

  override getView(): MailListView {
    return super.getView() as MailListView; // made in the constructor
  }

  override getSelectionModel() {
    return this.getView().selection;
  }

  setFolder(folder: Folder, mailId?: string): void {
    // headers offer no quick filters, so stored ones would hide mails with no way to get them back
    const sort = this.itemsInline ? sortProvider.getSort(folder) : applyFolderOrder(this.pager, this.#store, folder);
    void this.#store.setFolder(folder, sort, mailId);
    if (this.itemsInline) this.#showColumnsOf(folder, sort);
    else {
      this.#address = sort.address === 'to' ? 'to' : 'from';
      this.#sortMenu?.setAddress(this.#address, true);
    }
    this.setScrollTop(0);
    this.el.classList.toggle('isReadOnlyFolder', folder.isReadOnlyFolder());
  }

  getHiddenColumnIds(): string[] {
    return this.columns.filter(({ hidden }) => hidden).map(({ dataIndex }) => dataIndex);
  }

  setEmptyText(text?: string): void {
    this.getView().setEmptyText(text || tr('No messages', 'mail'));
  }

  get #sortMenu(): MailSortMenu | undefined {
    const menu = this.pager.sortByField?.menu;
    return menu instanceof MailSortMenu ? menu : undefined;
  }

  /** Raises no events, so nothing of it is stored as the user's choice. */
  #showColumnsOf(folder: Folder, { columnList = [], direction, property }: FolderSort): void {
    this.getColumn('dateColumn')?.setDataIndex(getDateField(folder));
    for (const column of this.columns) {
      column.setHidden(column.config.hideable !== false && columnList.includes(column.dataIndex));
    }
    this.showSort(); // the folder's order may be one that no column shows
    this.showSort(property, direction);
  }
}

declare global {
  interface ComponentAliases {
    maillist: MailList;
  }
}
