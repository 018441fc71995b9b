import { Container, type ContainerEvents } from '../../../../ui/Container.ts';
import { HiddenSelectionField, type SelectionOwner } from '../../../../ui/fields/HiddenSelectionField.ts';
import { tips } from '../../../../ui/floating/Tip.ts';
import { isValidRecipient, splitTypedText, withoutName } from '../../../common/addresses/typedAddresses.ts';
import { MailAddressStore } from '../../../common/people/addresses/MailAddressStore.ts';
import { addressKey } from '../../../common/people/cache/AddressHolders.ts';
import { tr } from '../../../locale/translate.ts';
import { Combo } from './Combo.ts';
import { Item } from './Item.ts';
import './MailAddressInput.css';
import { acceptTokenDrops, allowTokenDrags } from './MailAddressInputDragDrop.ts';
import { formatForCopy, type Recipient, type RecipientEntry, recipientsOf, type TokenData } from './recipients.ts';
import { TokenSelection } from './TokenSelection.ts';
import { onComboKeyDown, onHiddenSelectionKey, onItemKeyDown } from './tokenKeys.ts';

export interface MailAddressInputEvents extends ContainerEvents {
  /** Tokens have come or gone, other than by `setValue`; once for all of one step. */
  change: [field: MailAddressInput];
  /** An invisible message for screen readers. */
  announce: [text: string];
}

export interface TokenOptions {
  /** The tokens count as unchanged; true by default. */
  original?: boolean;
  /** They follow the present tokens instead of replacing them, and typed names of others stay. */
  preserveItems?: boolean;
}

/** The tokens of an address field, followed by the place where one types. */
export class MailAddressInput extends Container {
  static override readonly alias: string = 'mailaddressinput';
  static override readonly cls: string = 'mailAddressInput';
  declare readonly events: MailAddressInputEvents;

  /** Always the last item. */
  readonly combo = this.add(new Combo());
  readonly selection = new TokenSelection(
    () => this.getAllItems(),
    () => this.#fillHiddenSelection(),
  );

