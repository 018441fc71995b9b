import { environment } from '../environment.ts';
import { plainSigns } from '../inputMethods.ts';
import { child, type Markup } from '../render.ts';
import { BaseField, type FieldConfig } from './BaseField.ts';
import type { SetOptions } from './Field.ts';
import { writeText } from './writeText.ts';

export interface EntryConfig<V> extends FieldConfig<V> {
  /** Shown while nothing is typed. */
  emptyText?: string;
  /** True by default. */
  allowBlank?: boolean;
  /** The whole text is selected whenever the field takes the focus. */
  selectOnFocus?: boolean;
  /** Only characters that fit can be typed. What is pasted is judged with the value. */
  maskRe?: RegExp;
  /** What the browser may fill in by itself; nothing by default. */
  autocomplete?: string;
}

/** A field with a text that can be typed. It writes the input only when the text differs. */
export abstract class EntryField<V> extends BaseField<V> {
  readonly input: HTMLInputElement | HTMLTextAreaElement;
  allowBlank: boolean;

  readonly #config: EntryConfig<V>;
  #selectsOnRelease = false;

  constructor(
    config: EntryConfig<V>,
    empty: V,
    input: HTMLInputElement | HTMLTextAreaElement = document.createElement('input'),
  ) {
    super(config, empty);
    this.#config = config;
    this.allowBlank = config.allowBlank ?? true;
    this.input = input;
    input.id = this.entryId;
    input.className = 'textbox';
    input.setAttribute('autocomplete', config.autocomplete ?? 'off');
    if (config.emptyText) input.placeholder = config.emptyText;
    input.addEventListener('input', (event) => this.onInput(event as InputEvent));
    input.addEventListener('beforeinput', (event) => this.#sift(event as InputEvent));
    if (config.selectOnFocus) {
      // the release of the button that brought the focus would put the caret there
      input.addEventListener('pointerdown', () => (this.#selectsOnRelease = !this.hasFocus));
      (input as HTMLElement).addEventListener('pointerup', (event) => {
        // in Safari even after the click; a finger may need its release for the keyboard on the screen
        if (this.#selectsOnRelease && event.pointerType === 'mouse' && event.button === 0) event.preventDefault();
      });
      // a hand that trembles ends its press with a drag
      for (const end of ['click', 'dragend']) input.addEventListener(end, () => this.#selectAfterPress());
    }
  }

  override setValue(value: V | null | undefined, options?: SetOptions): void {
    const { input } = this;
    const { selectionEnd, selectionStart, value: before } = input;
    super.setValue(value, options);
    if (!options?.initial) return;
    writeText(input, input.value); // what was typed and deleted again must not come back in another record
    if (!this.hasFocus || before === input.value) return;
    // others have changed the record while the user is in the field
    const [start, end] = [selectionStart, selectionEnd].map((place) => placeIn(input.value, before, place ?? 0));
    this.selectText(start, end);
  }

  /** The text in the field, as typed. */
  getRawValue(): string {
    return this.input.value;
  }

  isEmpty(): boolean {
    return this.getRawValue().trim() === '';
  }

  get emptyText(): string {
    return this.input.placeholder;
  }

  setEmptyText(text: string): void {
    this.input.placeholder = text;
  }

  selectText(start = 0, end = this.input.value.length): void {
    this.input.setSelectionRange(start, end);
  }

  override getErrors(value?: V): string[] {
    if (!this.isEmpty()) return [...this.textErrors(this.getRawValue()), ...super.getErrors(value)];
    return this.allowBlank ? super.getErrors(value) : [environment.texts.fields.blank];
  }

  /** What is wrong with a text, before it becomes the value. */
  protected textErrors(_text: string): string[] {
    return [];
  }

  /** The value of a typed text. */
  protected abstract parse(text: string): V;

  protected abstract format(value: V): string;

  protected get entry(): HTMLElement {
    return this.input;
  }

  protected body(): Markup {
    return child(this.input);
  }

  protected showValue(value: V): void {
    this.showText(this.format(value));
  }

  /** The user's undo steps last until another text is shown. */
  protected showText(text: string): void {
    if (this.input.value !== text) writeText(this.input, text);
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    this.input.readOnly = isReadOnly;
    this.input.disabled = isDisabled;
  }

  protected onInput(_event: InputEvent): void {
    this.clearInvalid();
    this.take(this.parse(this.input.value));
  }

  protected override onFocus(event: FocusEvent): void {
    super.onFocus(event);
    if (this.#config.selectOnFocus) this.input.select();
  }

  #selectAfterPress(): void {
    const { selectionEnd, selectionStart } = this.input;
    // a selection that the press itself has drawn is what the user wants
    if (this.#selectsOnRelease && selectionStart === selectionEnd) this.input.select();
    this.#selectsOnRelease = false;
  }

  #sift(event: InputEvent): void {
    const { maskRe } = this.#config;
    if (this.#selectsOnRelease && /Drag|Drop/.test(event.inputType)) {
      event.preventDefault(); // in Safari a trembling hand drags the words that the focus has selected into themselves
      return;
    }
    this.#selectsOnRelease = false; // the next letter must not replace one that was typed before the release
    // who wants a deleted mail back, with the focus in the list, must not lose words of the subject
    const isElsewhere = /^history/.test(event.inputType) && !document.activeElement?.matches(':read-write');
    if (isElsewhere) event.preventDefault();
    if (event.inputType !== 'insertText' || !event.data || !maskRe) return;
    if (![...plainSigns(event.data)].every((character) => maskRe.test(character))) event.preventDefault();
  }
}

/** Where a place in a text is after a change before or behind it; at the end if it was changed itself. */
function placeIn(text: string, before: string, place: number): number {
  const rest = before.slice(place);
  if (text.endsWith(rest)) return text.length - rest.length;
  return text.startsWith(before.slice(0, place)) ? place : text.length;
}
