import { Component, type ComponentConfig } from '../Component.ts';
import { html, nothing } from '../render.ts';
import './fields.css';

export interface ProgressBarConfig extends ComponentConfig {
  /** From 0 to 1; missing: work is going on, and nobody knows how long. */
  value?: number;
  text?: string;
  /** Says what the bar stands for to those who can't see it; missing: the text does. */
  label?: string;
}

/** Shows how far a work has come, or only that it goes on. */
export class ProgressBar extends Component {
  static override readonly alias: string = 'progressbar';
  static override readonly cls: string = 'progressBar';

  #value: number | undefined;
  #text: string;
  readonly #label: string | undefined;

  constructor(config: ProgressBarConfig = {}) {
    super(config);
    this.#value = config.value;
    this.#text = config.text ?? '';
    this.#label = config.label;
  }

  get value(): number | undefined {
    return this.#value;
  }

  updateProgress(value: number | undefined, text = this.#text): void {
    this.#value = value === undefined ? undefined : Math.min(1, Math.max(0, value));
    this.#text = text;
    this.requestUpdate();
  }

  protected override template() {
    const text = this.#text;
    return html`<progress max="1" value=${this.#value ?? nothing} aria-label=${this.#label || text || nothing}></progress>${
      text ? html`<div class="progressText">${text}</div>` : nothing
    }`;
  }
}

declare global {
  interface ComponentAliases {
    progressbar: ProgressBar;
  }
}
