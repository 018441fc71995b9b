import { type ContactData, isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactModel } from '../../common/people/cache/ContactModel.ts';
import { type SortKeys, sortKeysOf } from './contactOrder.ts';

/** A row of the contact list. It never changes: a changed contact gets a new record. */
export class ListedContact extends ContactModel {
  /** As the cache held it when the row was made, so perhaps incomplete. */
  readonly contact: ContactData;
  readonly keys: SortKeys;

  constructor(contact: ContactData) {
    super(contact as never, { raw: contact }); // the field conversions read the server's form
    this.contact = contact;
    this.keys = sortKeysOf(contact);
  }

  get folderId(): string {
    return this.contact.folderId ?? '';
  }

  get isGroup(): boolean {
    return isGroup(this.contact);
  }
}
