// The few components that only the library's forms need.
import { Button, type ButtonConfig } from '../../../../../ui/buttons/Button.ts';
import { Container, type ContainerConfig } from '../../../../../ui/Container.ts';
import { BaseField, type FieldConfig } from '../../../../../ui/fields/BaseField.ts';
import { NumberField, type NumberFieldConfig } from '../../../../../ui/fields/NumberField.ts';
import { TextField, type TextFieldConfig } from '../../../../../ui/fields/TextField.ts';
import { child, html, type Markup, nothing } from '../../../../../ui/render.ts';
import { tr } from '../../../../../webmail/locale/translate.ts';

/** Shows a value in a form that a function gives it. */
export class ViewField extends BaseField<unknown> {
  static override readonly cls: string = 'field displayField';

  readonly #view: (value: unknown) => Markup;

  /**
   * The view function is stored after the base constructor returns, so the base must not render
   * the body while it constructs: `#view` doesn't exist on the object until then. The spread comes
   * second, so a config can still set `isFormField` itself.
   */
  constructor(config: FieldConfig<unknown>, view: (value: unknown) => Markup) {
    super({ isFormField: false, ...config }, '');
    this.#view = view;
  }

  protected get entry(): HTMLElement {
    return this.el;
  }

  protected body(): Markup {
    return html`<output class="displayValue selectable" id=${this.entryId}>${this.#view(this.getValue())}</output>`;
  }

  /**
   * Nothing is written into the element here: the update renders the body again, which calls
   * `#view` with the current value.
   */
  protected showValue(): void {
    this.requestUpdate();
  }
}

export class Slider extends BaseField<number> {
  static override readonly cls: string = 'field slider';

  readonly #input = document.createElement('input');

  constructor({
    maxValue = 100,
    minValue = 0,
    ...config
  }: FieldConfig<number> & { minValue?: number; maxValue?: number }) {
    super(config, minValue);
    // The order matters. The type must be set before `valueAsNumber`, which throws on a text
    // input, and the limits before the value, because a range input clamps to the limits it has at
    // that time: 150 with a `maxValue` of 200 would end as 100 if the limits came later.
    Object.assign(this.#input, { type: 'range', id: this.entryId, min: minValue, max: maxValue });
    this.#input.valueAsNumber = this.getValue();
    this.#input.addEventListener('input', () => this.take(this.#input.valueAsNumber));
  }

  protected get entry(): HTMLElement {
    return this.#input;
  }

  protected body(): Markup {
    return child(this.#input);
  }

  /**
   * Assigning the value from a script fires no `input` event, so this doesn't lead back into
   * `take`.
   */
  protected showValue(value: number): void {
    this.#input.valueAsNumber = value;
  }

  /**
   * HTML's `readonly` has no effect on a range input, so a read-only slider is disabled as well.
   */
  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    this.#input.disabled = isReadOnly || isDisabled;
  }
}

/** A number that buttons and the arrow keys count up and down. */
export class Spinner extends NumberField {
  readonly #limits: NumberFieldConfig;
  readonly #buttons = [
    this.#button('arrowDown', tr('Decrease', 'wlibButtons'), -1),
    this.#button('arrowUp', tr('Increase', 'wlibButtons'), 1),
  ];

  constructor(config: NumberFieldConfig) {
    super(config);
    this.#limits = config;
  }

  protected override body(): Markup {
    return withButtons(super.body(), this.#buttons);
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'ArrowUp' || event.key === 'ArrowDown') {
      // Otherwise the arrow keys would also move the caret in the entry.
      event.preventDefault();
      this.#step(event.key === 'ArrowUp' ? 1 : -1);
    } else super.onKeyDown(event);
  }

  #button(iconCls: string, tooltip: string, step: number): Button {
    return this.own(new Button({ iconCls, tooltip, isTabStop: false, run: () => this.#step(step) }));
  }

  /**
   * An empty field counts from 0, and the result is clamped: with a `minValue` of 5, one step up
   * from empty gives 1 and so 5; with a `maxValue` of 2, a step up from 2 stays at 2. If the
   * limits contradict each other, the upper one wins.
   */
  #step(by: number): void {
    const { maxValue = Number.POSITIVE_INFINITY, minValue = Number.NEGATIVE_INFINITY } = this.#limits;
    if (!this.readOnly) this.setValue(Math.min(Math.max((this.getValue() ?? 0) + by, minValue), maxValue));
  }
}

/** A text with buttons beside it. */
export class TriggerField extends TextField {
  readonly #buttons: Button[];

  constructor(config: TextFieldConfig, triggers: readonly ButtonConfig[]) {
    super(config);
    this.#buttons = triggers.map((trigger) => this.own(new Button(trigger)));
  }

  protected override body(): Markup {
    return withButtons(super.body(), this.#buttons);
  }
}

export class Fieldset extends Container {
  static override readonly tag: string = 'fieldset';
  static override readonly cls: string = 'fieldset';
  static override readonly bodyCls: string = 'fieldsetBody';
  static override readonly layout = 'fields';

  constructor(config: ContainerConfig & { label?: string }) {
    super(config);
    // Set as `textContent`, so markup in a label is shown as typed. A missing or empty label gives
    // no legend.
    if (config.label) this.el.prepend(Object.assign(document.createElement('legend'), { textContent: config.label }));
  }
}

/**
 * A falsy address gives no image at all, rather than one whose source is the text `undefined` or
 * `null`.
 */
export function picture(address: unknown, description = ''): Markup {
  return address ? html`<img src=${String(address)} alt=${description} />` : nothing;
}

function withButtons(entry: Markup, buttons: readonly Button[]): Markup {
  return html`<div class="withButtons">${entry}${buttons.map((button) => child(button))}</div>`;
}
