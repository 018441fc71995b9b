import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { QuickSearchComboBox } from '../../../ui/fields/QuickSearchComboBox.ts';
import type { Hints } from './Hints.ts';
import { Item } from './Item.ts';
import './search.css';
import type { SavedSearch, SearchRecord } from './searchTypes.ts';
import { afterCondition } from './searchWords.ts';

export interface InputEvents extends ComponentEvents {
  runsearch: [];
  /** A condition outside the input has changed. Unlike `runsearch` it doesn't end a search that has become empty. */
  refinesearch: [];
  resetsearch: [];
  /** The bubbles or the text have changed. */
  change: [];
}

export interface InputConfig {
  itemId: string;
  /** The whole box around the input: hints hang from it, and a press in it is none outside them. */
  anchor: HTMLElement;
  /** An input that is already in the page, to be used. */
  input?: HTMLInputElement;
}

const DEFAULT_QUERY_DELAY = 100;

/** A strip of bubbles and a text field. It handles their keys and drives the attached hints list. */
export class Input extends Component {
  static override readonly alias: string = 'quicksearchinput';
  static override readonly cls: string = 'quicksearchinput';
  declare readonly events: InputEvents;

  readonly field: QuickSearchComboBox;
  readonly anchor: HTMLElement;

  readonly #bubbles: Item[] = [];
  #hints: Hints | undefined;
  #emptyText = '';

