/*
 * Shows the addresses in a list view and lets the user add and remove them, with an editor laid
 * over a new last row. That row is a real entry of the store from the start, but it is remembered
 * separately and left out of the result until its edit ends. Completing and cancelling meet in one
 * method, which either keeps the row or removes it. As rows are drawn only where needed and can
 * move, the editor is placed anew after scrolling and removing.
 */
import { InlineEditor } from '../../../ui/fields/InlineEditor.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { MemoryList } from '../../../ui/lists/ListData.ts';
import { RowSelectionModel } from '../../../ui/lists/RowSelectionModel.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { keyMap } from '../../../ui/panel/keys.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { plainAddresses } from '../../common/addresses/typedAddresses.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';

interface Entry {
  readonly id: string;
  index?: number;
  email: string;
}

let entries = 0;
/**
 * Ids come from a counter and not from the address, so the same address twice still makes two
 * distinct rows.
 */
const entryOf = (email: string): Entry => ({ id: String(++entries), email });
const invalidText = () => tr('Email address is not valid', 'contacts');

/** The trusted senders, one a line. An address is typed into a new last row, and never changed afterwards. */
export class Whitelist extends RowView<Entry> {
  static override readonly alias: string = 'spamwhitelist';
  static override readonly cls: string = 'rowView spamRulesList';

