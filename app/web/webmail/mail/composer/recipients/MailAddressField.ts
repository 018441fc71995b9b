import { Button } from '../../../../ui/buttons/Button.ts';
import { BaseField, type FieldConfig } from '../../../../ui/fields/BaseField.ts';
import type { SetOptions } from '../../../../ui/fields/Field.ts';
import { child, html, type Markup } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import type { Item } from './Item.ts';
import './MailAddressField.css';
import { MailAddressInput, type TokenOptions } from './MailAddressInput.ts';
import type { Recipient, RecipientEntry } from './recipients.ts';

export type { Recipient, RecipientEntry };

export interface MailAddressFieldConfig extends Omit<FieldConfig<readonly RecipientEntry[]>, 'value'> {
  /** Without a box around it, for forms that divide their rows by lines. */
  isPlain?: boolean;
}

/**
 * The recipients of a mail as tokens, with suggestions and the address book. Names and addresses are plain text.
 *
 *     const to = new MailAddressField({ name: 'to', label: tr('To:', 'mail') });
 *     to.setValue([{ name: 'Ann', address: 'ann@example.org' }]);
 */
export class MailAddressField extends BaseField<readonly RecipientEntry[]> {
  static override readonly alias: string = 'mailaddressfield';
  static override readonly cls: string = 'field mailAddressField';

  readonly mailInput = this.own(new MailAddressInput());
  readonly bookButton = this.own(
    new Button({
      itemId: 'btnAddressBook',
      cls: 'btnAddressBook',
      iconCls: 'btnAddressBookIcon',
      tooltip: tr('Show address book', 'mail'),
      isFlat: true,
      isTabStop: false, // Tab goes from field to field; Alt+Down does what the button does
      run: () => this.toggleAddressBook(),
    }),
  );

  #announcement = '';

  constructor(config: MailAddressFieldConfig = {}) {
    super(config, []);
    const { combo } = this.mailInput;
    this.el.classList.toggle('plain', config.isPlain === true);
    combo.input.id = this.entryId; // the label's
    combo.input.setAttribute('aria-keyshortcuts', 'Alt+ArrowDown');
    combo.setReadOnly(this.readOnly);
    combo.on('focus', () => this.clearInvalid());
    combo.on('change', () => this.clearInvalid());
    this.mailInput.on('change', () => this.take(this.getValue()));
    this.mailInput.on('announce', (text) => {
      this.#announcement = text;
      this.requestUpdate();
    });
  }

  // --- the value

  /** The tokens' own records, in order. Text that isn't a token yet is no part of it: see `commitText`. */
  override getValue(): Recipient[] {
    return this.mailInput.getValue();
  }

  /** Replaces the tokens and the typed text, or adds to them. */
  override setValue(
    value: readonly RecipientEntry[] | null | undefined,
    options: SetOptions & TokenOptions = {},
  ): void {
    const { original = true, preserveItems = false, silent } = options;
    this.mailInput.setValue(value ?? [], options);
    if (!preserveItems) this.#announcement = ''; // screen readers say only what is new, also when it is said again
    super.setValue(this.getValue(), { initial: original && !preserveItems, silent });
    this.requestUpdate();
  }

  /** Turns the addresses in the typed text into tokens, as Enter and leaving the field do. */
  commitText(): void {
    this.mailInput.combo.commitText();
  }

  /** What is typed and hasn't become a token. */
  getTypedText(): string {
    return this.mailInput.combo.getValue();
  }

  getInputAddressItems(): Item[] {
    return this.mailInput.getAllItems();
  }

  /** The recipients for whom a mail can't be encrypted. */
  getNonCertValues(): Recipient[] {
    return this.mailInput.getNonCertValues();
  }

  /** Has no token; typed text is ignored. */
  isEmpty(): boolean {
    return this.getInputAddressItems().length === 0;
  }

  override isEqual(one: readonly RecipientEntry[], other: readonly RecipientEntry[]): boolean {
    const isSame = ({ address, name }: RecipientEntry, n: number) =>
      address === other[n].address && name === other[n].name;
    return one.length === other.length && one.every(isSame);
  }

  override isDirty(): boolean {
    return !this.isOff && this.mailInput.isDirty();
  }

  override resetOriginalValue(): void {
    this.mailInput.resetOriginalValue();
    super.resetOriginalValue();
  }

  override getErrors(): string[] {
    return this.mailInput.isValid() ? super.getErrors() : [tr('Invalid email address.', 'mail')];
  }

  // --- states

  /** Takes the field out of use, but unlike `setDisabled` leaves its value in the form. */
  setDisableItems(disabled: boolean): void {
    this.mailInput.setDisabled(disabled);
    this.bookButton.setDisabled(disabled);
  }

  override setReadOnly(isReadOnly: boolean): void {
    super.setReadOnly(isReadOnly);
    this.mailInput.combo.setReadOnly(isReadOnly);
  }

  /** Looks up anew which recipients have a certificate, after the contacts have changed. */
  markCertificates(): void {
    this.mailInput.markCertificates();
  }

  /** While the mail is to be encrypted, each token shows whether its recipient has a certificate. */
  setUseEncryption(usesEncryption: boolean): void {
    this.mailInput.setUseEncryption(usesEncryption);
  }

  override focus(): void {
    this.mailInput.combo.update(); // it may have been enabled in this very turn
    super.focus();
  }

  async toggleAddressBook(): Promise<void> {
    const { AddressBook } = await import('../addressBook/AddressBook.ts');
    if (this.live && !this.readOnly) AddressBook.getInstance().toggleFor(this);
  }

  protected get entry(): HTMLElement {
    return this.mailInput.combo.input;
  }

  protected showValue(): void {}

  protected override take(value: readonly RecipientEntry[]): void {
    super.take(value);
    this.requestUpdate();
  }

  protected override draw(): void {
    super.draw();
    // the tokens aren't in the input, so a screen reader would call the field empty
    const names = this.getInputAddressItems().map(({ text }) => text);
    this.entry.setAttribute('aria-description', names.join(', '));
  }

  protected body(): Markup {
    return html`<div class="mailAddressBox">${child(this.mailInput)}${child(this.bookButton)}</div>
      <span class="aloud" role="status">${this.#announcement}</span>`;
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'ArrowDown' || !event.altKey) {
      super.onKeyDown(event);
      return;
    }
    event.preventDefault();
    this.bookButton.click(event);
  }
}

declare global {
  interface ComponentAliases {
    mailaddressfield: MailAddressField;
  }
}
