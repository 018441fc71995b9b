/*
 * Collects the input for one person from three parts: a form of single-value fields, four lists of
 * typed rows and a photo field. The base class drives it: setData and reset lead to fill, which
 * loads the parts as unchanged, and submit leads to prepare, which waits for a running photo
 * upload before the write. A change in any part is passed on as the form's own `change` event.
 * getData gathers the changed parts for the server. Optional fields that are empty at a fill are
 * hidden, and the Add Field menu brings them back.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import type { Component } from '../../../ui/Component.ts';
import { Container, type ContainerConfig } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import type * as api from '../../api/api.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { FormMsg } from '../../frame/notices/FormMsg.ts';
import { narrow } from '../../frame/shell/narrow/narrow.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractContactForm } from './AbstractContactForm.ts';
import './ContactEdit.css';
import { onBeforeContactSave } from './ContactSaveHelper.ts';
import { createContactFields, editedFieldsOf, OPTIONAL_ITEMS } from './contactFields.ts';
import { commonNameFor, withOffice } from './contactValues.ts';
import { EditableFieldContainer } from './EditableFieldContainer.ts';
import { EMAIL_ROWS, PHONE_ROWS, POSTAL_ROWS, URL_ROWS } from './entryKinds.ts';
import { ImageUploadField } from './ImageUploadField.ts';

export interface ContactEditConfig extends ContainerConfig {
  /** A photo field outside the form, in place of its own. */
  photo?: ImageUploadField;
}

/** One for each entry of the table. */
type OptionalItems = Record<keyof typeof OPTIONAL_ITEMS, Container>;

/** The form of a person. It reads only what the user has changed, so whatever it doesn't show survives a save. */
export class ContactEdit extends AbstractContactForm {
  static override readonly alias: string = 'contactedit';
  static override readonly cls: string = 'contactEdit';

