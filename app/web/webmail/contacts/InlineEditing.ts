import type { ContactData } from '../common/people/cache/ContactData.ts';
import { askToSave } from '../frame/application/askToSave.ts';
import type { Contacts } from './Contacts.ts';
import type { ContactListStore } from './data/ContactListStore.ts';
import type { ListedContact } from './data/ListedContact.ts';
import type { AbstractContactForm } from './form/AbstractContactForm.ts';

export interface InlineEditingConfig {
  screen: Contacts;
  store: ContactListStore;
  write(form: AbstractContactForm): Promise<ContactData | undefined>;
  /** A save has ended, or the input was discarded: the detail view can show the selection again. */
  followSelection(): void;
}

/** Saves the form in the newer look's detail view, and sees to it that its input is never dropped without a question. */
export class InlineEditing {
  readonly #config: InlineEditingConfig;
  #isAsking = false;
  /** The list doesn't show the form's contact any more, so the form stays without a selection. */
  #isOrphaned = false;

  constructor(config: InlineEditingConfig) {
    this.#config = config;
  }

  /** The form, while it holds unsaved input. */
  get changedForm(): AbstractContactForm | undefined {
    return this.#config.screen.previewPanel.part?.changedForm;
  }

  /** A form that is being saved needs no question: it stays until the server has answered. */
  get needsQuestion(): boolean {
    return this.changedForm?.isSaving === false;
  }

  /** Whether the detail view may show this selection now. Asks the user where unsaved input would be lost. */
  mayShow(records: readonly ListedContact[]): boolean {
    const form = this.changedForm;
    if (this.#isAsking || form?.isSaving || (form && this.#isOrphaned && records.length === 0)) return false;
    this.#isOrphaned = false;
    if (!form || (records.length === 1 && records[0] === this.#config.store.getById(form.loaded.id ?? ''))) return true;
    this.leave();
    return false;
  }

  /** `goOn` runs when the input has been saved or discarded, `stay` when the user returns to the form. */
  leave(goOn?: () => void, stay?: () => void): void {
    const form = this.changedForm;
    if (this.#isAsking) return;
    if (!form || form.isSaving) {
      goOn?.();
      return;
    }
    this.#isAsking = true;
    askToSave(async (answer) => {
      this.#isAsking = false;
      if (answer === 'discard') {
        this.#config.screen.previewPanel.part?.endEdit();
        this.#config.followSelection();
      } else if (answer === 'cancel' || !(await this.save(form))) {
        this.selectEdited();
        form.focus(); // Delete would remove the contact, not a digit
        stay?.();
        return;
      }
      goOn?.();
    });
  }

  /** A person's form whose fields are valid is saved without questions. */
  async save(form: AbstractContactForm): Promise<boolean> {
    const { screen, write, followSelection } = this.#config;
    const view = screen.previewPanel.part;
    if (!view || form.isSaving) return false;
    const needsCheck = form.loaded.type === 'ctDistributionList' || !form.canSave;
    if (needsCheck && !(await form.mayBeSaved())) return false;
    const list = screen.listPanel.getView();
    let hasScrolled = false;
    const stop = list.on('userscroll', () => {
      hasScrolled = true;
    });
    const saved = await write(form);
    stop();
    if (saved) {
      view.setContact(saved);
      view.endEdit();
      const [selected] = screen.listPanel.selection.getSelection();
      // who has scrolled on meanwhile is about to press something else
      if (selected && !hasScrolled) list.focusRow(selected);
    } else this.selectEdited();
    followSelection();
    return saved !== undefined;
  }

  /** Selects the contact of a changed form, or nothing when the list doesn't show it. */
  selectEdited(): void {
    const record = this.#config.store.getById(this.changedForm?.loaded.id ?? '');
    if (record) this.#config.screen.listPanel.selection.select(record);
    else this.keepOrphan();
  }

  /** No neighbour is selected in place of the form's contact: its details would replace what the user has typed. */
  keepOrphan(): void {
    const id = this.changedForm?.loaded.id;
    if (!id || this.#isAsking || this.#config.store.getById(id)) return;
    this.#isOrphaned = true;
    this.#config.screen.listPanel.selection.deselectAll();
  }
}
