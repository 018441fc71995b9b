/*
 * Puts the list of contacts together from a grouped virtual row view, its selection, a toolbar
 * with the sort button, and a drag zone. The store feeds both the view and the selection, and
 * after each load it also tells the sort button which order applies. Presence changes come in from
 * `people` and redraw only the rows whose first address matches.
 */
import { Filler } from '../../../ui/buttons/Separator.ts';
import { Toolbar } from '../../../ui/buttons/Toolbar.ts';
import { ListDragZone } from '../../../ui/drag/rowDrags.ts';
import { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { SortByField } from '../../common/sorting/SortByField.ts';
import { SortByFieldMenu, SortItem } from '../../common/sorting/SortByFieldMenu.ts';
import { people } from '../../frame/shell/people/people.ts';
import { tr } from '../../locale/translate.ts';
import type { ContactListStore } from '../data/ContactListStore.ts';
import type { ListedContact } from '../data/ListedContact.ts';
import { ContactSelection } from './ContactSelection.ts';
import './ContactsList.css';
import { contactRow, dragText, groupTitle } from './contactRow.ts';

/**
 * Exported because the folder list builds its drop zone with the same value.
 */
export const CONTACT_DRAG_GROUP = 'ContactFolderViewDragGroup';

/** The contacts of the open folder under their letters, with the choice of their order below. */
export class ContactsList extends AbstractItemList<ListedContact> {
  static override readonly alias: string = 'contactslist';
  static override readonly cls: string = 'itemList contactsList';

  readonly selection: ContactSelection;
  /**
   * Field initializers run right after `super()`, so the button exists when the constructor puts
   * it into the toolbar.
   */
  readonly sortByField = new SortByField({
    itemId: 'sortByField',
    iconCls: 'sort',
    menu: createContactsSortMenu(),
    sortByText: tr('Sort by:', 'common'),
  });

  constructor(store: ContactListStore) {
    // The view needs the selection before `super()` can be called, and `this` can't be used until
    // then. So a local holds it first and the field takes it over afterwards.
    const selection = new ContactSelection(store);
    const view = new RowView<ListedContact>({
      itemId: 'contactListView',
      store,
      label: tr('Contacts', 'contacts'),
      emptyText: tr('No contacts', 'contacts'),
      deferEmptyText: true,
      selection,
      isVirtual: true,
      groupTitle,
      // The order is asked for at each row, not once, so the date appears or goes when the rows
      // are drawn after a change of order.
      row: (record) => contactRow(record, store.isSortedByDate()),
    });
    super({ view });
    this.selection = selection;
    const items = [new Filler(), this.sortByField];
    this.add(new Toolbar({ itemId: 'contactsBottomToolbar', cls: 'contactsBottomToolbar', items }));
    new ListDragZone(view, { group: CONTACT_DRAG_GROUP, getDragText: ({ records }) => dragText(records) });
    this.listen(store, 'load', () => this.sortByField.setSort(store.getSortOrder()));
    // A person without an email gives an empty string, which a contact without addresses doesn't
    // match, since its first address is `undefined`.
    this.listen(people, 'update', (person) => this.#showPresenceOf(person.get('email') ?? ''));
  }

  #showPresenceOf(address: string): void {
    const view = this.getView();
    for (const node of view.getNodes()) {
      const record = view.getRecord(node);
      const first = record?.contact.emailAddresses?.[0]?.address;
      if (record && first?.toLowerCase() === address.toLowerCase()) view.onUpdate(record);
    }
  }
}

/** The orders of the list of contacts: names from A on, newest contacts first. */
export function createContactsSortMenu(): SortByFieldMenu {
  // Each value names a property of a contact, and each direction is also that order's default.
  return new SortByFieldMenu({
    items: [
      new SortItem({ text: tr('Name', 'contacts'), value: 'surName', direction: 'Asc', defaultDirection: 'Asc' }),
      new SortItem({
        text: tr('Date added', 'contacts'),
        value: 'createDate',
        direction: 'Desc',
        defaultDirection: 'Desc',
      }),
    ],
  });
}

declare global {
  interface ComponentAliases {
    contactslist: ContactsList;
  }
}
