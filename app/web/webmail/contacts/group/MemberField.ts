import type * as api from '../../api/api.ts';
import { withoutName } from '../../common/addresses/typedAddresses.ts';
import { isAddressValid } from '../../common/addresses/validity.ts';
import { contactIdOf } from '../../common/people/addresses/addressRecords.ts';
import { ContactAutocomplete } from '../../common/people/pickers/ContactAutocomplete.ts';
import type { PeopleFieldEvents } from '../../common/people/pickers/PeopleCombobox.ts';
import type { Suggestion } from '../../common/people/pickers/suggestions.ts';
import type { MailAddressModel } from '../../frame/data/MailAddressModel.ts';
import { tr } from '../../locale/translate.ts';

export interface MemberFieldEvents extends PeopleFieldEvents<MailAddressModel> {
  /** The user has picked or typed these; the field is empty again. */
  members: [members: readonly api.EmailAddress[]];
}

/** Turns suggestions and typed addresses into members of a group. */
export class MemberField extends ContactAutocomplete {
  declare readonly events: MemberFieldEvents;

  constructor(labelAbove: boolean) {
    super({
      itemId: 'groupContactAutocomplete',
      label: tr('Contacts', 'contacts'),
      labelAbove,
      emptyText: tr('Add Contact', 'contacts'),
      isEmptyAllowed: true,
    });
  }

  /** Makes a member of each typed address. A wrong text stays, and marks the field. */
  addTyped(): boolean {
    const people = this.takeAddresses();
    if (people.length === 0) return false;
    this.fire(
      'members',
      people.map((person) => ({ ...person, refId: '', type: 'EmailOther' })),
    );
    return true;
  }

  protected override pick({ record }: Suggestion<MailAddressModel>): void {
    const common = { name: record.get('name') ?? '', refId: contactIdOf(record.id) };
    const { address } = withoutName({ address: record.get('mailAddress') });
    if (record.isDistributionList()) this.#add([{ ...common, type: 'RefDistributionList', address: '' }]);
    else if (isAddressValid(address)) this.#add([{ ...common, type: 'RefContact', address }]);
  }

  /**
   * Enter never saves the form from here. Tab adds the typed member and stays; without one it moves to the next field.
   */
  protected override usesKey(event: KeyboardEvent): boolean {
    if (super.usesKey(event)) return true;
    if (event.key === 'Tab' && !event.shiftKey) return this.addTyped();
    if (event.key === 'Enter') this.addTyped();
    return event.key === 'Enter';
  }

  protected override onBlur(event: FocusEvent): void {
    if (!this.highlightedRecord) this.addTyped();
    super.onBlur(event);
  }

  #add(members: readonly api.EmailAddress[]): void {
    this.collapse();
    this.reset();
    this.fire('members', members);
  }
}
