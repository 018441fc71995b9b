import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import { html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import type { LoadState } from '../loading/RangeLoader.ts';
import './LoadSign.css';

export interface LoadSignEvents extends ComponentEvents {
  /** The user wants the missing events to be asked for again. */
  retry: [];
}

/** Milliseconds. Most loads end before. */
const DELAY = 600;

/** Lies over the bottom of the views while events are missing, which would otherwise look like free time. */
export class LoadSign extends Component {
  static override readonly alias: string = 'calloadsign';
  static override readonly cls: string = 'calLoadSign';
  declare readonly events: LoadSignEvents;

  #state: LoadState = 'complete';
  readonly #delay = this.timer(() => this.requestUpdate());

  constructor() {
    super();
    this.el.role = 'status';
  }

  showState(state: LoadState): void {
    if (state === this.#state) return;
    this.#state = state;
    this.#delay.cancel();
    if (state === 'loading') this.#delay.start(DELAY);
    this.requestUpdate();
  }

  protected override template() {
    const { loading, tryAgain } = environment.texts;
    const isSlow = this.#state === 'loading' && !this.#delay.isPending;
    // the button stays in the page, or the second click of a double click would reach the day beneath (`secondClicks.ts`)
    return html`
      <div ?hidden=${!isSlow}><span class="icon loading-icon" aria-hidden="true"></span>${loading}</div>
      <div ?hidden=${this.#state !== 'failed'}>
        <span class="icon error" aria-hidden="true"></span>${tr('Some events could not be loaded.', 'calendar')}
        <button type="button" class="button small" @click=${() => this.fire('retry')}>${tryAgain}</button>
      </div>`;
  }
}

declare global {
  interface ComponentAliases {
    calloadsign: LoadSign;
  }
}
