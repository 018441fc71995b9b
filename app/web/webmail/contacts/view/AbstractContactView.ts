import type { ContainerEvents } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { focusedText } from '../../../ui/typing.ts';
import type { ContactData } from '../../common/people/cache/ContactData.ts';
import { PreviewPanel } from '../../frame/shell/PreviewPanel.ts';
import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import { people } from '../../frame/shell/people/people.ts';
import { tr } from '../../locale/translate.ts';
import type { AbstractContactForm } from '../form/AbstractContactForm.ts';
import type { Recipient } from '../recipients.ts';
import './ContactView.css';
import { personOf } from './contactAvatar.ts';

export interface ContactViewEvents extends ContainerEvents {
  newmailfromview: [recipients: readonly Recipient[]];
  /** The user wants the contact that failed to load. */
  retry: [];
  /** Newer look: SAVE of a form in the view was pressed. */
  save: [form: AbstractContactForm];
  /** Newer look: the view holds no unsaved input any more. */
  discard: [];
}

const PHOTO_SIZE = 128;

/** What the detail views of both looks share: one complete contact, or the news that it couldn't be loaded. */
export abstract class AbstractContactView extends PreviewPanel<unknown> {
  static override readonly alias: string = 'contactview';
  static override readonly cls: string = 'panel previewPanel selectable contactView';
  declare readonly events: ContactViewEvents;

  #contact: ContactData | undefined;
  #hasFailed = false;

  constructor() {
    super({ itemId: 'contactView' });
    this.contentEl.tabIndex = 0; // scrolls by keyboard too
    this.contentEl.setAttribute('role', 'region');
    this.contentEl.setAttribute(
      'aria-label',
      tr('Contact', 'contacts', { t_comment: 'a noun: a person in the address book' }),
    );
    this.listen(this.contentEl, 'click', (event) => this.#onClick(event));
    this.listen(people, 'update', (person) => {
      const address = person.get('email')?.toLowerCase();
      if (this.#contact?.emailAddresses?.[0]?.address?.toLowerCase() === address) this.requestUpdate();
    });
  }

  get contact(): ContactData | undefined {
    return this.#contact;
  }

  /** The form in the view, while it holds unsaved input. */
  get changedForm(): AbstractContactForm | undefined {
    return undefined;
  }

  clear(): void {
    this.setContact(undefined, false);
  }

  /** Nothing shows that the contact couldn't be loaded. */
  setContact(contact: ContactData | undefined, hasFailed = !contact): void {
    const previous = this.#contact;
    this.#contact = contact;
    this.#hasFailed = hasFailed;
    if (contact?.id !== previous?.id) {
      this.clearSavedScroll();
      this.#clearSelection();
    }
    if (contact !== previous) this.onContactChange(contact, previous);
    this.requestUpdate();
  }

  /** Drops the input of a form in the view: it has been saved, or is no longer wanted. */
  endEdit(): void {}

  protected abstract onContactChange(contact: ContactData | undefined, previous: ContactData | undefined): void;

  protected abstract body(contact: ContactData): Markup;

  /** The photo, with the presence in words below it. */
  protected bigPhoto(contact: ContactData): Markup {
    const person = personOf(contact);
    return html`<div class="bigImageContainer">
      ${contactRenderer.getPhotoTpl(person, PHOTO_SIZE)}
      <div class="statusBox" aria-hidden="true">${contactRenderer.getStatusText(person)}</div>
    </div>`;
  }

  protected override template() {
    if (this.#contact) return this.body(this.#contact);
    if (!this.#hasFailed) return nothing;
    return html`<div class="contactLoadError" role="alert">
      <span class="icon error" aria-hidden="true"></span>${tr('The contact could not be loaded.', 'contacts')}
      <button type="button" class="button" @click=${() => this.fire('retry')}>
        ${environment.texts.tryAgain}
      </button>
    </div>`;
  }

  /** Screen readers go on reading where the selection was, and so would pass over the beginning of the next contact. */
  #clearSelection(): void {
    const selection = getSelection();
    const isTyping = this.el.contains(focusedText() ?? null); // Safari would drop the next letters
    if (!isTyping && this.el.contains(selection?.anchorNode ?? null)) selection?.removeAllRanges();
  }

  #onClick(event: MouseEvent): void {
    const link = event.target instanceof Element ? event.target.closest<HTMLElement>('.emailLink') : null;
    if (!link) return;
    event.preventDefault();
    const { name, address = '' } = link.dataset;
    this.fire('newmailfromview', [{ name, address }]);
  }
}

declare global {
  interface ComponentAliases {
    contactview: AbstractContactView;
  }
}
