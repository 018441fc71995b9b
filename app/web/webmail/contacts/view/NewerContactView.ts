/*
 * Shows one contact with its form in place, and decides when that form opens, follows new data or
 * is left alone. `#form` is the centre of this: `#open` is the only method that sets it, and
 * `body` draws whatever it holds. `changedForm` guards unsaved input against toggling and against
 * contacts that arrive meanwhile. Saving isn't done here: the view fires `save` with the form, and
 * `endEdit` later drops the input.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { pressedRole } from '../../../ui/panel/keys.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { createIconBar } from '../../common/items/itemToolbars.ts';
import { type ContactData, isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import type { CommandTable } from '../../frame/application/CommandTable.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import { isWriteable } from '../data/cachedContacts.ts';
import type { ListedContact } from '../data/ListedContact.ts';
import type { AbstractContactForm } from '../form/AbstractContactForm.ts';
import { ContactEdit } from '../form/ContactEdit.ts';
import { ImageUploadField } from '../form/ImageUploadField.ts';
import { GroupEdit } from '../group/GroupEdit.ts';
import { AbstractContactView } from './AbstractContactView.ts';

/** The newer look's detail view: a summary of a person with the form below it on request, or the form of a group. */
export class NewerContactView extends AbstractContactView {
  /**
   * Must be declared before `#contactEdit`, which receives it. `body` places it in the summary,
   * outside the form that it belongs to.
   */
  readonly #photo = this.own(new ImageUploadField({ itemId: 'photoChange' }));
  readonly #contactEdit = this.own(new ContactEdit({ itemId: 'previewContactEdit', photo: this.#photo }));
  readonly #groupEdit = this.own(new GroupEdit({ itemId: 'groupPreviewEdit', hasLinks: true }));
  readonly #editInfo = this.own(
    new Button({ itemId: 'formCollapseBtn', text: tr('Edit Info', 'common'), run: () => this.toggleEdit() }),
  );
  readonly #cancel = this.own(
    new Button({ itemId: 'cancelBtnView', text: tr('Cancel', 'common'), run: () => this.#discard() }),
  );
  readonly #save = this.own(
    new Button({ itemId: 'saveBtnView', text: tr('SAVE', 'common'), isDefault: true, run: () => this.#askToSave() }),
  );
  /** The form that shows, if any. */
  #form: AbstractContactForm | undefined;

  constructor(commands: CommandTable<readonly ListedContact[]>) {
    super();
    this.dock(createIconBar(commands, icons(), 'contactsPreviewToolbarIcons'), 'top');
    // Both forms live as long as the view, so they are wired once here, whether they are showing
    // or not. Enter goes through the SAVE button instead of firing `save` directly.
    for (const form of [this.#contactEdit, this.#groupEdit]) {
      form.on('change', () => this.#showButtons());
      this.listen(form.el, 'keydown', (event) => {
        if (pressedRole(event, ['Enter'])) this.#save.click(event);
      });
    }
  }

  /**
   * A form that is being saved counts too, even if it isn't dirty, so a contact that arrives
   * during the save doesn't replace what is in it.
   */
  override get changedForm(): AbstractContactForm | undefined {
    return this.#form?.isDirty() || this.#form?.isSaving ? this.#form : undefined;
  }

  /** Opens or closes the form of a person. One with unsaved input stays open. */
  toggleEdit(): void {
    if (!this.changedForm) this.#open(this.#form ? undefined : this.#contactEdit);
    // `#open` only requests a redraw. The form has to be in the page before it can take the focus,
    // so the view is drawn at once.
    this.update();
    (this.#form ?? this.#editInfo).focus(); // else what is typed would be searched for in the list
  }

  override endEdit(): void {
    // Read before the form closes, because an element that leaves the page loses the focus. For a
    // person the focus then moves to the edit button; a group's form stays open and needs no such
    // move.
    const hadFocus = this.contentEl.contains(document.activeElement);
    this.#open(this.contact && isGroup(this.contact) ? this.#groupEdit : undefined);
    if (hadFocus && !this.#form) this.#editInfo.focus();
  }

  /** Changes that others make leave an open form alone. A group's is always open, and follows while it is unchanged. */
  protected override onContactChange(contact: ContactData | undefined, previous: ContactData | undefined): void {
    // A group opens its form again with the new data each time. A person with the same id changes
    // nothing here, while another id, or no contact at all, closes the form. Unsaved input
    // prevents all of this, even for another id, until `endEdit` or a discard drops it.
    const form = contact && isGroup(contact) ? this.#groupEdit : undefined;
    if (!this.changedForm && (form || contact?.id !== previous?.id)) this.#open(form);
  }

  protected override body(contact: ContactData): Markup {
    const form = this.#form;
    const isPerson = !isGroup(contact);
    // A contact that is read-only can still have its form open, but then with the plain photo and
    // without Cancel and SAVE.
    const isEdited = form !== undefined && isWriteable(contact);
    // A function, so that the photo field and the summary are built only for a person and not for
    // a group.
    const header = () => html`<div class="contactSummary">
      ${isEdited ? child(this.#photo) : this.bigPhoto(contact)}${summary(contact)}
    </div>`;
    return html`<div class="contactSheet ${isPerson ? 'contact' : 'group'}">
      ${isPerson ? header() : nothing}
      <div class="contactEditorBtns">
        ${isPerson ? child(this.#editInfo) : html`<h2 class="first"><bdi>${ContactsUtils.getDisplayName(contact)}</bdi></h2>`}
        ${isEdited ? html`<span class="saveBtns">${child(this.#cancel)}${child(this.#save)}</span>` : nothing}
      </div>
      ${form ? child(form) : nothing}
    </div>`;
  }

  #open(form: AbstractContactForm | undefined): void {
    const { contact } = this;
    // Clears only a form that is being left. When the same form is opened again, as in `#discard`,
    // it is simply filled anew below.
    if (this.#form !== form) this.#form?.setData({}); // ends an upload
    this.#form = form;
    // Without a contact there is nothing to fill in, and the form keeps its state.
    if (form && contact) {
      form.setData(contact);
      form.setReadOnly(!isWriteable(contact));
    }
    this.#editInfo.setIconCls(form ? 'contactArrowUp' : 'contactArrowDown');
    this.requestUpdate();
  }

  /**
   * Cancel depends on changed input and SAVE on `canSave`, so a form can offer Cancel while SAVE
   * is disabled. Without a form, Cancel is hidden and SAVE disabled.
   */
  #showButtons(): void {
    this.#cancel.setVisible(this.#form?.isDirty() ?? false);
    this.#save.setDisabled(!this.#form?.canSave);
  }

  #askToSave(): void {
    if (this.#form) this.fire('save', this.#form);
  }

  #discard(): void {
    // Only an explicit `false` from the form stops the discard, and then nothing is reset or
    // fired. Otherwise the same form is filled again from the contact, which overwrites the input,
    // and `discard` is fired last.
    if (this.#form?.interrupt() === false) return;
    this.#open(this.#form);
    this.#form?.focus();
    this.fire('discard');
  }
}

/**
 * A function, so that the tooltips are translated when a view is built and not when the module
 * loads.
 */
const icons = () => [
  { itemId: 'mobileContactsArrowBack', cls: 'previewBack', iconCls: 'back', tooltip: tr('Back', 'common') },
  { itemId: 'previewNewGroup', tooltip: tr('New group', 'contacts') },
  { itemId: 'previewRemoveContact', tooltip: tr('Remove contact', 'contacts') },
  { itemId: 'previewSendContactAsAtt', tooltip: tr('Send as attachment', 'contacts') },
  {
    itemId: 'previewContactChat',
    tooltip: tr('Chat', 'contacts', { t_comment: 'a verb: open a chat with the person' }),
  },
];

/**
 * Uses only the first email address and the first phone number.
 */
function summary(contact: ContactData): Markup {
  // `||` instead of `??`, so that an empty text shows the dash just as a missing one does.
  const way = (icon: string, value: string | undefined) =>
    html`<span><span class="icon ${icon}" aria-hidden="true"></span><bdi>${shownText(value) || '-'}</bdi></span>`;
  const fact = (label: string, value: string | undefined) =>
    html`<div><dt>${label}</dt><dd><bdi>${shownText(value) || '-'}</bdi></dd></div>`;
  return html`<div class="detailViewHeader">
    <h2 class="first"><bdi>${ContactsUtils.getDisplayName(contact)}</bdi></h2>
    <div class="contactWays">
      ${way('mail', contact.emailAddresses?.[0]?.address)}${way('call', contact.phoneNumbers?.[0]?.number)}
    </div>
    <dl class="contactFacts">
      ${fact(tr('Job Title', 'contacts'), contact.profession)}
      ${fact(tr('Office', 'contacts'), ContactsUtils.getOfficeNumber(contact.postalAddresses ?? []))}
      ${fact(tr('Department', 'contacts'), contact.departmentName)}
    </dl>
  </div>`;
}
