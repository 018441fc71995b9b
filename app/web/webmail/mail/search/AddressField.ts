/*
 * Lets the user pick a person from hints and reports the choice as `pick`. The hints hand the
 * chosen text to the field, which remembers it, shows it and raises the event; the reset button
 * and an emptied input take the same path with an empty text.
 */
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { Hints } from '../../frame/search/Hints.ts';
import { Input } from '../../frame/search/Input.ts';
import { createResetButton } from '../../frame/search/SearchBox.ts';
import type { HintRecord } from '../../frame/search/searchTypes.ts';
import { isReservedWord } from '../../frame/search/searchWords.ts';
import { MAX_PEOPLE, personRow } from './hintRows.ts';

export interface AddressFieldEvents extends ComponentEvents {
  /** The name or address that was picked; empty after a reset. */
  pick: [field: AddressField, text: string];
}

/** The people that an address field of the filter panel offers. */
class AddressHints extends Hints {
  readonly #pick: (text: string) => void;

  constructor(pick: (text: string) => void) {
    super({ cls: 'addressHints' });
    this.#pick = pick;
  }

  protected fillStore(text: string): boolean {
    // No hints for a reserved word, nor for a text that matches nobody; an empty text may still
    // list people.
    if (isReservedWord(text)) return false;
    const people = MailAddressStore.getInstance().find(text, { limit: MAX_PEOPLE, isEmptyAllowed: true });
    this.setRows(people.map((person) => personRow(person)));
    return people.length > 0;
  }

  protected override onRecordAction({ search }: HintRecord): void {
    this.hide();
    // A row whose `search` is no object closes the list without a pick.
    if (typeof search === 'object') this.#pick(search.display ?? search.value);
  }
}

/** A sender or a recipient, chosen from the user's contacts. Text that was only typed is ignored. */
export class AddressField extends Component {
  static override readonly alias: string = 'addressfield';
  static override readonly cls: string = 'addressSearchField';
  declare readonly events: AddressFieldEvents;

  readonly #input = this.own(new Input({ itemId: 'addressInputSearch', anchor: this.el }));
  readonly #resetButton = this.own(
    createResetButton(() => {
      this.#pick('');
      this.focus();
    }),
  );
  /**
   * The last pick, empty for none. With "Anna" picked and "Ann" left in the input, blur brings
   * "Anna" back.
   */
  #picked = '';

  constructor({ emptyText, itemId }: { itemId: string; emptyText: string }) {
    super({ itemId });
    const input = this.#input.mount(this.el);
    this.#resetButton.mount(this.el);
    input.setEmptyText(emptyText);
    input.setHints(this.own(new AddressHints((text) => this.#pick(text))));
    input.on('change', () => {
      this.#resetButton.setVisible(!input.isEmpty);
      // Deleting the text by hand counts as a reset, but only after a pick: otherwise the listener
      // has nothing to take back.
      if (input.isEmpty && this.#picked) this.#pick('');
    });
    // the field shows what the list is filtered by
    input.field.on('blur', () => input.setValue(this.#picked));
  }

  /** Raises nothing. */
  clear(): void {
    // Emptied before the input, so that a change event from the reset finds no pick and raises
    // nothing.
    this.#picked = '';
    this.#input.reset();
  }

  override focus(): void {
    this.#input.focus();
  }

  /**
   * `#picked` comes first here too: on an empty text the change handler would otherwise see the
   * old pick and call this again.
   */
  #pick(text: string): void {
    this.#picked = text;
    this.#input.setValue(text);
    this.fire('pick', this, text);
  }
}

declare global {
  interface ComponentAliases {
    addressfield: AddressField;
  }
}
