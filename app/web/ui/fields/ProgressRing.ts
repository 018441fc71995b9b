import { Component, type ComponentConfig } from '../Component.ts';
import { html, type Markup } from '../render.ts';
import './ProgressRing.css';

export interface ProgressRingConfig extends ComponentConfig {
  /** From 0 to 1. */
  value?: number;
  /** The accessible name. */
  label: string;
}

/** Shows how far a work has come, in the room of an icon. The rows of a list take `progressRing`. */
export class ProgressRing extends Component {
  static override readonly alias: string = 'progressring';

  readonly #label: string;
  #value: number;

  constructor(config: ProgressRingConfig) {
    super(config);
    this.#label = config.label;
    this.#value = config.value ?? 0;
  }

  updateProgress(value: number): void {
    this.#value = value;
    this.requestUpdate();
  }

  protected override template() {
    return progressRing(this.#value, this.#label);
  }
}

/** `value` is from 0 to 1. */
export function progressRing(value: number, label: string): Markup {
  const percent = Math.round(100 * Math.min(1, Math.max(0, value)));
  return html`<svg class="circle-progress" viewBox="0 0 20 20" role="progressbar" aria-label=${label} aria-valuenow=${percent}>
    <circle cx="10" cy="10" r="8"></circle>
    <circle class="done" cx="10" cy="10" r="8" pathLength="100" stroke-dasharray="${percent} 100"></circle>
  </svg>`;
}

declare global {
  interface ComponentAliases {
    progressring: ProgressRing;
  }
}
