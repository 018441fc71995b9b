/*
 * Wraps one native check box as a field of true or false. A press reaches `#onChange` through the
 * input's `change` event and goes on by `take` into the value that `BaseField` keeps; a value set
 * by code comes the other way, through `showValue`, and touches only the box. While the field is
 * read-only, the kept value wins and the tick is undone.
 */
import { child, html, type Markup } from '../render.ts';
import { BaseField, type FieldConfig } from './BaseField.ts';

export interface CheckboxConfig extends FieldConfig<boolean> {
  /** Words behind the box; a press on them ticks it too. */
  boxLabel?: Markup;
}

/** A box that is ticked or not. */
export class Checkbox extends BaseField<boolean> {
  static override readonly alias: string = 'checkbox';
  static override readonly cls: string = 'field checkboxField';

  readonly input = document.createElement('input');
  #boxLabel: Markup;

  constructor(config: CheckboxConfig = {}) {
    super(config, false);
    this.#boxLabel = config.boxLabel;
    this.input.type = 'checkbox';
    this.input.id = this.entryId;
    // The base constructor keeps the first value but doesn't call `showValue`, so the box is set
    // here.
    this.input.checked = this.getValue();
    this.input.addEventListener('change', () => this.#onChange());
  }

  get checked(): boolean {
    return this.getValue();
  }

  setBoxLabel(text: Markup): void {
    this.#boxLabel = text;
    this.requestUpdate();
  }

  protected get entry(): HTMLElement {
    return this.input;
  }

  protected body(): Markup {
    return html`<label class="boxLine">${child(this.input)}<span class="boxLabel">${this.#boxLabel}</span></label>`;
  }

  protected showValue(value: boolean): void {
    // Setting `checked` by code raises no `change` event, so this doesn't lead back into
    // `#onChange`.
    this.input.checked = value;
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    this.input.disabled = isDisabled;
    this.input.setAttribute('aria-readonly', String(isReadOnly));
  }

  #onChange(): void {
    // check boxes have no read-only state in HTML
    if (this.readOnly) this.input.checked = this.getValue();
    else this.take(this.input.checked);
  }
}

declare global {
  interface ComponentAliases {
    checkbox: Checkbox;
  }
}
