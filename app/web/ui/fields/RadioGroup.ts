import type { Component } from '../Component.ts';
import { child, html, type Markup, nothing } from '../render.ts';
import { BaseField, type FieldConfig } from './BaseField.ts';
import type { SetOptions } from './Field.ts';

export interface RadioOption<V> {
  value: V;
  text: Markup;
  /** Components on the same line, such as the date that belongs to "On". */
  beside?: readonly Component[];
  disabled?: boolean;
}

export interface RadioGroupConfig<V> extends FieldConfig<V> {
  options: readonly RadioOption<V>[];
  /** The choice at first; `null` where none is made yet. */
  value: V;
  /** The options are one below the other; side by side by default. */
  isColumn?: boolean;
}

/**
 * One choice of several, all of them seen.
 *
 *     new RadioGroup<Place>({ label: 'Preview pane', value: 'right', options: [{ value: 'right', text: 'Right' }, …] })
 */
export class RadioGroup<V = unknown> extends BaseField<V> {
  static override readonly alias: string = 'radiogroup';
  static override readonly cls: string = 'field radioGroup';

  readonly #inputs = new Map<RadioOption<V>, HTMLInputElement>();
  readonly #isColumn: boolean;

  constructor(config: RadioGroupConfig<V>) {
    super(config, config.value);
    this.#isColumn = config.isColumn ?? false;
    this.#make(config.options);
  }

  get options(): readonly RadioOption<V>[] {
    return [...this.#inputs.keys()];
  }

  setOptions(options: readonly RadioOption<V>[]): void {
    this.#make(options);
    this.requestUpdate();
  }

  #make(options: readonly RadioOption<V>[]): void {
    const value = this.getValue();
    this.#inputs.clear();
    for (const option of options) {
      for (const part of option.beside ?? []) this.own(part);
      const input = document.createElement('input');
      input.type = 'radio';
      input.name = this.entryId; // the arrow keys move among the buttons of one name
      input.checked = this.isEqual(option.value, value);
      input.addEventListener('change', () => this.#onChange(option));
      this.#inputs.set(option, input);
    }
  }

  /** A value that isn't offered changes nothing. */
  override setValue(value: V | null | undefined, options?: SetOptions): void {
    const next = value === undefined ? this.originalValue : (value as V);
    const isOffered = value === null || this.options.some((option) => this.isEqual(option.value, next));
    super.setValue(isOffered ? next : this.getValue(), options);
  }

  protected override toValue(value: V | null | undefined): V {
    return value as V; // `setValue` has seen to it
  }

  protected get entry(): HTMLElement {
    const inputs = [...this.#inputs.values()];
    return inputs.find((input) => input.checked) ?? inputs.find((input) => !input.disabled) ?? this.el;
  }

  protected body(): Markup {
    return html`<div
      class="boxes ${this.#isColumn ? 'column' : ''}"
      role="radiogroup"
      aria-labelledby=${this.label === undefined ? nothing : `${this.entryId}-label`}
    >
      ${[...this.#inputs].map(
        ([{ beside = [], text }, input]) =>
          html`<div class="boxOption"><label class="boxLine">${child(input)}<span class="boxLabel">${text}</span></label>${beside.map((part) => child(part))}</div>`,
      )}
    </div>`;
  }

  protected showValue(value: V): void {
    for (const [option, input] of this.#inputs) input.checked = this.isEqual(option.value, value);
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    for (const [option, input] of this.#inputs) {
      input.disabled = isDisabled || (option.disabled ?? false) || (isReadOnly && !input.checked);
    }
  }

  #onChange({ value }: RadioOption<V>): void {
    this.take(value);
    if (this.readOnly) this.requestUpdate();
  }
}

declare global {
  interface ComponentAliases {
    radiogroup: RadioGroup;
  }
}