  constructor({ anchor, input, itemId }: InputConfig) {
    super({ itemId });
    this.anchor = anchor;
    const field = (this.field = this.own(new QuickSearchComboBox({ value: input?.value }, input)));
    field.mount(this.el);
    field.input.enterKeyHint = 'search';
    field.input.spellcheck = false;
    field.on('query', (_, query) => this.#hints?.comboChanged(query));
    field.on('keydown', () => this.#allowHints());
    field.on('specialkey', (_, event) => this.#onFieldKey(event));
    field.afterBlur = (event) => this.#hints?.comboPostBlur(event);
    // a focus that comes back after a press elsewhere opens nothing over the list
    this.listen(field.input, 'click', () => this.#hints?.comboFocus());
    this.listen(field.input, 'keyup', ({ key }) => key === 'Tab' && this.#hints?.comboFocus());
    this.listen(field.input, 'blur', () => this.#hints?.comboBlur());
    this.listen(field.input, 'input', () => {
      this.#allowHints();
      this.fire('change');
    });
  }

  get hints(): Hints | undefined {
    return this.#hints;
  }

  setHints(hints: Hints | undefined): void {
    this.#hints?.disable();
    this.#hints = hints;
    this.field.queryDelay = hints?.queryDelay ?? DEFAULT_QUERY_DELAY;
    const { input } = this.field;
    input.role = hints ? 'combobox' : 'searchbox';
    input.ariaExpanded = hints ? 'false' : null;
    input.ariaAutoComplete = hints ? 'list' : null;
    hints?.setQuicksearch(this);
    hints?.enable();
  }

  /** The typed text. */
  get text(): string {
    return this.field.getRawValue();
  }

  get isEmpty(): boolean {
    return this.#bubbles.length === 0 && this.text === '';
  }

  /** The search in the server's language. */
  getValue(): string {
    if (this.#bubbles.length === 0) return this.text;
    return [...this.#bubbles.map((bubble) => bubble.getValue()), afterCondition(this.text)].filter(Boolean).join(' ');
  }

  setValue(text: string): void {
    this.field.cancelQuery();
    this.field.setValue(text);
    this.#changed();
  }

  clearCombo(): void {
    this.setValue('');
  }

  setEmptyText(text: string): void {
    this.#emptyText = this.field.input.ariaLabel = text;
    this.#changed();
  }

  /** Adds a bubble, unless one has that value now, and searches. */
  addBubble(record: SearchRecord): void {
    if (!this.#bubbles.some((bubble) => bubble.getRecord().value === record.value)) this.#insert(record);
    this.#changed();
    this.el.scrollLeft = this.el.scrollWidth;
    this.runSearch(); // also for a double: the text that led to it is gone
  }

  runSearch(): void {
    this.fire('runsearch');
  }

  save(): SavedSearch {
    return { bubbles: this.#bubbles.map((bubble) => bubble.getRecord()), text: this.text };
  }

  /** Shows a search without running it. */
  restore({ bubbles, text }: SavedSearch): void {
    for (const bubble of this.#bubbles.splice(0)) bubble.destroy();
    for (const record of bubbles) this.#insert(record);
    this.setValue(text);
  }

  reset(): void {
    if (this.#bubbles.some(({ el }) => el.contains(document.activeElement))) this.focus();
    this.restore({ bubbles: [], text: '' });
  }

  override focus(): void {
    this.field.input.focus();
  }

  #allowHints(): void {
    if (this.#hints) this.#hints.doNotOpen = false;
  }

  #changed(): void {
    this.field.setEmptyText(this.#bubbles.length > 0 ? '' : this.#emptyText);
    this.fire('change');
  }

  #insert(record: SearchRecord): void {
    const bubble = this.own(new Item(record));
    this.#bubbles.push(bubble);
    bubble.on('valuechange', () => this.runSearch());
    bubble.listen(bubble.el, 'keydown', (event) => this.#onBubbleKey(bubble, event));
    bubble.mount(this.el, this.field.el);
  }

  #remove(index: number): void {
    for (const bubble of this.#bubbles.splice(index, 1)) bubble.destroy();
    this.#changed();
    this.runSearch();
  }

  /** The text field follows the last bubble. */
  #focusAt(index: number): void {
    (this.#bubbles[Math.max(0, index)] ?? this).focus();
  }

  #onEnter(): void {
    const hints = this.#hints;
    if (hints && !hints.comboEnter()) return;
    if (hints) hints.doNotOpen = this.getValue() !== '';
    this.runSearch();
  }

  #onFieldKey(event: KeyboardEvent): void {
    if (this.#usesFieldKey(event)) event.preventDefault();
  }

  #usesFieldKey(event: KeyboardEvent): boolean {
    const { field } = this;
    const hints = this.#hints;
    const last = this.#bubbles.length - 1;
    const isBehindBubble = last >= 0 && field.caretPosition === 0 && field.selectionLength === 0;
    // these keys act on the rows, which must be those of the text as it is now
    if (['Enter', 'ArrowDown', 'ArrowUp'].includes(event.key)) field.flushQuery();
    switch (event.key) {
      case 'Enter':
        this.#onEnter();
        return true;
      case 'Escape':
        field.cancelQuery();
        if (!hints?.isVisible()) this.fire('resetsearch');
        else {
          hints.hide();
          event.stopPropagation();
        }
        return true;
      case 'ArrowDown':
        hints?.comboKeyDown();
        return true;
      case 'ArrowUp':
        hints?.comboKeyUp();
        return true;
      case 'Tab':
        return !event.shiftKey && Boolean(hints?.comboTab());
      case 'Backspace':
        if (isBehindBubble) this.#remove(last);
        return isBehindBubble;
      case 'ArrowLeft':
        if (isBehindBubble) this.#focusAt(last);
        return isBehindBubble;
      case 'Home':
        if (last < 0 || event.shiftKey) return false;
        this.#focusAt(0);
        return true;
      default:
        return false;
    }
  }

  #onBubbleKey(bubble: Item, event: KeyboardEvent): void {
    const index = this.#bubbles.indexOf(bubble);
    const goesBack = event.key === 'Tab' && event.shiftKey;
    if (goesBack && index === 0) return; // out of the box
    const actions: Partial<Record<string, () => unknown>> = {
      Enter: () => this.#onEnter(),
      Escape: () => this.fire('resetsearch'),
      ArrowDown: () => bubble.openSelector(),
      ArrowLeft: () => this.#focusAt(index - 1),
      ArrowRight: () => this.#focusAt(index + 1),
      Tab: () => this.#focusAt(goesBack ? index - 1 : index + 1),
      Home: () => this.#focusAt(0),
      End: () => this.focus(),
      Backspace: () => index > 0 && this.#remove(index - 1),
      Delete: () => {
        this.#focusAt(index + 1);
        this.#remove(index);
      },
    };
    const action = actions[event.key];
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  }
}

declare global {
  interface ComponentAliases {
    quicksearchinput: Input;
  }
}