  readonly #entries = this.own(new MemoryList<Entry>());
  readonly #editor = this.own(
    new InlineEditor({
      itemId: 'addNewRule',
      field: new TextField({
        itemId: 'addNewRuleInput',
        validateOnBlur: false,
        validator: checkAddress,
        read: plainAddresses,
      }),
    }),
  );
  /** The row under the editor. */
  #added: Entry | undefined;
  /**
   * Set while the warning is open, so that several causes, such as Enter and a save, show it only
   * once.
   */
  #isWarning = false;

  constructor() {
    super({
      itemId: 'spamRulesList',
      label: tr('Spam whitelist', 'settings'),
      emptyText: tr('List is empty', 'settings'),
      selection: new RowSelectionModel({ mode: 'SINGLE' }),
      isVirtual: true,
      loadMask: false,
    });
    // before the view's own listeners, which measure the list
    this.#entries.on('datachanged', () => this.#fitHeight());
    this.bindStore(this.#entries);
    const editor = this.#editor;
    editor.field.input.setAttribute('aria-label', tr('Add whitelist rule', 'settings'));
    editor.on('beforeblur', () => !editor.field.isEmpty());
    // A wrong address keeps the editor open, and without this nothing would tell the user why
    // Enter had no effect.
    editor.on('specialkey', (_, { key }) => key === 'Enter' && !editor.field.isValid() && this.showAddressWarning());
    editor.on('complete', (_, text) => this.#endEdit(text));
    // Cancelling is treated as an empty text, which removes the row.
    editor.on('canceledit', () => this.#endEdit(''));
    this.on('userscroll', () => this.#realignEditor());
    this.on('beforeitemmousedown', (_, entry, __, ___, event) => this.#onPress(entry, event));
    keyMap(this, this.el, [{ key: ['Delete', 'Backspace'], run: () => this.#removeSelected() }]);
  }

  get isEditing(): boolean {
    return this.#editor.editing;
  }

  /** Without the one that is being typed. */
  getAddresses(): string[] {
    return this.#entries.getRange().flatMap((entry) => (entry === this.#added ? [] : entry.email));
  }

  setAddresses(addresses: readonly string[]): void {
    // Comes first, so that the open row is ended while it is still in the store and not after the
    // records have been replaced.
    this.#editor.cancelEdit();
    this.#entries.loadRecords(addresses.map(entryOf));
  }

  addRow(): void {
    // An empty open row is simply used again. One with a wrong address has to be put right first,
    // and a correct one is completed before the next row starts.
    if (this.isEditing && this.#editor.field.isEmpty()) this.#editor.focus();
    else if (!this.completeEdit()) this.showAddressWarning();
    else this.#startEdit();
  }

  /** False while the editor holds a wrong address. */
  completeEdit(): boolean {
    this.#editor.completeEdit();
    // Also true when nothing was being edited, so callers needn't ask beforehand.
    return !this.isEditing;
  }

  dropEmptyRow(): void {
    if (this.#editor.field.isEmpty()) this.#editor.cancelEdit();
  }

  showAddressWarning(): void {
    if (this.#isWarning) return;
    this.#isWarning = true;
    msg().alert(tr('Incorrect address form', 'common'), invalidText(), () => {
      this.#isWarning = false;
      // The edit may have ended while the warning was open, and then there is no editor to return
      // to.
      if (this.isEditing) this.#editor.focus();
    });
  }

  protected override row({ email }: Entry): Markup {
    const remove = tr('Remove from whitelist', 'settings');
    return html`<span class="address">${email}</span>
      <span class="removeEntry" title=${remove} aria-hidden="true"><span class="icon removeIcon"></span></span>`;
  }

  protected override decorateRow(element: HTMLElement, entry: Entry, index: number): void {
    super.decorateRow(element, entry, index);
    // A row without an address has no text to be read out, so it gets a label of its own.
    if (entry.email) element.removeAttribute('aria-label');
    else element.setAttribute('aria-label', tr('Add whitelist rule', 'settings'));
  }

  #fitHeight(): void {
    // Counts at least one row, which leaves room for the text of an empty list.
    this.el.style.setProperty('--rows', String(Math.max(this.#entries.getCount(), 1)));
  }

  #startEdit(): void {
    const entry = entryOf('');
    // Set before the row enters the store, so that listeners reading the addresses during the
    // change don't get an empty one.
    this.#added = entry;
    this.#entries.add(entry);
    this.selection.deselectAll();
    // The view is virtual, so the new row may have no element until it has been scrolled to. The
    // cell is looked up only afterwards.
    this.scrollToRow(entry);
    const cell = this.#addedCell();
    cell?.scrollIntoView({ block: 'nearest' });
    if (cell) this.#editor.startEdit(cell, '');
  }

  #endEdit(text: string): void {
    const entry = this.#added;
    // Cleared before the store is told, so that a row that stays counts as an ordinary address for
    // everyone who listens.
    this.#added = undefined;
    if (!entry) return;
    entry.email = text;
    // Blank text, whether typed or from cancelling, never stays in the list.
    if (text.trim()) this.#entries.changed(entry, 'email');
    else this.#entries.remove(entry);
  }

  #addedCell(): HTMLElement | undefined {
    return (this.#added && this.getNode(this.#added)?.querySelector<HTMLElement>('.address')) ?? undefined;
  }

  /** A row that was scrolled away comes back as another element. */
  #realignEditor(): void {
    const cell = this.#addedCell();
    if (cell) this.#editor.moveTo(cell);
  }

  /** The icon acts on the press, before that has taken the focus from the editor. */
  #onPress(entry: Entry, event: MouseEvent): boolean {
    // Returning true leaves the press to the view. Only the main button on the remove icon is
    // handled here.
    if (event.button !== 0 || !(event.target instanceof Element && event.target.closest('.removeEntry'))) return true;
    // Keeps the focus where it is. Otherwise the editor would lose it and might end its edit
    // before the row is removed.
    event.preventDefault();
    this.#remove(entry);
    return false;
  }

  #removeSelected(): void {
    const [entry] = this.selection.getSelection();
    if (!entry) return;
    // Noted before the removal. In [a, b, c], removing b selects c, which has moved to position 1;
    // removing c finds nothing at 2 and falls back to b.
    const at = this.#entries.indexOf(entry);
    this.#remove(entry);
    const next = this.#entries.getAt(at) ?? this.#entries.getAt(at - 1);
    if (next) this.selection.select(next);
  }

  #remove(entry: Entry): void {
    // The row being typed goes by way of the editor, whose cancelling removes it through
    // #endEdit(). Removing it directly would leave the editor open over nothing.
    if (entry === this.#added) this.#editor.cancelEdit();
    else this.#entries.remove(entry);
    // Rows below the removed one move up, and the editor has to follow its own.
    this.#realignEditor();
  }
}

/** An empty text only ends the edit. */
function checkAddress(text: string): true | string {
  const found = MailAddressParser.parseAddresses(text);
  return !text.trim() || (found.length === 1 && found[0].valid) || invalidText();
}

declare global {
  interface ComponentAliases {
    spamwhitelist: Whitelist;
  }
}
