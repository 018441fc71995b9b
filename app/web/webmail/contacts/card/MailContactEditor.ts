/*
 * Lets the user edit a contact in a popover and hands the form to the save function given to the
 * constructor. The form is inert until `setData` brings the contact. Saving checks the form,
 * submits it and closes the editor only on success. Cancelling, which a press outside also does,
 * closes an unchanged form at once and otherwise asks first.
 */
import { SaveCancelToolbar } from '../../../ui/buttons/SaveCancelToolbar.ts';
import { Filler } from '../../../ui/buttons/Separator.ts';
import { FloatingPanel } from '../../../ui/floating/FloatingPanel.ts';
import { layer } from '../../../ui/floating/layer.ts';
import { query } from '../../../ui/query.ts';
import type { ContactData } from '../../common/people/cache/ContactData.ts';
import type { WriteSettings } from '../../common/people/cache/ContactWriter.ts';
import { askToSave } from '../../frame/application/askToSave.ts';
import { appUnloadHandler } from '../../frame/navigation/navigation.ts';
import { tr } from '../../locale/translate.ts';
import type { ContactForm } from '../data/settleChanges.ts';
import { ContactEdit } from '../form/ContactEdit.ts';
import './MailContactEditor.css';

/** Writes what the form holds, and gives the contact once the server has accepted it. */
export type SaveContact = (
  form: ContactForm,
  source: ContactData,
  settings?: WriteSettings,
) => Promise<ContactData | undefined>;

/** The contact form in a popover, for editing a person without leaving a mail. Only Save and Cancel close it. */
export class MailContactEditor extends FloatingPanel {
  static override readonly alias: string = 'mailcontacteditor';
  static override readonly cls: string = 'panel floatingPanel updateContactFromMail';
  static override readonly autoFocus: boolean = false;
  static override readonly handleKeys = true;

  readonly #form = this.add(new ContactEdit({ itemId: 'mailContactEditor' }));
  readonly #save: SaveContact;
  #contact: ContactData | undefined;

  /** Takes no input until `setData`. */
  constructor(save: SaveContact) {
    // `autoHide` is off because a press outside has to go through `onCancel` and its question.
    super({ autoHide: false, disablePointer: true });
    this.#save = save;
    this.el.setAttribute('aria-label', tr('Edit contact', 'mail'));
    const bar = this.dock(
      new SaveCancelToolbar({ items: [new Filler()], appendItems: true, hasIcons: false }),
      'bottom',
    );
    query('webmailbutton#btnSave', bar)?.on('click', () => void this.onSave());
    query('webmailbutton#btnCancel', bar)?.on('click', () => this.onCancel());
    this.own(layer.onPressOutside(this, () => this.onCancel()));
    // Gives false while the form has unsaved changes.
    this.own(appUnloadHandler.addListener({ onBeforeUnload: () => !this.#form.isDirty() }));
    this.#form.setData({});
    this.#form.el.inert = true;
  }

  setData(contact: ContactData): void {
    this.#contact = contact;
    // Must come before `focus`, since an inert element can't take the focus.
    this.#form.el.inert = false;
    this.#form.setData(contact);
    this.#form.focus();
  }

  async onSave(): Promise<void> {
    const contact = this.#contact;
    // Ignores a press before the contact has arrived or while a save is running.
    if (!contact || this.#form.isSaving || !(await this.#form.mayBeSaved())) return;
    // A falsy result leaves the editor open with the user's input.
    if (await this.#form.submit((settings) => this.#save(this.#form, contact, settings))) this.close();
  }

  onCancel(): void {
    // When the form refuses the interruption, the editor stays as it is.
    if (!this.#form.interrupt()) return;
    if (!this.#form.isDirty()) {
      this.close();
      return;
    }
    // With any answer other than these two, the user returns to the form.
    askToSave((answer) => {
      if (answer === 'save') void this.onSave();
      else if (answer === 'discard') this.close();
    });
  }
}

declare global {
  interface ComponentAliases {
    mailcontacteditor: MailContactEditor;
  }
}
