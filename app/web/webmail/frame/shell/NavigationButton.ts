/*
 * Draws a module's button either as an icon or as its name, with a count beside it when there is
 * one. The form is decided anew at each drawing from the look, the window's width and the button's
 * text. `setCount` stores the number, asks for a new drawing and tells listeners through
 * `countchange`. Clicks on the inner button are handed to the inherited `click`.
 */
import { Button, type ButtonConfig, type ButtonEvents } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import { media } from '../../../ui/media.ts';
import { html, nothing } from '../../../ui/render.ts';
import './NavigationButton.css';

export interface NavigationButtonEvents extends ButtonEvents {
  countchange: [button: NavigationButton];
}

export interface NavigationButtonConfig extends ButtonConfig {
  /** Shows a number, as soon as `setCount` has set one. */
  hasCounter?: boolean;
}

/** The bar of the older look has room for the names of its buttons. */
const ROOM_FOR_NAMES = '(min-width: 1279px)';

/** A button that leads to a module. It stays pressed until another one is. */
export class NavigationButton extends Button {
  static override readonly alias: string = 'navigationbutton';
  static override readonly cls: string = 'navigationButton';
  declare readonly events: NavigationButtonEvents;

  readonly #hasCounter: boolean;
  readonly #tooltip: string;
  #count = 0;

  constructor(config: NavigationButtonConfig) {
    super(config);
    this.#hasCounter = config.hasCounter ?? false;
    this.#tooltip = config.tooltip ?? '';
    // Fires only when the width crosses 1279 px, in either direction. The newer look never shows
    // text, so it needs no listener.
    if (environment.look === 'older') this.listen(media(ROOM_FOR_NAMES), 'change', () => this.requestUpdate());
  }

  get count(): number {
    return this.#count;
  }

  /**
   * Without `hasCounter` nothing is stored or fired. A negative count becomes 0, which shows no
   * number; listeners are told even if the number stays the same.
   */
  setCount(count: number): this {
    if (this.#hasCounter) {
      this.#count = Math.max(0, count);
      this.requestUpdate();
      this.fire('countchange', this);
    }
    return this;
  }

  protected override template() {
    const hasText = Boolean(this.text) && environment.look === 'older' && media(ROOM_FOR_NAMES).matches;
    const name = this.#tooltip || this.text;
    const { pressed } = this;
    for (const [cls, isOn] of Object.entries({ pressed, textButton: hasText, iconButton: !hasText })) {
      this.el.classList.toggle(cls, isOn);
    }
    // Visible text names the button by itself, number included, so a label is set only for the
    // icon: "Calendar here, 5".
    return html`<button
      type="button"
      tabindex="0"
      title=${(hasText ? this.#tooltip : name) || nothing}
      aria-label=${hasText ? nothing : this.#count ? `${name}, ${this.#count}` : name}
      aria-pressed=${String(pressed)}
      aria-disabled=${this.disabled ? 'true' : nothing}
      @click=${this.#onClick}
    >
      ${
        hasText
          ? html`<span class="text">${this.text}</span>`
          : html`<span class="icon ${this.iconCls}" aria-hidden="true"></span>`
      }${this.#count ? html`<span class="buttonCount redDotCount">${this.#count}</span>` : nothing}
    </button>`;
  }

  readonly #onClick = (event: Event): void => {
    event.stopPropagation();
    this.click(event);
  };
}

declare global {
  interface ComponentAliases {
    navigationbutton: NavigationButton;
  }
}
