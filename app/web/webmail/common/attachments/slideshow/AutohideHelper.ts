import { Source, type SourceEvents } from '../../../../ui/Source.ts';

export interface AutohideEvents extends SourceEvents {
  /** The controls have come or gone. */
  change: [];
}

/** Whether a group of controls is hidden because the user has been idle for a while. */
export class AutohideHelper extends Source {
  declare readonly events: AutohideEvents;

  readonly #delay: number;
  readonly #timer = this.timer(() => this.#setHidden(true));
  #isAutohidden = false;

  constructor(delay: number) {
    super();
    this.#delay = delay;
  }

  get isAutohidden(): boolean {
    return this.#isAutohidden;
  }

  forceShow(): void {
    this.#setHidden(false);
    this.forceAutohide();
  }

  /** Starts the delay anew. */
  forceAutohide(): void {
    this.#timer.restart(this.#delay);
  }

  /** The pointer has moved: over this group's controls they stay, and over another group's they are left to go. */
  follow(over: AutohideHelper | undefined): void {
    if (!over) this.forceShow();
    else if (over !== this) this.#timer.start(this.#delay);
    else {
      this.#timer.cancel();
      this.#setHidden(false);
    }
  }

  #setHidden(isHidden: boolean): void {
    if (isHidden === this.#isAutohidden) return;
    this.#isAutohidden = isHidden;
    this.fire('change');
  }
}
