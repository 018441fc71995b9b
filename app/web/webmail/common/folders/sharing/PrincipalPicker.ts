/*
 * Lets the user name people for new rows of the sharing list, with one editor that is placed over
 * the name cell of the row being edited. A pick from the suggestions fills the row at once; typed
 * text goes through `#resolve`, which tries the loaded principals before it asks the server. An
 * action such as Save is kept in `#pending` until no row is being edited, looked up or without a
 * person, and `#goOn` then runs it. A failed look-up reopens the field of its row, while the
 * action goes on waiting for the mended address.
 */
import { environment } from '../../../../ui/environment.ts';
import type { MemoryList } from '../../../../ui/lists/ListData.ts';
import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import * as api from '../../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../../api/catalogue/consts.ts';
import { msg } from '../../../frame/application/Msg.ts';
import { constants } from '../../../frame/start/constants.ts';
import { translateNormalizeServerErrors } from '../../../frame/utils/errors.ts';
import { tr } from '../../../locale/translate.ts';
import { Principal } from '../../people/delegation/Principal.ts';
import { UserPrincipals } from '../../people/delegation/UserPrincipals.ts';
import { AddContactEditor } from '../../people/pickers/AddContactEditor.ts';
import { fillRow, newRow, PUBLIC_ID, type SharingRow, SORT_VALUES } from './permissions.ts';
import type { SharingList } from './SharingList.ts';

export interface PrincipalPickerEvents extends SourceEvents {
  /** Tab was pressed in the field, which floats outside the dialog. */
  tabout: [];
}

const isOwnAddress = (address: string) =>
  [constants.loginName, ...constants.userEmails].some((own) => own.toLowerCase() === address.toLowerCase());

/** Adds rows to the sharing dialog and finds out whom they name: from its list, or by asking the server. */
export class PrincipalPicker extends Source {
  declare readonly events: PrincipalPickerEvents;

