import { media } from '../../../../ui/media.ts';
import { Timer } from '../../../../ui/timers.ts';
import { BelowTopBar } from './BelowTopBar.ts';
import './StatusNotifier.css';

/** How long a message stays: a moment, and some time for each character. Milliseconds. */
const minShowDelay = 2000;
const showDelayLengthCoef = 50;
const maxShowDelay = 15_000;
/** The length of the slide, which the style sheet has too. */
const duration = 500;
const transitionDuration = 200;
const transitionOpacity = 0.8;
/** Until a screen reader has named what gets the focus now. Milliseconds. */
const SPEAKING_DELAY = 200;
/** Then nobody comes across an old text who reads the page by line. Milliseconds. */
const SPOKEN_TIME = 5000;

/**
 * Short messages about what was done, one after another, in a box that slides out from under the top bar:
 *
 *     statusNotifier.notify(tr('Settings saved', 'settings'));
 *
 * What others see anyway is only read aloud: `statusNotifier.say(tr('No messages', 'mail'))`.
 */
export class StatusNotifier {
  /** Hangs from the top bar and cuts off what is above its edge. */
  readonly #el = document.createElement('div');
  readonly #content = document.createElement('div');
  readonly #spoken = document.createElement('div');
  readonly #place = new BelowTopBar(this.#el);
  readonly #queue: string[] = [];
  #current: string | undefined;
  readonly #nextTimer = new Timer(() => this.#showNext());
  readonly #clearTimer = new Timer(() => {
    this.#content.textContent = '';
  });
  readonly #speaking = new Timer();
  /** Every other text ends with a blank: some screen readers don't repeat the one before. */
  #ending = '';

  /**
   * Screen readers read a new text only in an element that they know already, so it is made before the first message.
   */
  prepare(): void {
    if (this.#el.isConnected) return;
    this.#el.id = 'statusNotifier';
    this.#el.dataset.notices = '';
    this.#content.className = 'statusContent';
    this.#content.setAttribute('role', 'status');
    this.#spoken.className = 'aloud';
    this.#spoken.role = 'status';
    this.#el.append(this.#content, this.#spoken);
    document.body.append(this.#el);
  }

  /** Shows a text when those before it have had their time. The same text isn't repeated at once. */
  notify(message: string | undefined): void {
    if (!message || message === (this.#queue[0] ?? this.#current)) return;
    this.#queue.push(message);
    if (this.#current === undefined) this.#slideIn();
  }

  /** Takes the place of what was said before. */
  say(text: string): void {
    this.prepare();
    this.#spoken.textContent = '';
    this.#speaking.restart(SPEAKING_DELAY, () => {
      // a dialog of the system for choosing files still has the window, and the text would go unheard
      if (!document.hasFocus()) return this.#speaking.restart(SPEAKING_DELAY);
      this.#ending = this.#ending ? '' : ' ';
      this.#spoken.textContent = text + this.#ending;
      this.#speaking.restart(SPOKEN_TIME, () => {
        this.#spoken.textContent = '';
      });
    });
  }

  #slideIn(): void {
    this.prepare();
    this.#place.start();
    this.#clearTimer.cancel();
    this.#showNext();
    this.#el.classList.add('shown');
  }

  #showNext(): void {
    const isFollowing = this.#current !== undefined;
    this.#current = this.#queue.shift();
    if (this.#current === undefined) {
      this.#el.classList.remove('shown');
      this.#place.stop();
      this.#clearTimer.restart(duration);
      return;
    }
    this.#content.textContent = this.#current;
    if (isFollowing) this.#pulse();
    this.#nextTimer.restart(Math.min(minShowDelay + showDelayLengthCoef * this.#current.length, maxShowDelay));
  }

  #pulse(): void {
    if (media('(prefers-reduced-motion: reduce)').matches) return;
    this.#content.animate({ opacity: [1, transitionOpacity, 1] }, transitionDuration);
  }
}

let shared: StatusNotifier | undefined;

/** The one of this window. */
export const statusNotifier: Pick<StatusNotifier, 'notify' | 'prepare' | 'say'> = {
  notify: (message) => own().notify(message),
  prepare: () => own().prepare(),
  say: (text) => own().say(text),
};

const own = () => (shared ??= new StatusNotifier());
