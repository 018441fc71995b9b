import { Component, type ComponentConfig, type ComponentEvents } from '../../../ui/Component.ts';
import { html } from '../../../ui/render.ts';
import './ColorPicker.css';

export interface ColorPickerEvents extends ComponentEvents {
  select: [picker: ColorPicker, color: string];
}

export interface ColorPickerConfig extends ComponentConfig {
  /** Six hexadecimal digits each, in their order; others aren't shown. */
  colors: readonly string[];
  value?: string;
  /** What a colour is called. */
  nameOf?(color: string): string;
  /** Picking the present colour again raises the event too. */
  allowReselect?: boolean;
  /** What the choice is about. */
  label?: string;
  /** It is an entry of a menu, where screen readers expect other roles. */
  isMenuEntry?: boolean;
}

/** Swatches of which one is chosen, by pointer or arrow keys: themes, notes, calendars. */
export class ColorPicker extends Component {
  static override readonly alias: string = 'tavrocolorpicker';
  static override readonly cls: string = 'dedovColorPicker';
  declare readonly events: ColorPickerEvents;

  readonly #colors: readonly string[];
  readonly #nameOf: (color: string) => string;
  readonly #allowReselect: boolean;
  readonly #swatchRole: 'radio' | 'menuitemradio';
  #value: string;

  constructor({
    allowReselect = false,
    colors,
    isMenuEntry = false,
    label,
    nameOf = (color) => `#${color}`,
    value = '',
    ...config
  }: ColorPickerConfig) {
    super(config);
    this.#colors = colors.filter((color) => /^[\da-f]{6}$/i.test(color)); // they go into the page's styles
    this.#nameOf = nameOf;
    this.#allowReselect = allowReselect;
    this.#value = plain(value);
    this.#swatchRole = isMenuEntry ? 'menuitemradio' : 'radio';
    this.el.setAttribute('role', isMenuEntry ? 'group' : 'radiogroup');
    if (label) this.el.setAttribute('aria-label', label);
    this.el.addEventListener('click', (event) => this.#choose(event));
    this.el.addEventListener('keydown', (event) => this.#onKey(event));
  }

  /** The digits of the chosen colour; empty, or one that isn't shown, marks nothing. */
  get value(): string {
    return this.#value;
  }

  /** Chooses a colour, with or without "#". */
  select(color: string, suppressEvent = false): void {
    const value = plain(color);
    if (value === this.#value && !this.#allowReselect) return;
    this.#value = value;
    this.requestUpdate();
    if (!suppressEvent) this.fire('select', this, value);
  }

  override focus(): void {
    this.update();
    this.el.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
  }

  protected override template() {
    const reached = this.#colors.includes(this.#value) ? this.#value : this.#colors[0];
    return html`${this.#colors.map(
      (color) => html`<span
        class="colorPickerLink color-${color}"
        role=${this.#swatchRole}
        tabindex=${color === reached ? 0 : -1}
        title=${this.#nameOf(color)}
        aria-label=${this.#nameOf(color)}
        aria-checked=${String(color === this.#value)}
        data-color=${color}
        style="--color:#${color}"
      ></span>`,
    )}`;
  }

  #choose(event: Event): void {
    const swatch = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-color]') : null;
    if (swatch?.dataset.color && !this.disabled) this.select(swatch.dataset.color);
  }

  #onKey(event: KeyboardEvent): void {
    const swatches = [...this.el.querySelectorAll<HTMLElement>('[data-color]')];
    const at = swatches.indexOf(event.target as HTMLElement); // nothing else in here takes the focus
    const step = STEPS[event.key];
    if (at < 0 || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.key === ' ' || event.key === 'Enter') this.#choose(event);
    else if (step) swatches[(at + step + swatches.length) % swatches.length].focus();
    else return;
    event.preventDefault();
    event.stopPropagation();
  }
}

// moving doesn't choose, because each choice of a theme is saved on the server; up and down are for the menu around it
const STEPS: Readonly<Record<string, number | undefined>> = { ArrowRight: 1, ArrowLeft: -1 };

const plain = (color: string) => color.replace(/^#/, '');

declare global {
  interface ComponentAliases {
    tavrocolorpicker: ColorPicker;
  }
}
