/*
 * Draws a text in a span and redraws it when the text is replaced.
 */
import { Component, type ComponentConfig } from '../../../../ui/Component.ts';
import { html, type Markup } from '../../../../ui/render.ts';

/** A few words in a bar. */
export class Label extends Component {
  static override readonly tag: string = 'span';
  static override readonly cls: string = 'barLabel';

  #text: string;

  constructor(config: ComponentConfig & { text?: string } = {}) {
    super(config);
    this.#text = config.text ?? '';
  }

  setText(text: string): void {
    this.#text = text;
    // The template reads `#text` only when it runs, so a new text needs this request to appear.
    this.requestUpdate();
  }

  protected override template(): Markup {
    return html`${this.#text}`;
  }
}
