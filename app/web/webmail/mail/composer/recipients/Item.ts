import { Component } from '../../../../ui/Component.ts';
import { child, html, type Markup, nothing } from '../../../../ui/render.ts';
import { shownName } from '../../../frame/utils/texts.ts';
import { tr } from '../../../locale/translate.ts';
import type { Recipient, TokenData } from './recipients.ts';

/** One recipient of an address field, with a place for the caret in front of it. The field handles pointer and keys. */
export class Item extends Component {
  static override readonly alias: string = 'mailaddressitem';
  static override readonly cls: string = 'mailitempanel';

  /** Has the focus while the caret is in front of the token. */
  readonly caret = document.createElement('span');
  readonly valid: boolean;
  isOriginal: boolean;

  #value: Recipient;
  #hasValidCertificate = false;
  #usesEncryption = false;

  constructor(
    { address, contactId, hasValidCertificate, isOriginal, isValid, name }: TokenData,
    usesEncryption = false,
  ) {
    super();
    this.#value = { name, address, contactId };
    this.valid = isValid;
    this.isOriginal = isOriginal;
    this.el.classList.toggle('invalid', !isValid);
    this.caret.className = 'mailaddressfield-text';
    this.caret.tabIndex = -1;
    // as a text box, so that screen readers leave the arrow keys to the field
    this.caret.role = 'textbox';
    this.caret.ariaReadOnly = 'true';
    this.caret.ariaInvalid = isValid ? null : 'true';
    this.#mark(hasValidCertificate, usesEncryption);
  }

  /** The token's own record, not a copy: the composer rewrites its `contactId`. */
  getValue(): Recipient {
    return this.#value;
  }

  getData(): TokenData {
    const { isOriginal, valid } = this;
    return { ...this.#value, isValid: valid, hasValidCertificate: this.#hasValidCertificate, isOriginal };
  }

  /** The name, or the address where there is none that can be trusted. */
  get text(): string {
    return shownName(this.#value) || this.#value.address;
  }

  hasValidCertificate(): boolean {
    return this.#hasValidCertificate;
  }

  /** The mark and its tooltip show only while the mail is to be encrypted. */
  sethasValidCertificate(hasValidCertificate: boolean, usesEncryption = this.#usesEncryption): void {
    this.#mark(hasValidCertificate, usesEncryption);
    this.requestUpdate();
  }

  /** The contact whose certificate applies; empty when there is none. */
  setCertificateHolder(contactId: string): void {
    if (contactId === this.#value.contactId && this.#hasValidCertificate === (contactId !== '')) return;
    this.#value = { ...this.#value, contactId };
    this.sethasValidCertificate(contactId !== '');
  }

  isSelected(): boolean {
    return this.el.classList.contains('selected');
  }

  select(): void {
    this.el.classList.add('selected');
  }

  unselect(): void {
    this.el.classList.remove('selected');
  }

  override focus(): void {
    this.caret.focus();
  }

  protected override template(): Markup {
    return html`${child(this.caret)}<span class="mailaddressfield-label" aria-hidden="true"
        >${this.#icon()}<bdi class="ellipsis">${this.text}</bdi
        ><span class="removeBtn" title=${tr('Remove', 'mail')}><span class="icon close"></span></span
      ></span>`;
  }

  #icon(): Markup {
    if (!this.valid) return html`<span class="icon error"></span>`;
    if (!this.#usesEncryption) return nothing;
    return html`<span class="icon certificateMark ${this.#hasValidCertificate ? 'locked' : 'unlocked'}"></span>`;
  }

  #mark(hasValidCertificate: boolean, usesEncryption: boolean): void {
    this.#hasValidCertificate = hasValidCertificate;
    this.#usesEncryption = usesEncryption;
    this.el.classList.toggle('hasValidCertificate', hasValidCertificate);
    this.el.classList.toggle('hasNotCertificate', !hasValidCertificate);
    const { address } = this.#value;
    const lines = [address];
    if (usesEncryption) {
      lines.push(
        hasValidCertificate ? tr('Certificate is valid', 'mail') : tr('No valid certificate available', 'mail'),
      );
    }
    this.el.dataset.tip = lines.filter(Boolean).join('\n');
    this.caret.ariaLabel = [shownName(this.#value), ...lines].filter(Boolean).join(', ');
  }
}

declare global {
  interface ComponentAliases {
    mailaddressitem: Item;
  }
}
