/*
 * Shows one check box for each option and keeps the ticked values as a list. The map from option
 * to input, filled once in the constructor, is what the other methods work on: its insertion order
 * gives the order of the boxes, of the arrow keys and of the values. A tick makes `#onChange` read
 * all boxes anew and hand the list to `take`, while values set by code are first cleaned by
 * `toValue` and then shown by `showValue`.
 */
import { child, html, type Markup, nothing } from '../render.ts';
import { BaseField, type FieldConfig } from './BaseField.ts';
import './CheckboxGroup.css';

export interface CheckboxOption<V> {
  value: V;
  text: Markup;
  /** The full name if the text is only a letter: its tooltip and accessible name. */
  name?: string;
  disabled?: boolean;
}

export interface CheckboxGroupConfig<V> extends FieldConfig<readonly V[]> {
  options: readonly CheckboxOption<V>[];
  /** Fills columns of so many boxes, from top to bottom; missing: side by side. */
  rows?: number;
  /** Round buttons that are down while ticked, for short texts such as the initials of weekdays. */
  asButtons?: boolean;
}

const ARROWS: Record<string, number | undefined> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** Any number of several choices. The value lists the ticked ones, in the order of the options. */
export class CheckboxGroup<V = unknown> extends BaseField<readonly V[]> {
  static override readonly alias: string = 'checkboxgroup';
  static override readonly cls: string = 'field checkboxGroup';

  readonly #inputs = new Map<CheckboxOption<V>, HTMLInputElement>();

  constructor(config: CheckboxGroupConfig<V>) {
    super(config, []);
    this.el.classList.toggle('asButtons', config.asButtons === true);
    this.el.classList.toggle('inColumns', config.rows !== undefined);
    if (config.rows !== undefined) this.el.style.setProperty('--rows', String(config.rows));
    for (const option of config.options) {
      const input = document.createElement('input');
      input.type = 'checkbox';
      input.checked = this.getValue().includes(option.value);
      if (option.name) input.setAttribute('aria-label', option.name);
      input.addEventListener('change', () => this.#onChange());
      this.#inputs.set(option, input);
    }
  }

  override isEqual(one: readonly V[], other: readonly V[]): boolean {
    // Equal length and membership are enough only while no list repeats a value; [0, 1] and [1, 0]
    // count as equal.
    return one.length === other.length && one.every((value) => other.includes(value));
  }

  protected get entry(): HTMLElement {
    // With all boxes disabled the field's own element stands in, so that the base class still has
    // an element for its ARIA attributes.
    return this.#enabledInputs[0] ?? this.el;
  }

  protected body(): Markup {
    // The id is that of the label which `BaseField` draws; without a label no such element exists,
    // so the attribute is left out.
    return html`<div class="boxes" role="group"
      aria-labelledby=${this.label === undefined ? nothing : `${this.entryId}-label`}>
      ${[...this.#inputs].map(
        ([{ name, text }, input]) =>
          html`<label class="boxLine" title=${name ?? nothing}>${child(input)}<span class="boxLabel">${text}</span></label>`,
      )}
    </div>`;
  }

  protected override toValue(values: readonly V[] | null | undefined): readonly V[] {
    // Sorts by the options and drops what isn't among them: with options 1, 2, 3, 0 the list [0,
    // 9, 1] becomes [1, 0]. Null or undefined gives an empty list.
    return [...this.#inputs.keys()].map(({ value }) => value).filter((value) => values?.includes(value));
  }

  protected showValue(values: readonly V[]): void {
    for (const [{ value }, input] of this.#inputs) input.checked = values.includes(value);
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    for (const [option, input] of this.#inputs) {
      input.disabled = isDisabled || (option.disabled ?? false);
      input.setAttribute('aria-readonly', String(isReadOnly));
    }
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    const step = ARROWS[event.key];
    const inputs = this.#enabledInputs;
    const at = event.target instanceof HTMLInputElement ? inputs.indexOf(event.target) : -1;
    if (step !== undefined && at >= 0) {
      event.preventDefault();
      // Wraps at both ends: of three boxes, 2 + 1 gives 3 % 3 = 0, the first, and 0 - 1 gives -1,
      // which `at` reads as the last.
      inputs.at((at + step) % inputs.length)?.focus();
    }
    super.onKeyDown(event);
  }

  /**
   * Goes by the inputs, to which `syncEntry` brings an option's `disabled` only when the field is
   * drawn.
   */
  get #enabledInputs(): HTMLInputElement[] {
    return [...this.#inputs.values()].filter((input) => !input.disabled);
  }

  #onChange(): void {
    // check boxes have no read-only state in HTML
    if (this.readOnly) this.showValue(this.getValue());
    else this.take([...this.#inputs].filter(([, input]) => input.checked).map(([{ value }]) => value));
  }
}

declare global {
  interface ComponentAliases {
    checkboxgroup: CheckboxGroup;
  }
}
