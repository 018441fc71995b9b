import type { Off } from '../Source.ts';
import { Timer } from '../timers.ts';

/** What is read of a wheel event. */
export type WheelStep = Pick<WheelEvent, 'deltaX' | 'deltaY'> & { deltaMode?: number };

/** `WheelEvent.DOM_DELTA_PIXEL`. A wheel that measures in lines or pages has notches, however small its numbers are. */
const IN_PIXELS = 0;
const LONGEST_BURST = 10_000;

/**
 * Distinguishes a touch pad, which sends many small steps, from a wheel with notches. The first event of a burst
 * decides for all of it. Register an element before you listen to its wheel, so that the state includes the event you
 * get:
 *
 *     this.own(pointingDevice.registerWheelScroller(this.el));
 */
export class PointingDevice {
  /** A burst ends so many milliseconds after its last event. */
  readonly delayAfterScroll = 200;
  /** The most pixels to scroll for one event of a precise device. */
  readonly maxWheelDelta = 16;
  /** The smallest step of a wheel with notches. */
  readonly standardWheelDelta = 12;

  /** The current burst comes from a precise device. */
  isResponsiveScrolling = false;
  /** No burst is running: the next event begins one. */
  isScrollFiredByUser = true;
  /** The events of the current burst, the latest included. */
  eventCounter = 0;

  /** An event passes every watched element around its target, and must be examined only once. */
  #lastEvent: WeakRef<WheelStep> | undefined;
  readonly #reset = new Timer(() => this.#endBurst());

  /** `event`: the wheel event that has led to the registration, which is examined at once. */
  registerWheelScroller(element: EventTarget, event?: WheelStep): Off {
    const examine = (heard: Event) => this.#examine(heard as WheelEvent); // it listens to wheel events only
    const options = { capture: true, passive: true };
    element.addEventListener('wheel', examine, options);
    if (event) this.#examine(event);
    return () => element.removeEventListener('wheel', examine, options);
  }

  #examine(event: WheelStep): void {
    if (this.#lastEvent?.deref() === event) return;
    this.#lastEvent = new WeakRef(event);
    if (this.isScrollFiredByUser) {
      const isSmall = (delta: number) => delta !== 0 && Math.abs(delta) < this.standardWheelDelta;
      const isInPixels = (event.deltaMode ?? IN_PIXELS) === IN_PIXELS;
      this.isResponsiveScrolling = isInPixels && (isSmall(event.deltaX) || isSmall(event.deltaY));
    }
    this.eventCounter++;
    this.isScrollFiredByUser = false;
    if (this.eventCounter > LONGEST_BURST) this.#endBurst();
    this.#reset.restart(this.delayAfterScroll);
  }

  #endBurst(): void {
    this.isScrollFiredByUser = true;
    this.eventCounter = 0;
  }
}

export const pointingDevice = new PointingDevice();
