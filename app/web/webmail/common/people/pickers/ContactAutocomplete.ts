import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { PeopleCombobox, type PeopleComboboxConfig } from './PeopleCombobox.ts';

export interface ContactAutocompleteConfig extends PeopleComboboxConfig {
  /** Groups without members are suggested too. */
  isEmptyAllowed?: boolean;
}

/** The people field that names the members of a contact group. */
export class ContactAutocomplete extends PeopleCombobox {
  static override readonly alias: string = 't_contactautocomplete';
  static override readonly cls: string = 'field pickerField peopleCombobox autocomplete';

  readonly #isEmptyAllowed: boolean;
  #excludedId: string | undefined;

  constructor(config: ContactAutocompleteConfig = {}) {
    super(config);
    this.#isEmptyAllowed = config.isEmptyAllowed ?? false;
  }

  /** Keeps a group out of the suggestions, with all groups that contain it: it can't become its own member. */
  setExcludedDistributionListId(id?: string): void {
    if (id === this.#excludedId) return;
    this.#excludedId = id;
    this.refreshSuggestions();
  }

  protected override find(text: string): readonly MailAddressModel[] {
    return this.store.find(text, { isEmptyAllowed: this.#isEmptyAllowed, excludedId: this.#excludedId });
  }
}

declare global {
  interface ComponentAliases {
    t_contactautocomplete: ContactAutocomplete;
  }
}