  /** A selection lasts as long as the hidden field holds the focus for it. */
  readonly #selectionOwner: SelectionOwner = {
    host: this.el,
    label: tr('Selected recipients', 'mail'),
    keydown: (event) => onHiddenSelectionKey(this, event),
    blur: () => this.selection.clear(),
  };
  /** The tokens differ from the value that was set, in a way that they don't show themselves. */
  #isChanged = false;
  #usesEncryption = false;

  constructor() {
    super();
    this.defaultFocus = this.combo;
    this.combo.on('recipients', (recipients) => this.#addByUser(recipients.map((one) => tokenOf(one, false))));
    this.combo.on('keydown', (_, event) => onComboKeyDown(this, event));
    this.listen(this.el, 'keydown', (event) => this.#onKeyDown(event));
    this.listen(this.el, 'mousedown', (event) => this.#onPress(event));
    this.listen(this.el, 'click', (event) => this.#onClick(event));
    this.listen(this.el, 'dblclick', (event) => this.#onDoubleClick(event));
    this.own(() => HiddenSelectionField.getInstance().reset(this.#selectionOwner));
    tips(this);
    allowTokenDrags(this);
    acceptTokenDrops(this);
  }

  // --- the value

  /** The typed text is no part of it. */
  getValue(): Recipient[] {
    return this.getAllItems().map((token) => token.getValue());
  }

  getNonCertValues(): Recipient[] {
    return this.getAllItems().flatMap((token) => (token.hasValidCertificate() ? [] : [token.getValue()]));
  }

  /** Also clears the typed text, or what of it means these people. */
  setValue(entries: readonly RecipientEntry[], { original = true, preserveItems = false }: TokenOptions = {}): void {
    if (!preserveItems) {
      const tokens = this.getAllItems();
      this.#isChanged = !original && (this.#isChanged || tokens.some((token) => token.isOriginal));
      this.#remove(tokens);
    }
    for (const entry of entries) this.#addItem(tokenOf(entry, original));
    this.combo.collapse();
    this.combo.setValue(preserveItems ? typedForOthers(this.combo.getRawValue(), entries) : '', { initial: true });
  }

  isDirty(): boolean {
    return this.#isChanged || this.getAllItems().some((token) => !token.isOriginal);
  }

  resetOriginalValue(): void {
    this.#isChanged = false;
    for (const token of this.getAllItems()) token.isOriginal = true;
  }

  /** Text that hasn't become a token would be left out of the mail, so it is an error. */
  isValid(): boolean {
    return this.combo.isEmpty() && this.getAllItems().every((token) => token.valid);
  }

  markCertificates(): void {
    for (const token of this.getAllItems()) token.setCertificateHolder(certificateHolderOf(token.getValue().address));
  }

  setUseEncryption(usesEncryption: boolean): void {
    this.#usesEncryption = usesEncryption;
    for (const token of this.getAllItems()) token.sethasValidCertificate(token.hasValidCertificate(), usesEncryption);
  }

  get readOnly(): boolean {
    return this.combo.readOnly;
  }

  // --- the tokens

  getAllItems(): Item[] {
    return this.items.filter((item) => item instanceof Item);
  }

  /** Takes a token that was dragged here from another field. */
  cloneAndAddItem(token: TokenData): void {
    this.#isChanged ||= token.isOriginal;
    this.#addByUser([token]);
  }

  /** Removes tokens for the user. A focus among them goes to what followed the last. */
  removeItems(tokens: readonly Item[]): void {
    if (this.readOnly || tokens.length === 0) return;
    this.#isChanged ||= tokens.some((token) => token.isOriginal);
    this.#remove(tokens);
    this.fire('change', this);
    this.fire(
      'announce',
      tr('Removed: %1', 'mail', { t_args: [namesOf(tokens)], t_comment: 'read aloud: a recipient' }),
    );
  }

  /** Puts the caret in front of the token at a position; behind the last one that is the typed text. */
  focusAt(position: number): void {
    (this.getAllItems()[position] ?? this.combo).focus();
  }

  // --- the selection

  getSelectedItems(): Item[] {
    return this.selection.selected;
  }

  hasSelectedItems(): boolean {
    return this.selection.first >= 0;
  }

  selectAllItems(): void {
    this.selection.selectAll();
  }

  unselectAllItems(): void {
    this.selection.clear();
  }

  removeSelectedItems(): void {
    this.removeItems(this.selection.selected);
  }

  #addItem(data: TokenData): Item {
    return this.add(new Item(data, this.#usesEncryption), this.items.length - 1);
  }

  #addByUser(data: readonly TokenData[]): void {
    const tokens = data.map((one) => this.#addItem(one));
    this.el.scrollTop = this.el.scrollHeight; // the typed text stays in view
    this.fire('change', this);
    this.fire('announce', tr('Added: %1', 'mail', { t_args: [namesOf(tokens)], t_comment: 'read aloud: a recipient' }));
  }

  #remove(tokens: readonly Item[]): void {
    const leaving = new Set(tokens);
    const { selected } = this.selection;
    const endsSelection = selected.length > 0 && selected.every((token) => leaving.has(token));
    if (endsSelection || tokens.some(({ caret }) => caret === document.activeElement)) {
      this.focusAt(this.getAllItems().findLastIndex((token) => leaving.has(token)) + 1);
    }
    for (const token of tokens) this.remove(token);
    if (selected.length > 0) this.#fillHiddenSelection();
  }

  #fillHiddenSelection(): void {
    const hidden = HiddenSelectionField.getInstance();
    const recipients = this.selection.selected.map((token) => token.getValue());
    if (recipients.length > 0) hidden.set(formatForCopy(recipients), this.#selectionOwner);
    else hidden.reset(this.#selectionOwner);
  }

  // --- pointer and keys

  /** The position of the token that an event happened in; -1 elsewhere. */
  #positionOf({ target }: Event): number {
    return this.getAllItems().findIndex(({ el }) => target instanceof Node && el.contains(target));
  }

  #onKeyDown(event: KeyboardEvent): void {
    const position = this.getAllItems().findIndex(({ caret }) => caret === event.target);
    if (position >= 0) onItemKeyDown(this, position, event);
  }

  #onPress(event: MouseEvent): void {
    if (event.target === this.combo.input) return;
    event.preventDefault(); // the click decides where the focus goes
    if (event.button !== 0 || event.shiftKey || event.ctrlKey || event.metaKey || partOf(event) !== 'label') return;
    // before the click, so that a drag takes this token along
    const position = this.#positionOf(event);
    if (!this.getAllItems()[position].isSelected()) this.selection.select(position);
  }

  #onClick(event: MouseEvent): void {
    const position = this.#positionOf(event);
    const part = partOf(event);
    if (position < 0) this.focus();
    else if (part === 'remove') this.removeItems([this.getAllItems()[position]]);
    else if (part !== 'label') this.focusAt(position);
    else if (event.shiftKey) this.selection.extendTo(position);
    else if (event.ctrlKey || event.metaKey) {
      this.selection.toggle(position);
      if (!this.hasSelectedItems()) this.focus();
    } else this.selection.select(position);
  }

  #onDoubleClick(event: MouseEvent): void {
    if (partOf(event) === 'remove') return; // two tokens removed in quick succession
    this.focus();
    this.combo.selectText();
  }
}

/** The id of the contact that has a valid certificate for an address; empty when there is none. */
function certificateHolderOf(address: string): string {
  const holder = address ? MailAddressStore.getInstance().findContactCertificateByEmail(address) : undefined;
  return holder ? holder.get('certContactId') || holder.id : '';
}

/** The certificate of the address book's contact applies, unless the entry names its own. */
function tokenOf(entry: RecipientEntry, isOriginal: boolean): TokenData {
  const { contactId = '' } = entry;
  const { address, name } = withoutName(entry);
  const holderId = contactId ? '' : certificateHolderOf(address);
  return {
    name,
    address,
    contactId: holderId || contactId,
    hasValidCertificate: holderId !== '' || entry.hasValidCertificate === true,
    isValid: isValidRecipient(address),
    isOriginal,
  };
}

/** "Clara; Ben" is "Ben" after Clara was picked. What means nobody was a try to find who was picked. */
function typedForOthers(text: string, picked: readonly RecipientEntry[]): string {
  const keys = picked.map(({ address }) => addressKey(address));
  const isPicked = ({ address }: RecipientEntry) => keys.includes(addressKey(address));
  return splitTypedText(text.replace(/[";]/g, ','), ({ source, valid }) => {
    const found = MailAddressStore.getInstance().find(source, { limit: Number.POSITIVE_INFINITY });
    return !valid && (found.length === 0 || found.some((record) => recipientsOf(record).every(isPicked)));
  }).rest;
}

function partOf({ target }: Event): 'remove' | 'label' | undefined {
  if (!(target instanceof Element)) return undefined;
  if (target.closest('.removeBtn')) return 'remove';
  return target.closest('.mailaddressfield-label') ? 'label' : undefined;
}

function namesOf(tokens: readonly Item[]): string {
  return tokens.map(({ text }) => text).join(', ');
}

declare global {
  interface ComponentAliases {
    mailaddressinput: MailAddressInput;
  }
}
