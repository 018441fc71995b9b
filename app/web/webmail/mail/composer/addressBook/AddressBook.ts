import { Button } from '../../../../ui/buttons/Button.ts';
import { Container } from '../../../../ui/Container.ts';
import { FloatingPanel } from '../../../../ui/floating/FloatingPanel.ts';
import { RowSelectionModel } from '../../../../ui/lists/RowSelectionModel.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import type { Off } from '../../../../ui/Source.ts';
import { focusedText } from '../../../../ui/typing.ts';
import { MailAddressStore } from '../../../common/people/addresses/MailAddressStore.ts';
import { PeopleList } from '../../../common/people/pickers/PeopleList.ts';
import {
  forgetAddress,
  getIcon,
  isBeingForgotten,
  isRemoveKey,
  removeTool,
  rowOfAddress,
} from '../../../common/people/pickers/suggestions.ts';
import { tr } from '../../../locale/translate.ts';
import type { MailAddressField } from '../recipients/MailAddressField.ts';
import { recipientsOf } from '../recipients/recipients.ts';
import './AddressBook.css';
import { createBookPager } from './bookPager.ts';
import { type BookRow, PagingStoreLoaded } from './PagingStoreLoaded.ts';
import { SearchAddressBook } from './SearchAddressBook.ts';

/** How long a picked row fades, in milliseconds; the style sheet has the same figure. */
const EFFECT_DURATION = 150;

const MOVING_KEYS = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp'];

/** The popover that lists all contacts and groups, and adds the picked ones to an address field. One per window. */
export class AddressBook extends FloatingPanel {
  static override readonly alias: string = 'addressbook';
  static override readonly cls: string = 'panel floatingPanel addressBook';
  static override readonly autoFocus: boolean = false;
  static #instance: AddressBook | undefined;

