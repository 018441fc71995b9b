import { type ContactData, isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactModel } from '../../common/people/cache/ContactModel.ts';
import { SortKeys } from './contactOrder.ts';

/** A row of the contact list, light enough to make 25,000 at once. A changed contact gets a new one. */
export class ListedContact {
  readonly id: string;
  /** As the cache held it when the row was made, so perhaps incomplete. */
  readonly contact: ContactData;
  readonly keys: SortKeys;
  /** The position in the list; a row that has left keeps the one it had. */
  index = -1;

  #model: ContactModel | undefined;

  constructor(contact: ContactData) {
    this.id = contact.id;
    this.contact = contact;
    this.keys = new SortKeys(contact);
  }

  get folderId(): string {
    return this.contact.folderId ?? '';
  }

  get isGroup(): boolean {
    return isGroup(this.contact);
  }

  get model(): ContactModel {
    return (this.#model ??= ContactModel.from(this.contact));
  }

  value(name: string): unknown {
    return this.model.value(name);
  }
}
