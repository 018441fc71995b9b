import { Component, type ComponentConfig } from '../Component.ts';
import { html, nothing } from '../render.ts';
import './fields.css';

export interface ProgressBarConfig extends ComponentConfig {
  /** From 0 to 1; missing: the progress is unknown. */
  value?: number;
  text?: string;
  /** The accessible name; by default the text. */
  label?: string;
  /** Shows how full something is, as of the mailbox: nobody waits for it, so its changes aren't read aloud. */
  isLevel?: boolean;
}

/** Shows how much of a task is done, or only that it is running. */
export class ProgressBar extends Component {
  static override readonly alias: string = 'progressbar';
  static override readonly cls: string = 'progressBar';

  #value: number | undefined;
  #text: string;
  readonly #label: string | undefined;
  readonly #isLevel: boolean;

  constructor(config: ProgressBarConfig = {}) {
    super(config);
    this.#value = config.value;
    this.#text = config.text ?? '';
    this.#label = config.label;
    this.#isLevel = config.isLevel ?? false;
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
    const name = this.#label || text || nothing;
    const value = this.#value ?? nothing;
    // a `progress` element can't be a meter itself
    const bar = this.#isLevel
      ? html`<div role="meter" aria-label=${name} aria-valuenow=${Math.floor((this.#value ?? 0) * 100)}>
          <progress max="1" value=${value} aria-hidden="true"></progress>
        </div>`
      : html`<progress max="1" value=${value} aria-label=${name}></progress>`;
    return html`${bar}${text ? html`<div class="progressText">${text}</div>` : nothing}`;
  }
}

declare global {
  interface ComponentAliases {
    progressbar: ProgressBar;
  }
}
