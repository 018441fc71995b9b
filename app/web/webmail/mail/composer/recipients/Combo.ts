import { splitTypedText } from '../../../common/addresses/typedAddresses.ts';
import { PeopleCombobox, type PeopleFieldEvents } from '../../../common/people/pickers/PeopleCombobox.ts';
import type { Suggestion } from '../../../common/people/pickers/suggestions.ts';
import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { type RecipientEntry, recipientsOf } from './recipients.ts';

export interface ComboEvents extends PeopleFieldEvents<MailAddressModel> {
  /** Typed text or a suggestion has become recipients. */
  recipients: [recipients: readonly RecipientEntry[]];
}

/** More characters than this at once are pasted, not typed. */
const COMBO_CHANGE_TOLERANCE = 8;

/** The place of an address field where one types. It hands on what is complete, and keeps what is no address. */
export class Combo extends PeopleCombobox {
  static override readonly alias: string = 'mailfieldcombo';
  static override readonly cls: string = 'field pickerField peopleCombobox mailaddressfield-combo';
  declare readonly events: ComboEvents;

  #lengthBefore = 0;

  constructor() {
    super({ name: 'ignore:combo', isNeverDirty: true, validateOnBlur: false });
    this.input.inputMode = 'email';
    this.on('blur', () => this.commitText());
  }

  /** The caret is before all text, and nothing is selected. */
  get isAtStart(): boolean {
    return this.input.selectionEnd === 0;
  }

  /** There are people for the typed text, also while their list is still to open. */
  get findsPeople(): boolean {
    return !this.isEmpty() && this.find(this.getRawValue().trim()).length > 0;
  }

  /** Hands on the addresses in the text; the parts that are none stay. */
  commitText(): void {
    const text = this.getRawValue();
    if (text === '') return;
    const { recipients, rest } = splitTypedText(text);
    this.setValue(rest);
    if (recipients.length === 0) return;
    this.collapse();
    this.fire('recipients', recipients);
  }

  protected override pick({ record }: Suggestion<MailAddressModel>): void {
    this.setValue('');
    const recipients = recipientsOf(record).map((entry) => ({ ...entry, address: entry.address?.toLowerCase() }));
    this.fire('recipients', recipients);
  }

  protected override showValue(value: string): void {
    super.showValue(value);
    this.#lengthBefore = value.length;
  }

  protected override onInput(event: InputEvent): void {
    super.onInput(event);
    const { length } = this.getRawValue();
    const isPasted = length - this.#lengthBefore > COMBO_CHANGE_TOLERANCE && !event.isComposing;
    this.#lengthBefore = length;
    if (isPasted) this.commitText();
  }

  protected override usesKey(event: KeyboardEvent): boolean {
    if (event.key === 'ArrowDown' && event.altKey) return false; // opens the address book
    if (event.key !== 'Enter') return super.usesKey(event);
    // Ctrl+Enter sends the mail: to the address as it is typed, never to a suggestion that only begins like it
    if (event.ctrlKey || event.metaKey) this.commitText();
    if (super.usesKey(event)) return true;
    this.commitText();
    return false;
  }
}

declare global {
  interface ComponentAliases {
    mailfieldcombo: Combo;
  }
}
