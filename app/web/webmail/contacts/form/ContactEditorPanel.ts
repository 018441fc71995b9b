/*
 * Switches between the form of a person and that of a group, and leads a contact into the one that
 * fits. Opening takes two steps: setData shows an empty, inert form under a mask, and setContact
 * later fills it, lifts the mask and gives it the focus. Both go through #show, which picks the
 * form by the contact's type. Questions about changes and resets go to the active form alone. The
 * look decides about the toolbar and about what Esc does.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { ModuleEditorToolbar } from '../../../ui/buttons/ModuleEditorToolbar.ts';
import { Component } from '../../../ui/Component.ts';
import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { EditorPanel } from '../../../ui/panel/EditorPanel.ts';
import type * as api from '../../api/api.ts';
import { isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { tr } from '../../locale/translate.ts';
import type { ListedContact } from '../data/ListedContact.ts';
import { GroupEdit } from '../group/GroupEdit.ts';
import type { AbstractContactForm } from './AbstractContactForm.ts';
import { ContactEdit } from './ContactEdit.ts';
import './ContactEditorPanel.css';

export interface ContactEditorPanelEvents extends ContainerEvents {
  /** Esc in the newer look, whose Cancel button would discard the input without a question. */
  leave: [];
}

/** The form of a person or of a group, in place of list and preview. */
export class ContactEditorPanel extends EditorPanel<ListedContact> {
  static override readonly alias: string = 'contacteditorpanel';
  static override readonly cls: string = 'editorPanel contactsEditor';
  declare readonly events: ContactEditorPanelEvents;
  declare readonly form: Container;

  readonly contactEdit = new ContactEdit();
  readonly groupEdit = new GroupEdit();

  constructor() {
    // Chosen before super(), which takes it as a part of the config; `this` can't be used until
    // then.
    const toolbar = environment.look === 'older' ? new ModuleEditorToolbar() : new ButtonBar();
    super({ toolbar, form: new Container({ itemId: 'editCt', layout: 'cards' }) });
    this.form.add(this.contactEdit);
    this.form.add(this.groupEdit);
  }

  get activeForm(): AbstractContactForm {
    // Falls back to the person's form whenever the group's is not the active card.
    return this.form.active === this.groupEdit ? this.groupEdit : this.contactEdit;
  }

  /** The form waits for its contact. */
  get isLoading(): boolean {
    // The `inert` flag that #show sets is the only record of the loading state; no separate field
    // has to be kept in step with it.
    return this.activeForm.el.inert;
  }

  /** Shows an empty form that takes no input, until `setContact` brings the complete contact. */
  override setData(record: ListedContact | undefined): void {
    // Only the type is passed on, which is enough to pick the right form while the other values
    // are still to come.
    this.#show({ type: record?.contact.type }, true);
    this.form.mask(tr('Loading…', 'common'));
  }

  setContact(contact: api.Contact): void {
    this.#show(contact, false);
    this.form.unmask();
    // Comes last, because an inert element can't take the focus, and #show has just ended that
    // state.
    this.activeForm.focus();
  }

  override isChanged(): boolean {
    return this.activeForm.isDirty();
  }

  override reset(): void {
    this.activeForm.reset();
  }

  protected override onEscKey(event: KeyboardEvent): void {
    if (environment.look === 'older') super.onEscKey(event);
    else this.fire('leave');
  }

  #show(contact: api.Contact, isLoading: boolean): void {
    // The card must be switched first, since activeForm depends on it in the lines below. The form
    // that is not active isn't touched and keeps what it held.
    this.form.setActive(isGroup(contact) ? this.groupEdit : this.contactEdit);
    this.activeForm.setData(contact);
    this.activeForm.el.inert = isLoading;
    this.form.el.scrollTop = 0;
    // The title stays blank while loading: the placeholder has no id, so titleOf would call an
    // existing contact a new one.
    if (this.toolbar instanceof ButtonBar) this.toolbar.title.el.textContent = isLoading ? '' : titleOf(contact);
  }
}

/** The newer look's buttons above the form. */
class ButtonBar extends ModuleEditorToolbar {
  static override readonly hasSaveAndCancel = false;

  /**
   * Set once super() has added the two buttons; index 0 puts the title in front of them.
   */
  readonly title = this.add(new Component({ cls: 'editorTitle' }), 0);

  constructor() {
    super({
      itemId: 'contactBtnsWrapper',
      hideCollapseFolderButton: true,
      hasOverflow: false,
      items: [
        new Button({ itemId: 'cancelContactBtnView', text: tr('Cancel', 'common') }),
        new Button({ itemId: 'saveContactBtnView', text: tr('SAVE', 'common'), isDefault: true }),
      ],
    });
  }
}

function titleOf(contact: api.Contact): string {
  // A contact without an id has not been stored yet, so it is named by its kind instead of its
  // name.
  if (contact.id) return ContactsUtils.getFullName(contact);
  return isGroup(contact) ? tr('New Group', 'contacts') : tr('New Contact', 'contacts');
}

declare global {
  interface ComponentAliases {
    contacteditorpanel: ContactEditorPanel;
  }
}
