import { ListField, type ListFieldConfig, type ListFieldEvents, type Query } from '../../../../ui/fields/ListField.ts';
import { MemoryList } from '../../../../ui/lists/ListData.ts';
import { RowSelectionModel } from '../../../../ui/lists/RowSelectionModel.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { isShortMailList } from '../../../locale/mailCheck.ts';
import { tr } from '../../../locale/translate.ts';
import type { ParsedAddress } from '../../addresses/MailAddressParser.ts';
import { joinLines, type NamedAddress, plainAddresses, splitTypedText } from '../../addresses/typedAddresses.ts';
import { MailAddressStore } from '../addresses/MailAddressStore.ts';
import './PeopleCombobox.css';
import { PeopleList } from './PeopleList.ts';
import {
  forgetAddress,
  getIcon,
  getNameAndAddress,
  isBeingForgotten,
  isRemoveKey,
  type PersonRecord,
  removeTool,
  rowOfAddress,
  type Suggestion,
  suggestionsOf,
} from './suggestions.ts';

export interface PeopleFieldEvents<R extends PersonRecord> extends ListFieldEvents<string> {
  /** The user has chosen a suggestion; the field holds its address by then. */
  select: [field: PeopleField<R>, records: readonly [R]];
  triggerClick: [field: PeopleField<R>, event: MouseEvent];
}

export interface PeopleComboboxConfig extends Omit<ListFieldConfig<string>, 'editable'> {
  /** Remembered addresses have a button that deletes them; true by default. */
  enableRemoval?: boolean;
  /** Typed text isn't counted as a change. */
  isNeverDirty?: boolean;
}

const PHOTO_SIZE = 28;

/** A text field that suggests people; a derived class provides them. Its value is the typed text. */
export abstract class PeopleField<R extends PersonRecord> extends ListField<string, Suggestion<R>> {
  static override readonly alias: string = 'peoplecombobox';
  static override readonly cls: string = 'field pickerField peopleCombobox';
  declare readonly events: PeopleFieldEvents<R>;

  protected override readonly staysOnTab = true;
  readonly #config: PeopleComboboxConfig;
  readonly #suggestions = this.own(new MemoryList<Suggestion<R>>());
  /** The last query was answered, with rows or without, and the user hasn't closed the list since. */
  #wantsSuggestions = false;

