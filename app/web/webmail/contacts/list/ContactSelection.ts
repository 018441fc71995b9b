import { environment } from '../../../ui/environment.ts';
import { RowSelectionModel } from '../../../ui/lists/RowSelectionModel.ts';
import type { ContactListStore } from '../data/ContactListStore.ts';
import type { ListedContact } from '../data/ListedContact.ts';

/** The selection of the contact list. In both looks a neighbour takes the place of a deleted row. */
export class ContactSelection extends RowSelectionModel<ListedContact> {
  static override readonly alias: string = 'pagingselectionmodel';

  readonly #contacts: ContactListStore;

  constructor(contacts: ContactListStore) {
    super({ autoselect: true });
    this.#contacts = contacts;
  }

  /** In one step: an event for each of 25,000 rows would take many frames. */
  override selectAll(suppressEvent = false): void {
    if (this.isLocked() || this.getCount() === this.#contacts.getCount()) return;
    this.choices++;
    this.isByUser = true;
    this.replaceSelection(this.#contacts.getRange(), this.getLastFocused());
    if (!suppressEvent) this.announce();
  }

  protected override selectsFirst(): boolean {
    return environment.look === 'older';
  }

  protected override isRecordInStoreFolder(folderId: string | undefined): boolean {
    return this.#contacts.showsFolder(folderId);
  }
}