  readonly #rows: MemoryList<SharingRow>;
  readonly #list: SharingList;
  readonly #principals = this.own(new UserPrincipals({ autoLoad: true }));
  readonly #editor = this.own(
    new AddContactEditor<SharingRow>({
      store: this.#principals,
      emptyText: environment.look === 'newer' ? tr('Share with', 'common') : undefined,
      validator: (text) =>
        !isOwnAddress(text.trim()) || tr("You cannot add the user as he/she is this folder's owner.", 'sharing'),
    }),
  );
  /** Runs when every row has its person. */
  #pending: (() => void) | undefined;

  constructor(rows: MemoryList<SharingRow>, list: SharingList, hasPublicLink: boolean) {
    super();
    this.#rows = rows;
    this.#list = list;
    const editor = this.#editor;
    this.#principals.on('load', () => this.#completePrincipals(hasPublicLink));
    editor.on('select', (_, principal) => {
      // A pick drops the waiting action, and `#goOn` isn't called here: after a pick the user has
      // to press Save again.
      this.#pending = undefined;
      this.#fill(editor.getEditedRecord(), principal.data);
    });
    editor.on('complete', (_, text) => void this.#resolve(editor.getEditedRecord(), text));
    editor.on('specialkey', (_, event) => {
      const row = this.#editedRow;
      if (!row || (event.key !== 'Escape' && event.key !== 'Tab')) return;
      // Both keys end here: Escape takes out the row, and Tab is left to the listener of `tabout`,
      // without the browser moving the focus.
      event.preventDefault();
      event.stopPropagation();
      if (event.key === 'Escape') this.remove(row);
      else this.fire('tabout');
    });
  }

  /** There is text that hasn't been matched with a person yet. */
  get hasText(): boolean {
    const edited = this.#editedRow;
    // The edited row is judged by what is in the field, since its person isn't set before the edit
    // ends. Thus a blank new row doesn't count as text, while a row that is being looked up does.
    const isTyped = (row: SharingRow) => (row === edited ? !this.#editor.field.isEmpty() : !row.principal);
    return this.#rows.getRange().some(isTyped);
  }

  /** A row that is being edited is finished first. */
  add(): void {
    if (!this.#editedRow) this.#append();
    else if (this.#editor.field.isEmpty()) this.#editor.focus();
    else this.whenSettled(() => this.#append());
  }

  remove(row: SharingRow): void {
    // whatever has waited for this row was meant with it
    if (!row.principal) this.#pending = undefined;
    if (row === this.#editedRow) this.#editor.cancelEdit();
    this.#rows.remove(row);
  }

  /**
   * Takes the typed address and waits for all look-ups. After an invalid text an error is shown, and `run` isn't
   * called.
   */
  whenSettled(run: () => void): void {
    const edited = this.#editedRow;
    if (edited && this.#editor.field.isEmpty()) this.remove(edited);
    // Set after the blank row has gone, because `remove` clears `#pending` for a row without a
    // person and would drop this action too.
    this.#pending = run;
    if (!this.#editedRow) {
      this.#goOn();
      return;
    }
    if (this.#editor.field.validate()) {
      // The editor's `complete` event leads to `#resolve`, whose last step runs the action that
      // was just stored.
      this.#editor.completeEdit();
      return;
    }
    this.#pending = undefined;
    this.#showError(tr('Validation error', 'sharing'), this.#editor.field.getErrors()[0]);
  }

  get #editedRow(): SharingRow | undefined {
    return (this.#editor.editing && this.#editor.getEditedRecord()) || undefined;
  }

  #append(): void {
    const row = newRow();
    // Whatever waited was meant for the list without this new row.
    this.#pending = undefined;
    this.#rows.add(row);
    this.#edit(row);
  }

  #edit(row: SharingRow): void {
    const text = row.mailAddress;
    const cell = this.#list.getNameCell(row);
    // Without a cell for the row no edit starts, and the row stays in the list without a person.
    if (cell) this.#editor.startEdit(cell, text, row);
  }

  #fill(row: SharingRow | null, principal: api.Principal): void {
    if (!row) return;
    fillRow(row, principal);
    this.#rows.changed(row);
  }

  async #resolve(row: SharingRow | null, text: string): Promise<void> {
    if (!row) return;
    this.#principals.filter();
    const isNamed = ({ data }: Principal) =>
      [data.mailAddress, data.displayName].some((name) => name.toLowerCase() === text.toLowerCase());
    // A person who is already loaded needs no request; then nothing is awaited here, and a waiting
    // action runs before `#resolve` returns.
    const known = this.#principals.getRange().find(isNamed);
    if (known) this.#fill(row, known.data);
    else await this.#lookUp(row, text);
    if (!this.destroyed) this.#goOn();
  }

  async #lookUp(row: SharingRow, email: string): Promise<void> {
    // `isLookingUp` shows the loading text in the row and also holds `#goOn` back until the answer
    // is there.
    this.#rows.changed(Object.assign(row, { mailAddress: email, isLookingUp: true }));
    const { errors, ok, result } = await api.attempt(
      api.Principals.getByEmail({ email }, { quiet: [ErrorCodeNoSuchEntity] }),
    );
    // The row can have been removed during the request; its late answer must neither fill it nor
    // open an editor for it.
    if (this.destroyed || this.#rows.indexOf(row) < 0) return;
    this.#rows.changed(Object.assign(row, { isLookingUp: false }));
    if (ok && result.principal) {
      this.#fill(row, result.principal);
      return;
    }
    // before the message box, which gives the focus back to the field
    if (!this.#editedRow) this.#edit(row);
    // Other failures show no message from here; the field is just open again with the address in
    // it.
    if (errors.some(({ code }) => code === ErrorCodeNoSuchEntity)) {
      this.#showError(tr('Cannot add access right', 'sharing'), translateNormalizeServerErrors(errors).join('\n'));
    }
  }

  #goOn(): void {
    const unnamed = this.#rows.getRange().filter(({ principal }) => !principal);
    // `#pending` is kept on this way out, so that a Save carries on once the open row has been
    // finished.
    if (this.#editedRow || unnamed.some(({ isLookingUp }) => isLookingUp)) return;
    if (unnamed.length > 0) {
      this.#edit(unnamed[0]); // its look-up has failed while another row was being edited
      return;
    }
    const run = this.#pending;
    // Cleared before the call, so that an action runs once and may itself leave another one
    // waiting.
    this.#pending = undefined;
    run?.();
  }

  #showError(title: string, text: string): void {
    msg().showError(title, text, () => this.#editor.editing && this.#editor.focus());
  }

  #completePrincipals(hasPublicLink: boolean): void {
    const store = this.#principals;
    const add = (id: string, type: api.PrincipalType, displayName: string) =>
      store.add(new Principal({ id, type, displayName, sortValue: SORT_VALUES[type] }));
    // The user's own addresses aren't offered, in line with the validator, which refuses them when
    // typed.
    store.remove(store.allRecords.filter((one) => isOwnAddress(one.get('mailAddress'))));
    // a list needs an id for each row; `fillRow` sends the empty one
    if (!constants.IS_PUBLIC_FOLDER_PER_DOMAIN) add('ptAuthUser', 'ptAuthUser', tr('Everyone from server', 'sharing'));
    if (hasPublicLink)
      add(PUBLIC_ID, 'ptAnonymous', tr('Public access', 'sharing', { t_comment: 'anybody, also without an account' }));
  }
}
