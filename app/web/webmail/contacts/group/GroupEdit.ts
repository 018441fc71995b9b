/*
 * Edits a contact group by its name and its members, and hands over only what differs from the
 * loaded contact. The member field turns picked or typed people into members and passes them to
 * the list by its members event, and the list reports its own changes back to the form. Typed text
 * that wasn't added yet counts as a change, and mayBeSaved turns it into members. It therefore has
 * to run before getData, or those people would be missing from the saved data.
 */
import type { ContainerConfig } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { keepKeyboardAway } from '../../../ui/touch/keepKeyboardAway.ts';
import type * as api from '../../api/api.ts';
import type { EditedField } from '../../common/items/EditedRecord.ts';
import { msg } from '../../frame/application/Msg.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import { FormMsg } from '../../frame/notices/FormMsg.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractContactForm } from '../form/AbstractContactForm.ts';
import { EmailAddressesView } from './EmailAddressesView.ts';
import './GroupEdit.css';
import { MemberField } from './MemberField.ts';

/** The form of a contact group: its name, a field that adds members, and the members below it. */
export class GroupEdit extends AbstractContactForm {
  static override readonly alias: string = 'groupedit';
  static override readonly cls: string = 'groupEdit';

  override readonly editedFields: readonly EditedField<api.Contact>[] = [
    { names: ['commonName'], label: tr('Group name', 'contacts') },
  ];
  readonly #name: TextField;
  readonly #newMember: MemberField;
  readonly #members: EmailAddressesView;
  /**
   * What the list gave right after loading; the members count as changed when they differ from
   * this.
   */
  #loadedMembers: readonly api.EmailAddress[] = [];

  constructor({ hasLinks, ...config }: ContainerConfig & { hasLinks?: boolean } = {}) {
    super({ itemId: 'groupEdit', ...config });
    const labelAbove = environment.look === 'newer';
    this.#name = this.add(
      new TextField({ itemId: 'groupName', label: tr('Group name', 'contacts'), labelAbove, trimValue: true }),
    );
    this.#newMember = this.add(new MemberField(labelAbove));
    this.#members = this.add(new EmailAddressesView({ itemId: 'emailAddressesView', hasLinks }));

    const changed = () => void this.fire('change');
    this.#name.on('change', changed);
    this.#newMember.on('change', changed);
    this.#newMember.on('members', (members) => this.#members.addMembers(members));
    this.#members.on('change', changed);
    // Fired when no remove button took over the focus, so the field for the next member gets it.
    this.#members.on('removed', () => {
      // elsewhere the next name would be searched for, and Delete would remove the group
      keepKeyboardAway(this.#newMember.input);
      this.#newMember.focus();
    });
  }

  override setReadOnly(isReadOnly: boolean): void {
    this.#name.setReadOnly(isReadOnly);
    this.#newMember.setVisible(!isReadOnly);
    this.#members.setReadOnly(isReadOnly);
  }

  /** Also with text that was typed but not added yet. */
  protected override hasChanges(): boolean {
    return this.#name.isDirty() || this.#newMember.isDirty() || this.#hasOtherMembers;
  }

  override async mayBeSaved(): Promise<boolean> {
    if (!this.#name.getValue()) {
      msg().show({
        title: tr('Group name is not specified', 'contacts'),
        msg: tr('You cannot create group without name', 'contacts'),
        icon: 'warning',
        buttons: 'OK',
        fn: () => this.after(0, () => this.#name.focus()),
      });
      return false;
    }
    // The empty field is checked first because addTyped also returns false when there is nothing
    // to add. When it succeeds, the new members are in the list by the time this returns, as the
    // event is handled on the way.
    if (this.#newMember.isEmpty() || this.#newMember.addTyped()) return true;
    FormMsg.showInvalidFieldWarning(this.el);
    return false;
  }

  override getData(): api.Contact {
    // A key is present only for a changed part, so an untouched form gives an empty object. The
    // members are sent as the whole list, not as a difference.
    return {
      ...(this.#name.isDirty() && { commonName: this.#name.getValue() }),
      ...(this.#hasOtherMembers && { emailAddresses: this.#members.getValue() }),
    };
  }

  protected override fill({ id, commonName, emailAddresses }: api.Contact): void {
    // Sets the value that isDirty compares with, without a change event for what the user hasn't
    // done.
    this.#name.setValue(commonName, { initial: true, silent: true });
    this.#members.setValue(emailAddresses);
    // Read back from the list and not taken from the contact, because getValue drops duplicates.
    // Compared with the raw array, a group that came with a member twice would look changed at
    // once.
    this.#loadedMembers = this.#members.getValue();
    this.#newMember.reset();
    // A new group has no id, and then no group is kept from being offered.
    this.#newMember.setExcludedDistributionListId(id);
  }

  get #hasOtherMembers(): boolean {
    // Order doesn't count: loading sorts by name and adding puts members on top, so a, b and b, a
    // are the same group. The other properties of each member are still compared.
    return !isSameDeep(inOrder(this.#members.getValue()), inOrder(this.#loadedMembers));
  }
}

function inOrder(members: readonly api.EmailAddress[]): api.EmailAddress[] {
  // Both parts are needed, as a nested group added here has no address and a typed member has no
  // refId.
  const keyOf = ({ address, refId }: api.EmailAddress) => `${address} ${refId}`;
  return members.toSorted((one, other) => (keyOf(one) < keyOf(other) ? -1 : 1));
}

declare global {
  interface ComponentAliases {
    groupedit: GroupEdit;
  }
}