  /** It ends with the field that it served last, and is then made anew. */
  static getInstance(): AddressBook {
    if (!AddressBook.#instance || AddressBook.#instance.destroyed) AddressBook.#instance = new AddressBook();
    return AddressBook.#instance;
  }

  readonly searchField = this.dock(new SearchAddressBook(), 'top');
  readonly #contacts = MailAddressStore.getInstance();
  readonly #page = this.own(new PagingStoreLoaded());
  readonly list = this.add(
    new PeopleList<BookRow>({
      itemId: 'addressBookList',
      cls: 'suggestions addressBookList',
      store: this.#page,
      selection: new RowSelectionModel({ mode: 'SINGLE' }),
      selectsOnPress: false,
      keys: false,
      isVirtual: true,
      photoSize: 36,
      emptyText: tr('No contacts.', 'mail'),
      getUserDetails: ({ record }) => record.data,
      getIcon,
      detailCellTpl: contactDetails,
      actionCellTpl: (row) => removeTool(row, ''),
      clicks: { removeTool: (_element, _event, row) => this.#remove(row) },
    }),
  );
  readonly pager = createBookPager(this.#page);

  #field: MailAddressField | undefined;
  #whileShown: Off[] = [];
  #searchText = '';
  /** The position of the highlighted row. There is none until the user has typed, pressed Down or picked. */
  #cursor: number | undefined;
  /** What is to be done for the rows that are fading, by their ids. */
  readonly #fading = new Map<string, () => void>();

  private constructor() {
    // removing a token in the field leaves the book open
    super({ autoHideExceptionSelector: '.removeBtn', disablePositionAdjusting: true, disablePointer: true }, 'hide');
    const { list, pager, searchField } = this;
    const done = new Button({ itemId: 'btnDone', text: tr('Close'), isDefault: true, run: () => this.close() });
    this.dock(new Container({ cls: 'bottomContainer', layout: 'row', items: [pager, done] }), 'bottom');
    this.defaultFocus = searchField;
    this.el.ariaLabel = list.el.ariaLabel = tr('Address book', 'mail');
    list.el.id = 'addressBookList';
    list.el.tabIndex = -1;
    searchField.input.setAttribute('aria-controls', list.el.id);
    searchField.on('change', () => this.#onSearchChange());
    searchField.on('specialkey', (_, event) => this.#onSearchKey(event));
    list.on('itemclick', (_, row) => this.#pick(row));
    this.listen(list.el, 'mousedown', (event) => event.preventDefault()); // the focus stays in the search field
    pager.on('beforechange', () => list.clearSavedScroll());
    this.#page.on('datachanged', () => list.el.style.setProperty('--rows', String(this.#page.getCount())));
    this.#page.on('load', () => this.#showCursor());
  }

  getAddressField(): MailAddressField | undefined {
    return this.#field;
  }

  isShown(): boolean {
    return this.isOpen;
  }

  /** Opens at a field's button, or closes when it is open there. */
  toggleFor(field: MailAddressField): void {
    const wasOpenThere = this.isOpen && this.#field === field;
    if (this.isOpen) this.close();
    if (wasOpenThere) return;
    this.#serve(field);
    this.showBy(field.bookButton, 'tr-br?', [0, 4], field.bookButton);
  }

  override hide(): void {
    if (!this.isOpen) return;
    for (const finish of [...this.#fading.values()]) finish(); // a choice just before Esc is still taken
    for (const off of this.#whileShown.splice(0)) off();
    super.hide();
    this.#page.setRecords([]);
    this.#filter();
    this.searchField.setValue('');
    this.#cursor = undefined;
    this.el.style.left = ''; // it is placed anew, once, at the next opening
    // a text that was being written has the focus again; from another address field it moves to the one of the book
    const text = focusedText();
    if (!text || text.closest('.mailAddressField')) this.#field?.focus();
  }

  #serve(field: MailAddressField): void {
    this.#field = field;
    field.own(this); // so it closes when the composer is hidden, and a press in it is none outside the field
    this.#whileShown = [
      this.listen(field, 'change', () => this.#filter()),
      this.listen(this.#contacts, 'datachanged', () => this.#takeContacts()),
    ];
    this.list.clearSavedScroll();
    this.#takeContacts();
    if (!this.#contacts.isLoaded()) void this.#awaitContacts();
  }

  async #awaitContacts(): Promise<void> {
    this.#page.isWaiting = true;
    this.#page.ask('beforeload', this.#page, undefined);
    await this.#contacts.onLoaded();
    this.#page.isWaiting = false;
    if (this.isOpen) this.#takeContacts();
  }

  #takeContacts(): void {
    this.#page.setRecords(this.#contacts.getRange());
    this.#filter();
  }

  #filter(): void {
    this.#page.setTaken(new Set(this.#field?.getValue().map(({ address }) => address)));
    this.#page.search(this.#searchText);
  }

  #onSearchChange(): void {
    const text = this.searchField.getValue().trim();
    if (text === this.#searchText) return;
    this.#searchText = text;
    if (text || this.#cursor !== undefined) this.#cursor = 0;
    this.list.clearSavedScroll();
    this.#page.search(text);
    const exact = rowOfAddress(this.#page.getRange(), text);
    if (!exact) return;
    this.#cursor = this.#page.indexOf(exact);
    this.#showCursor();
  }

  // --- the highlighted row

  get #highlighted(): BookRow | undefined {
    return this.#cursor === undefined ? undefined : this.#page.getAt(this.#cursor);
  }

  #showCursor(): void {
    const { list, searchField } = this;
    if (this.#cursor !== undefined && !this.#highlighted) this.#cursor = 0;
    const row = this.#highlighted;
    if (row) {
      list.selection.select(row, false, true);
      list.scrollToRow(row);
    } else list.selection.deselectAll(true);
    const node = row && list.getNode(row);
    if (node) searchField.input.setAttribute('aria-activedescendant', node.id);
    else searchField.input.removeAttribute('aria-activedescendant');
  }

  #onSearchKey(event: KeyboardEvent): void {
    const row = this.#highlighted;
    if (MOVING_KEYS.includes(event.key)) this.#moveCursor(event.key);
    else if (event.key === 'Enter') {
      if (row) this.#pick(row);
    } else if (row && isRemoveKey(event, row)) this.#remove(row);
    else return;
    event.preventDefault();
  }

  #moveCursor(key: string): void {
    const distance = key.startsWith('Page') ? this.list.getRowsVisible() : 1;
    if (this.#cursor !== undefined) {
      const wanted = this.#cursor + (key.endsWith('Down') ? distance : -distance);
      this.#cursor = Math.max(Math.min(wanted, this.#page.getCount() - 1), 0);
    } else if (key.endsWith('Down')) this.#cursor = 0;
    this.#showCursor();
  }

  // --- picking

  #pick(row: BookRow): void {
    this.searchField.selectText(); // the next name takes its place
    this.#fadeOut(row, () => this.#field?.setValue(recipientsOf(row.record), { preserveItems: true, original: false }));
  }

  #remove(row: BookRow): void {
    this.#fadeOut(row, () => forgetAddress(row.record));
  }

  /** A second click on the row meanwhile does nothing. The row that takes its place is highlighted. */
  #fadeOut(row: BookRow, then: () => void): void {
    if (this.#fading.has(row.id) || isBeingForgotten(row.record)) return;
    const finish = () => {
      cancel();
      this.#fading.delete(row.id);
      this.list.removeRowCls(row, 'closing');
      then();
    };
    const cancel = this.after(EFFECT_DURATION, finish);
    this.#fading.set(row.id, finish);
    this.list.addRowCls(row, 'closing');
    this.#cursor = this.#page.indexOf(row);
    this.searchField.focus();
  }
}

function contactDetails({ record }: BookRow): Markup {
  const { companyName, displayName, isAutoCreated, mailAddress, name } = record.data;
  return html`<div class="contactDetails ${isAutoCreated ? 'autocreated' : ''} ${mailAddress ? '' : 'emptyMail'}">
    <div class="nameColumn">
      <div class="name"><bdi>${displayName ? name : mailAddress}</bdi></div>
      ${companyName ? html`<div class="company"><bdi>${companyName}</bdi></div>` : nothing}
    </div>
    <div class="email" title=${mailAddress || nothing}>${mailAddress}</div>
  </div>`;
}

declare global {
  interface ComponentAliases {
    addressbook: AddressBook;
  }
}
