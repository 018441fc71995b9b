import type { LazyPart } from '../../ui/LazyPart.ts';
import { Source } from '../../ui/Source.ts';
import { tr } from '../locale/translate.ts';
import { loadCompleteContact } from './data/cachedContacts.ts';
import type { ListedContact } from './data/ListedContact.ts';
import type { AbstractContactView } from './view/AbstractContactView.ts';

/** Brings the complete contact of the selected row into the detail view. Answers for an earlier row are dropped. */
export class ContactPreview extends Source {
  readonly #view: LazyPart<AbstractContactView>;
  #wanted: ListedContact | undefined;

  constructor(view: LazyPart<AbstractContactView>) {
    super();
    this.#view = view;
  }

  /** Without a row the view is out of sight, and gives up its input. */
  show(record: ListedContact | undefined): void {
    if (record === this.#wanted) return;
    const view = this.#view.part;
    // back in sight, the view must not begin with somebody who isn't selected any more
    if (record && !this.#wanted && view?.contact?.id !== record.id) view?.clear();
    this.#wanted = record;
    if (record) this.reload();
    else view?.endEdit();
  }

  reload(): void {
    const record = this.#wanted;
    if (record) this.#view.use((view) => void this.#load(record, view));
  }

  async #load(record: ListedContact, view: AbstractContactView): Promise<void> {
    // a form with unsaved input is always this contact's, which may have a new id in another folder
    const isAnother = !view.changedForm && view.contact?.id !== record.id;
    if (isAnother) view.mask(tr('Loading…', 'common'));
    view.contentEl.inert = isAnother; // "Edit Info" would open the form of who was selected before
    // quiet, because the view itself shows the failure
    const contact = await loadCompleteContact(record.id, true);
    if (record !== this.#wanted) return;
    view.unmask();
    view.contentEl.inert = false;
    if (contact || !view.changedForm) view.setContact(contact);
  }
}
