import type { AutoAway } from '../../channels.ts';

export interface OwnStatus {
  getStatus(): string | undefined;
  setStatus(status: 'away' | 'available'): void;
}

/** Chromium's view of the whole desktop's keyboard and pointer, for which the browser's types have no declaration. */
interface IdleDetector extends EventTarget {
  readonly userState: 'active' | 'idle' | null;
  start(options: { threshold: number; signal: AbortSignal }): Promise<void>;
}

/** Sets the chat status to Away while the user is not at the computer. A status that the user has chosen stays. */
export class UserActivityWatchdog {
  readonly #own: OwnStatus;
  #watching: AbortController | undefined;
  #hasSetAway = false;

  constructor(own: OwnStatus) {
    this.#own = own;
  }

  resetSettings({ isEnabled, minutes }: AutoAway): void {
    this.#watching?.abort();
    this.#follow(false);
    const Detector: (new () => IdleDetector) | undefined = Reflect.get(globalThis, 'IdleDetector');
    if (!isEnabled || !Detector) return;
    this.#watching = new AbortController();
    const { signal } = this.#watching;
    const detector = new Detector();
    detector.addEventListener('change', () => this.#follow(detector.userState === 'idle'), { signal });
    detector
      .start({ threshold: Math.max(minutes, 1) * 60_000, signal })
      .catch((error) => signal.aborted || console.warn('Automatic Away is not available:', error));
  }

  #follow(isIdle: boolean): void {
    const status = this.#own.getStatus();
    if (isIdle && status === 'available') {
      this.#hasSetAway = true;
      this.#own.setStatus('away');
    } else if (!isIdle && this.#hasSetAway) {
      this.#hasSetAway = false;
      if (status === 'away') this.#own.setStatus('available');
    }
  }
}
