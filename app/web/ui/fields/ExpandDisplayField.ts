import { environment } from '../environment.ts';
import { html, type Markup } from '../render.ts';
import { DisplayField, type DisplayFieldConfig } from './DisplayField.ts';
import { watchWidth } from './watchWidth.ts';

export interface ExpandDisplayFieldConfig extends DisplayFieldConfig {
  /** The number of lines shown at first; three by default. */
  maxLines?: number;
  /** What the user presses to see the rest. */
  linkLabel?: string;
  /** Turns a plain text into markup in which its addresses can be followed. */
  detectLinks?(text: string): Markup;
}

/** A text of which only the first lines are seen, until the user wants to read more. */
export class ExpandDisplayField extends DisplayField {
  static override readonly alias: string = 'expanddisplayfield';
  static override readonly cls: string = 'field displayField expandDisplayField';

  readonly #config: ExpandDisplayFieldConfig;
  #isCollapsed = true;

  constructor(config: ExpandDisplayFieldConfig = {}) {
    super(config);
    this.#config = config;
    this.el.style.setProperty('--lines', String(config.maxLines ?? 3));
  }

  expand(): void {
    this.#isCollapsed = false;
    this.requestUpdate();
  }

  collapse(): void {
    this.#isCollapsed = true;
    this.requestUpdate();
  }

  protected override body(): Markup {
    const value = this.getValue();
    const { detectLinks, linkLabel = environment.texts.readMore } = this.#config;
    return html`<output class="displayValue selectable ${this.#isCollapsed ? 'collapsed' : ''}" id=${this.entryId}>${
      typeof value === 'string' && detectLinks ? detectLinks(value) : value
    }</output
      ><button type="button" class="readMore" aria-expanded=${String(!this.#isCollapsed)} @click=${() => this.#readOn()}>
        ${linkLabel}
      </button>`;
  }

  /** The button disappears, so the focus moves to the text. */
  #readOn(): void {
    const text = this.el.querySelector('output');
    if (text) text.tabIndex = -1;
    text?.focus({ preventScroll: true });
    this.expand();
  }

  protected override showValue(value: Markup): void {
    this.#isCollapsed = true;
    super.showValue(value);
  }

  protected override afterFirstDraw(): void {
    super.afterFirstDraw();
    const text = this.el.querySelector('output');
    if (text) watchWidth(this, text, () => this.collapse());
  }

  protected override draw(): void {
    super.draw();
    const text = this.el.querySelector('output');
    const isCut = text !== null && this.#isCollapsed && text.scrollHeight > text.clientHeight + 1;
    this.el.querySelector('.readMore')?.toggleAttribute('hidden', !isCut);
  }
}

declare global {
  interface ComponentAliases {
    expanddisplayfield: ExpandDisplayField;
  }
}
