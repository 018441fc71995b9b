import type { ComponentConfig } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import type { Verdict } from '../../../../ui/fields/BaseField.ts';
import { Editor, type EditorEvents } from '../../../../ui/fields/Editor.ts';
import { tr } from '../../../locale/translate.ts';
import type { Principal } from '../delegation/Principal.ts';
import type { UserPrincipals } from '../delegation/UserPrincipals.ts';
import './AddContactEditor.css';
import { type PeopleComboboxConfig, PeopleField } from './PeopleCombobox.ts';

export interface AddContactEditorEvents extends EditorEvents {
  /** The user has chosen a principal. The edit then ends as cancelled: no `complete` follows. */
  select: [picker: AddContactEditor, principal: Principal];
}

export interface AddContactEditorConfig extends ComponentConfig {
  store: UserPrincipals;
  /** False by default. */
  allowBlank?: boolean;
  validator?(text: string): Verdict;
  /** The placeholder. */
  emptyText?: string;
}

/**
 * Names the user, group or domain for a new row of a list of people. It floats over the row, and stays until a choice,
 * Enter or its owner ends the edit; Esc reaches the owner as `specialkey`. `E` is the type of the owner's rows.
 */
export class AddContactEditor<E = unknown> extends Editor {
  static override readonly alias: string = 'addcontacteditor';
  static override readonly cls: string = 'editor addContactEditor';
  declare readonly events: AddContactEditorEvents;

  readonly #store: UserPrincipals;
  #editedRecord: E | null = null;

  constructor({ allowBlank = false, emptyText, store, validator, ...config }: AddContactEditorConfig) {
    const field = new PrincipalField(store, { allowBlank, emptyText, validator });
    super({ ...config, field, cancelOnEsc: false, completeOnBlur: false, matchesWidth: true });
    this.#store = store;
    field.on('select', (_, [principal]) => this.#choose(principal));
    this.on('specialkey', (_, event) => this.#chooseByAddress(event));
  }

  override startEdit(element: HTMLElement, value = '', record: E | null = null): void {
    void this.#store.ensureLoaded();
    super.startEdit(element, value);
    // an edit that was still open has ended first, with its own record, or has refused to
    if (this.element === element) this.#editedRecord = record;
  }

  getEditedRecord(): E | null {
    return this.#editedRecord;
  }

  setEditedRecord(record: E | null): void {
    this.#editedRecord = record;
  }

  /** The user may go on elsewhere in the dialog: the picker neither ends nor takes the focus back. */
  protected override onBlur(): void {}

  #choose(principal: Principal): void {
    this.fire('select', this, principal);
    this.cancelEdit();
  }

  /** Enter with the list closed takes the principal whose whole address was typed. */
  #chooseByAddress(event: KeyboardEvent): void {
    const address = this.getValue().toLowerCase();
    if (event.key !== 'Enter' || !address || !this.field.isValid()) return;
    const principal = findPrincipals(this.#store, address).find(
      ({ data }) => data.mailAddress?.toLowerCase() === address,
    );
    if (!principal) return;
    event.preventDefault();
    event.stopPropagation(); // a dialog around it isn't meant
    this.#choose(principal);
  }
}

class PrincipalField extends PeopleField<Principal> {
  static override readonly cls: string = 'field pickerField peopleCombobox autocomplete';

  readonly #store: UserPrincipals;

  constructor(store: UserPrincipals, config: PeopleComboboxConfig) {
    const usual =
      environment.look === 'older'
        ? tr('Enter name or email', 'delegation')
        : tr('Search by name or email', 'delegation');
    const { emptyText = usual } = config;
    super({ ...config, emptyText, hideTrigger: false, minChars: 0, validateOnBlur: false });
    this.#store = store;
    this.input.ariaLabel = emptyText;
    this.listen(store, 'load', () => this.refreshSuggestions());
  }

  protected find(text: string): readonly Principal[] {
    return findPrincipals(this.#store, text);
  }
}

/** The store is the owner's own, and stays filtered until the next query. */
function findPrincipals(store: UserPrincipals, key: string): readonly Principal[] {
  store.filter({ key });
  return store.getRange();
}

declare global {
  interface ComponentAliases {
    addcontacteditor: AddContactEditor;
  }
}