  constructor(config: PeopleComboboxConfig = {}) {
    super({ hideTrigger: true, validateOnChange: false, ...config }, '');
    this.#config = config;
    this.input.value = this.getValue();
    this.input.spellcheck = false;
    this.input.autocapitalize = 'off';
    this.listen(this.input, 'paste', (event) => this.#onPaste(event));
    this.listen(this.trigger, 'click', (event) => this.fire('triggerClick', this, event));
  }

  /** The suggestion that Enter would take; none while the list is closed. */
  get highlightedRecord(): R | undefined {
    return this.highlighted?.record;
  }

  override isDirty(): boolean {
    return !this.#config.isNeverDirty && !this.isOff && !this.isEmpty();
  }

  /** The list is always filtered by the text: it would be too long to scroll. */
  override query(text: string): void {
    super.query(text.trim());
    this.#wantsSuggestions = this.hasFocus;
  }

  override collapse(): void {
    this.#wantsSuggestions = false;
    super.collapse();
  }

  /** Takes the addresses out of the typed text, with their names. What is none stays, and is marked. */
  takeAddresses(): NamedAddress[] {
    const { recipients, rest } = splitTypedText(this.getRawValue(), isWholeAddress);
    if (recipients.length > 0) {
      this.collapse();
      this.setValue(rest);
    }
    this.validate();
    return recipients;
  }

  /** Puts text at the caret, with all that follows when the user does so. */
  typeText(text: string, inputType = 'insertText'): void {
    const { input } = this;
    input.setRangeText(text, input.selectionStart ?? 0, input.selectionEnd ?? 0, 'end');
    input.dispatchEvent(new InputEvent('input', { inputType, bubbles: true }));
  }

  /** Asks again after the people have changed; the highlighted one stays so. A list that the user closed stays closed. */
  refreshSuggestions(): void {
    if (!this.#wantsSuggestions) return;
    const id = this.highlighted?.id;
    this.lastQuery = undefined;
    this.query(this.getRawValue());
    const same = id === undefined ? undefined : this.#suggestions.getById(id);
    if (same && this.isExpanded) this.highlight(same);
  }

  /** The people to suggest for a text, in order. */
  protected abstract find(text: string): readonly R[];

  protected doQuery({ text }: { text: string }): void {
    const rows = suggestionsOf(this.find(text));
    const picker = this.getPicker();
    picker.el.style.setProperty('--rows', String(rows.length));
    picker.clearSavedScroll();
    this.#suggestions.loadRecords(rows);
  }

  protected override rowToHighlight(query: Query): Suggestion<R> | undefined {
    return rowOfAddress(this.#suggestions.getRange(), query.text) ?? super.rowToHighlight(query);
  }

  protected override choose(row: Suggestion<R>): void {
    if (!isBeingForgotten(row.record)) super.choose(row);
  }

  protected pick({ record }: Suggestion<R>): void {
    const { emailAddresses = [], mailAddress } = record.data;
    this.setValue(mailAddress || emailAddresses.map(({ address }) => address).join(', '));
    this.fire('select', this, [record]);
  }

  protected createPicker(): PeopleList<Suggestion<R>> {
    return new PeopleList<Suggestion<R>>({
      cls: 'suggestions peopleCombobox-picker',
      label: tr('Suggestions', 'mail'),
      store: this.#suggestions,
      selection: new RowSelectionModel({ mode: 'SINGLE' }),
      keys: false,
      isVirtual: true,
      loadMask: false,
      emptyText: tr('No contacts.', 'mail'),
      photoSize: PHOTO_SIZE,
      getUserDetails: ({ record }) => record.data,
      getIcon,
      detailCellTpl: nameAndAddress,
      actionCellTpl: (row) => (this.#removes ? removeTool(row, 'peopleCombobox-remove-btn') : nothing),
      clicks: { removeTool: (_element, _event, { record }) => forgetAddress(record) },
    });
  }

  protected parse(text: string): string {
    return plainAddresses(text);
  }

  protected format(value: string): string {
    return value;
  }

  protected override textErrors(text: string): string[] {
    return isShortMailList(this.parse(text)) ? [] : [tr('Enter a valid email address', 'calendar')];
  }

  protected override usesKey(event: KeyboardEvent): boolean {
    // else a fast typist would get the suggestion for the text before
    if (['Enter', 'Tab', 'ArrowDown', 'ArrowUp'].includes(event.key)) this.flushQuery();
    const { highlighted } = this;
    if (highlighted && this.#removes && isRemoveKey(event, highlighted)) {
      forgetAddress(highlighted.record);
      return true;
    }
    if (event.key === 'Tab' && event.shiftKey) {
      this.collapse(); // going back takes nothing
      return false;
    }
    return super.usesKey(event);
  }

  get #removes(): boolean {
    return this.#config.enableRemoval ?? true;
  }

  #onPaste(event: ClipboardEvent): void {
    const text = event.clipboardData?.getData('text/plain') ?? '';
    if (!/[\r\n\t]/.test(text) || this.readOnly) return;
    event.preventDefault();
    this.typeText(joinLines(text), 'insertFromPaste');
  }
}

/** The people field over the user's contacts and contact groups. */
export class PeopleCombobox extends PeopleField<MailAddressModel> {
  protected readonly store = MailAddressStore.getInstance();

  constructor(config: PeopleComboboxConfig = {}) {
    super(config);
    this.listen(this.store, 'datachanged', () => this.refreshSuggestions());
  }

  protected find(text: string): readonly MailAddressModel[] {
    return this.store.find(text);
  }

  protected override onFocus(event: FocusEvent): void {
    super.onFocus(event);
    void this.store.onLoaded(); // the contacts are needed now, if their load hasn't begun yet
  }
}

/** A domain without a dot is half typed. */
function isWholeAddress({ domain, source, valid }: ParsedAddress): boolean {
  return (valid && domain?.includes('.')) || isShortMailList(source);
}

function nameAndAddress({ record: { data } }: Suggestion): Markup {
  const [name, address] = getNameAndAddress(data);
  return html`<div class="plName ${data.isAutoCreated ? 'autocreated' : ''} ${data.mailAddress ? '' : 'emptyMail'}">
    <bdi class="name">${name}</bdi> ${address ? html`<bdi class="email">${address}</bdi>` : nothing}
  </div>`;
}

declare global {
  interface ComponentAliases {
    peoplecombobox: PeopleField<PersonRecord>;
  }
}