  /**
   * The initializers below build on one another and run from top to bottom: editedFields and
   * #optional read the form's fields, and the button's menu reads #optional.
   */
  readonly #form = this.own(new Form(createContactFields()));
  override readonly editedFields = editedFieldsOf(this.#form.fields);
  readonly #lists = {
    emailAddresses: new EditableFieldContainer(EMAIL_ROWS),
    phoneNumbers: new EditableFieldContainer(PHONE_ROWS),
    urls: new EditableFieldContainer(URL_ROWS),
    postalAddresses: new EditableFieldContainer(POSTAL_ROWS),
  };
  /**
   * Pairs each group of optional fields with its menu entry. The entry shows while the group is
   * hidden, and the other way round; #offerHiddenItems keeps the two in step.
   */
  readonly #optional = Object.entries(OPTIONAL_ITEMS).map(([itemId, { names, text }]) => {
    const fields = names.map((name) => this.#form.fields[name]);
    const item = new Container({ itemId, cls: `fieldLine ${itemId}`, items: fields });
    return { itemId, fields, item, entry: new MenuItem({ itemId, text: text(), run: () => this.#addField(item) }) };
  });
  readonly #addButton = new Button({
    itemId: 'addFieldBtn',
    cls: 'addButton',
    text: tr('Add Field', 'common'),
    iconCls: 'plusIcon',
    menu: new Menu({ items: this.#optional.map(({ entry }) => entry) }),
  });
  readonly #names: Container;
  readonly #body = new Container({ cls: 'contactFields' });
  readonly #photo: ImageUploadField;
  #isReadOnly = false;

  constructor({ photo, ...config }: ContactEditConfig = {}) {
    super({ itemId: 'contactEdit', ...config });
    const { firstName, surName, titleBefore, titleAfter } = this.#form.fields;
    this.#names = new Container({ cls: 'nameFields', items: [firstName, surName, titleBefore, titleAfter] });
    // A photo field from the config is not added here, so its place on the page is up to the
    // caller. The form still fills it, reads it and listens to it.
    this.#photo = photo ?? this.add(new ImageUploadField());
    this.add(this.#body);
    // The body stays empty until #arrange has run for the first time, and #arrange needs #names,
    // so this comes after both have been made.
    narrow.follow(this, (isOn) => this.#arrange(isOn));
    const changed = () => void this.fire('change');
    this.#form.on('change', changed);
    this.listen(this.#photo, 'change', changed);
    for (const list of Object.values(this.#lists)) list.on('change', changed);
    // a text that is no date leaves the value as it was, but not the verdict
    this.listen(this.el, 'input', changed);
  }

  override get canSave(): boolean {
    return this.isDirty() && this.#allFields.every((field) => field.isValid());
  }

  override setReadOnly(isReadOnly: boolean): void {
    // Remembered because fill rebuilds the rows of the lists, whose new fields must then be given
    // the same state.
    this.#isReadOnly = isReadOnly;
    this.el.classList.toggle('readOnly', isReadOnly);
    this.#photo.setReadOnly(isReadOnly);
    for (const field of this.#allFields) field.setReadOnly(isReadOnly);
    // the server's directory owns this address
    const fixed = this.loaded.isGalContact ? this.loaded.emailAddresses?.find(({ preferred }) => preferred) : undefined;
    // Has to follow the loop, which may just have unlocked these fields. The row is found by
    // object identity; that works because fill hands the list the very entries of `loaded`.
    // Without a fixed address, fieldsOf gives no fields.
    for (const field of this.#lists.emailAddresses.fieldsOf(fixed)) field.setReadOnly(true);
  }

  protected override hasChanges(): boolean {
    // A running upload counts as a change although getValue has nothing to give yet. So the form
    // can be saved at once, and prepare waits for the photo.
    if (this.#photo.isUploading || this.#photo.getValue()) return true;
    return this.#form.isDirty() || Object.values(this.#lists).some((list) => list.isDirty());
  }

  /** Marks the fields that are wrong. */
  isValid(): boolean {
    // `filter` visits all fields, so every wrong one gets its mark; `every` would stop at the
    // first.
    return this.#allFields.filter((field) => !field.validate()).length === 0;
  }

  override async mayBeSaved(): Promise<boolean> {
    // The changes lie over the loaded contact, so a name that the user hasn't touched still counts
    // as a name.
    if (this.isValid()) return onBeforeContactSave({ ...this.loaded, ...this.getData() });
    FormMsg.showInvalidFieldWarning(this.el);
    return false;
  }

  /** An emptied date or list goes out as an empty one: a missing member would leave the old value. */
  override getData(): api.Contact {
    // These three can't go out as the fields hold them: the dates must become text, and the office
    // belongs to a postal address.
    const { birthDay, anniversary, officeNumber, ...texts } = this.#form.changes;
    // A changed list is sent whole, with its unchanged entries too.
    const lists = Object.entries(this.#lists).filter(([, list]) => list.isDirty());
    const data: api.Contact = { ...texts, ...Object.fromEntries(lists.map(([name, list]) => [name, list.getValue()])) };
    if (birthDay !== undefined) data.birthDay = ContactsUtils.formatDate(birthDay ?? '');
    if (anniversary !== undefined) data.anniversary = ContactsUtils.formatDate(anniversary ?? '');
    // Replaces the postal addresses set above, if any, with the same rows plus the office. A
    // change of the office alone therefore sends the whole address list.
    if (officeNumber !== undefined)
      data.postalAddresses = withOffice(this.#lists.postalAddresses.getValue(), officeNumber);
    const photo = this.#photo.getValue();
    // The result has a commonName member even when nothing was changed, so an empty result can't
    // serve as the test for changes; hasChanges does that.
    return { ...data, ...(photo && { photo }), commonName: commonNameFor(data, this.loaded) };
  }

  override showTexts({ comment }: api.Contact): boolean {
    // Set without `initial`, unlike in fill: the text is input still to be saved, not a new
    // unchanged state.
    this.#form.fields.comment.setValue(comment);
    return true;
  }

  protected override fill(contact: api.Contact): void {
    const values: Readonly<Record<string, unknown>> = {
      ...contact,
      birthDay: ContactsUtils.parseDate(contact.birthDay),
      anniversary: ContactsUtils.parseDate(contact.anniversary),
      officeNumber: ContactsUtils.getOfficeNumber(contact.postalAddresses ?? []),
    };
    // Goes through the fields rather than the contact's members, so a missing member sets
    // undefined and clears what the contact before left there. It is silent because reset fires a
    // single `change` after the whole fill.
    for (const field of this.#form.getFields()) field.setValue(values[field.name], { initial: true, silent: true });
    this.#form.clearInvalid();
    this.#lists.emailAddresses.setValue(contact.emailAddresses);
    this.#lists.phoneNumbers.setValue(contact.phoneNumbers);
    this.#lists.urls.setValue(contact.urls);
    this.#lists.postalAddresses.setValue(contact.postalAddresses);
    this.#photo.setContact(contact);
    // Needs the values set above. One filled field shows its whole group: a contact with only an
    // anniversary gets the birthday field as well.
    for (const { fields, item } of this.#optional) item.setVisible(fields.some((field) => !field.isEmpty()));
    this.#offerHiddenItems();
    this.setReadOnly(this.#isReadOnly);
  }

  protected override prepare(isRepeated: boolean): Promise<boolean> {
    // The new upload must begin before the wait below, or the write would go out with the photo id
    // of the failed attempt.
    if (isRepeated) this.#photo.uploadAgain();
    return this.#photo.whenUploaded();
  }

  /**
   * Put together anew at each use, because rows of the lists come and go.
   */
  get #allFields() {
    return [...this.#form.getFields(), ...Object.values(this.#lists).flatMap(({ fields }) => fields)];
  }

  /** The fields stay, with their values and the focus; only their order changes. */
  #arrange(isNarrow: boolean): void {
    const { firstName, middleName, companyName, comment } = this.#form.fields;
    const { emailAddresses: mails, phoneNumbers: phones, urls, postalAddresses: postal } = this.#lists;
    const {
      profession: job,
      IMAddress: im,
      nickName: nick,
      birthdayAnniversary: dates,
      oficeDepartment: office,
      managerAssistent: staff,
      ...others
    } = Object.fromEntries(this.#optional.map(({ item, itemId }) => [itemId, item])) as OptionalItems;
    // Entries of the table that neither order below names end up just before the Add Field button,
    // so a new one can't get lost. At present the destructuring takes all six, and this is empty.
    const unplaced = Object.values<Container>(others);
    // In the newer look the middle name has no place in the body, but it is still filled and
    // compared with the rest of the form.
    const names = environment.look === 'older' ? [this.#names, middleName] : [this.#names];
    const order: Component[] = isNarrow
      ? [
          ...names,
          phones,
          postal,
          companyName,
          job,
          mails,
          urls,
          dates,
          office,
          staff,
          im,
          nick,
          ...unplaced,
          this.#addButton,
          comment,
        ]
      : [
          ...names,
          companyName,
          job,
          mails,
          phones,
          urls,
          postal,
          comment,
          im,
          nick,
          dates,
          office,
          staff,
          ...unplaced,
          this.#addButton,
        ];
    for (const item of order) this.#body.add(item);
    firstName.setLabel(isNarrow ? tr('First Name', 'contacts') : tr('First name', 'contacts'));
    this.el.classList.toggle('narrow', isNarrow);
  }

  /**
   * The order of steps matters: the menu closes first, since closing moves the focus to the
   * button, and the item must be visible before it can take the focus.
   */
  #addField(item: Container): void {
    this.#addButton.menu?.hide(); // gives the focus back to its button
    item.show();
    item.focus();
    item.el.scrollIntoView({ block: 'nearest' });
    this.#offerHiddenItems();
  }

  /**
   * Runs after each change of visibility. With only the nickname shown, the menu offers the other
   * five groups; with all six shown, the button is disabled.
   */
  #offerHiddenItems(): void {
    for (const { entry, item } of this.#optional) entry.setVisible(item.hidden);
    this.#addButton.setDisabled(this.#optional.every(({ item }) => !item.hidden));
  }
}

declare global {
  interface ComponentAliases {
    contactedit: ContactEdit;
  }
}
