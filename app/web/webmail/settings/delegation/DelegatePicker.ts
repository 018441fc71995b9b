/*
 * Lets the user type or pick a person for a new row of the delegates. `addRow` puts an empty row
 * into the store and lays the editor over its name cell; the editor's events then either fill that
 * row or remove it. `#row` is the link between them: it is set while a row waits for its person
 * and cleared as soon as the row is filled or dropped. An address can be judged only when the
 * users are loaded, so completing may have to wait for them.
 */
import { environment } from '../../../ui/environment.ts';
import type { Verdict } from '../../../ui/fields/BaseField.ts';
import { Source } from '../../../ui/Source.ts';
import type { Principal } from '../../common/people/delegation/Principal.ts';
import { UserPrincipals } from '../../common/people/delegation/UserPrincipals.ts';
import { AddContactEditor } from '../../common/people/pickers/AddContactEditor.ts';
import { msg } from '../../frame/application/Msg.ts';
import { constants, getMyMail } from '../../frame/start/constants.ts';
import { getLoggedUserDomain } from '../../frame/utils/ownerAddresses.ts';
import { isShortMailList } from '../../locale/mailCheck.ts';
import { tr } from '../../locale/translate.ts';
import { Delegate } from './Delegates.ts';
import type { Delegation } from './Delegation.ts';

/**
 * A missing address equals nothing, not even ''.
 */
const isSameAddress = (one: string | undefined, other: string) => one?.toLowerCase() === other.toLowerCase();

/** Adds a row to the delegates and asks for the person. However the picker ends, no row stays empty. */
export class DelegatePicker extends Source {
  readonly #page: Delegation;
  readonly #users = this.own(
    new UserPrincipals({ allowedPrincipalType: 'ptUser', excludeUser: constants.userDetails?.id }),
  );
  readonly #editor = this.own(
    new AddContactEditor({
      itemId: 'settingsAddDelegEditor',
      store: this.#users,
      validator: (text) => this.#validate(text),
    }),
  );
  #row: Delegate | undefined;

  constructor(page: Delegation) {
    super();
    this.#page = page;
    // the editor stays open until the typed address can be judged
    this.#editor.on('beforecomplete', () => {
      // Starts the load and holds the editor open. `settle` completes it again once the users are
      // there, and a failed load ends the attempt instead of repeating it.
      if (!this.#users.isLoaded) void this.settle();
      return this.#users.isLoaded;
    });
    this.#editor.on('select', (_, principal) => this.#take(principal));
    this.#editor.on('complete', (_, address) => {
      // If the person was taken, `#row` is cleared already and the next call does nothing;
      // otherwise it removes the row that stayed empty.
      this.#take(this.#userWith(address));
      this.#dropRow();
    });
    this.#editor.on('canceledit', () => this.#dropRow());
    this.#editor.on('specialkey', (_, event) => {
      // Escape ends just the picker; the event is stopped so that nothing around it reacts as
      // well.
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      this.cancel();
    });
  }

  /** The row that the picker lies on. */
  get row(): Delegate | undefined {
    return this.#row;
  }

  addRow(): void {
    // An earlier row has to be finished first. With an invalid address in it the editor stays
    // open, the warning appears and no second row is added.
    if (!this.#complete()) return;
    const row = new Delegate({ principal: { id: '', mailAddress: '', displayName: '' } });
    this.#page.delegates.add(row);
    this.#row = row;
    const cell = this.#page.delegatesList.getNameCell(row);
    // Without a cell there is nothing to lay the editor on, so the row must go at once.
    if (cell) this.#editor.startEdit(cell, '');
    else this.#dropRow();
  }

  /**
   * Before a save: takes a typed address, or removes an empty row. False when the text is invalid or the users can't be
   * loaded, which has been shown.
   */
  async settle(): Promise<boolean> {
    // An empty field is cancelled before anything is loaded, so an untouched row never makes a
    // save wait for the users.
    if (this.#editor.field.isEmpty()) this.cancel();
    return !this.#editor.editing || ((await this.#users.ensureLoaded()) && this.#complete());
  }

  cancel(): void {
    this.#editor.cancelEdit();
  }

  #complete(): boolean {
    this.#editor.completeEdit();
    const [error] = this.#editor.field.getErrors();
    // Errors matter only while the editor is still open; once it has closed, the field's state no
    // longer concerns the user.
    if (this.#editor.editing && error) showWarning(error);
    return !this.#editor.editing;
  }

  #take(user: Principal | undefined): void {
    const row = this.#row;
    if (!user || !row) return;
    const { displayName, id, mailAddress } = user.data;
    // Checked here too, because a person selected from the list need not have passed the validator
    // as typed text.
    const verdict = this.#checkIsNew(mailAddress);
    if (verdict !== true) {
      this.cancel();
      showWarning(verdict);
      return;
    }
    const inboxRights = this.#page.delegates.getInboxPermissions(id)?.access ?? null;
    const mayWrite = inboxRights === 'FAccessReadWrite' || inboxRights === 'FAccessAdmin';
    // A tick already set on the row is kept. In the older look, rights that exist on the Inbox set
    // it as well: with 'FAccessAdmin' the row starts as true there, but stays false in the newer
    // look.
    const isInboxRW = row.get('isInboxRW') || (environment.look === 'older' && mayWrite);
    row.set({ principal: { id, mailAddress, displayName }, inboxRights, isInboxRW });
    // Lets go of the row without removing it, so that a later `#dropRow` can't delete the filled
    // one.
    this.#row = undefined;
  }

  #dropRow(): void {
    if (this.#row) this.#page.delegates.remove(this.#row);
    this.#row = undefined;
  }

  #validate(address: string): Verdict {
    if (!address || !isShortMailList(address)) return true; // the field shows that itself
    // Comes before the lookup, since the users are set up without the user's own account, which
    // would be reported as not found.
    if (isSameAddress(getMyMail().address, address)) return tr('You cannot delegate to yourself.', 'delegation');
    // No verdict is possible yet; `beforecomplete` keeps the editor open until there is one.
    if (!this.#users.isLoaded) return true;
    if (this.#userWith(address)) return this.#checkIsNew(address);
    return constants.IS_PUBLIC_FOLDER_PER_DOMAIN
      ? tr('You can add user from domain %1 only.', 'sharing', { t_args: [getLoggedUserDomain()] })
      : tr('You can add user from the local server only.', 'sharing');
  }

  #checkIsNew(address: string): Verdict {
    // The row being filled doesn't match itself, as its address is still ''.
    const isDelegate = this.#page.delegates.allRecords.some((one) =>
      isSameAddress(one.get('principal').mailAddress, address),
    );
    return !isDelegate || tr('The delegation for user %1 is currently set.', 'delegation', { t_args: [address] });
  }

  #userWith(address: string): Principal | undefined {
    // This narrows the same store that the editor works on. The whole address is compared
    // afterwards, so a partial match isn't taken for the person.
    this.#users.filter({ key: address });
    return this.#users.getRange().find((user) => isSameAddress(user.get('mailAddress'), address));
  }
}

function showWarning(text: string): void {
  msg().alert(tr('Incorrect address form', 'common'), text);
}
