/*
 * Shows a value as read-only output in a field's frame. The body is drawn from the current value,
 * with a slot in front that stays empty here and that the icon variant fills with an element it
 * keeps. A new value only asks for a redraw, while the icon is changed directly on its element.
 */
import { child, html, type Markup, nothing } from '../render.ts';
import { BaseField, type FieldConfig } from './BaseField.ts';

export interface DisplayFieldConfig extends FieldConfig<Markup> {}

/** A value to read among fields to fill in. A text stays text; only a template brings markup. */
export class DisplayField extends BaseField<Markup> {
  static override readonly alias: string = 'displayfield';
  static override readonly cls: string = 'field displayField';

  constructor(config: DisplayFieldConfig = {}) {
    // The default stands before the spread, so a config can still set `isFormField` to true.
    super({ isFormField: false, ...config }, '');
  }

  protected get entry(): HTMLElement {
    return this.el;
  }

  protected body(): Markup {
    return html`<output class="displayValue selectable" id=${this.entryId}>${this.icon()}${this.getValue()}</output>`;
  }

  protected icon(): Markup {
    return nothing;
  }

  protected showValue(_value: Markup): void {
    this.requestUpdate();
  }
}

export interface IconDisplayFieldConfig extends DisplayFieldConfig {
  iconCls?: string;
  iconHidden?: boolean;
}

/** The same with an icon in front, which others may colour. */
export class IconDisplayField extends DisplayField {
  static override readonly alias: string = 'icondisplayfield';
  static override readonly cls: string = 'field displayField iconDisplayField';

  /**
   * Created only once the base constructor has returned, so `icon()` must not run during
   * `super(config)`.
   */
  readonly #icon = document.createElement('span');

  constructor(config: IconDisplayFieldConfig = {}) {
    super(config);
    this.#icon.className = `iconDisplayFieldIcon icon ${config.iconCls ?? ''}`;
    this.#icon.hidden = config.iconHidden ?? false;
  }

  getIcon(): HTMLElement {
    return this.#icon;
  }

  showIcon(): void {
    this.setIconVisible(true);
  }

  hideIcon(): void {
    this.setIconVisible(false);
  }

  setIconVisible(visible: boolean): void {
    this.#icon.hidden = !visible;
  }

  protected override icon(): Markup {
    // Each draw gets the same element, so a class or colour set through `getIcon()` outlasts a
    // redraw.
    return child(this.#icon);
  }
}

declare global {
  interface ComponentAliases {
    displayfield: DisplayField;
    icondisplayfield: IconDisplayField;
  }
}
