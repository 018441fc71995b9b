/**
 * For `page.evaluate`: scrolls an element for 200 frames, and returns how many milliseconds of script each step took.
 * `turnsAfter`: the number of steps in one direction.
 */
export async function timeScrolling({ selector, step, turnsAfter = 200 }: Scrolling): Promise<number[]> {
  const scroller = document.querySelector(selector);
  const times: number[] = [];
  let start = 0;
  // these two run before and after the client's own listeners
  addEventListener('scroll', () => (start = performance.now()), { capture: true });
  scroller?.addEventListener('scroll', () => times.push(performance.now() - start));
  for (let run = 0; run < 200; run++) {
    scroller?.scrollBy(0, Math.floor(run / turnsAfter) % 2 ? -step : step);
    await new Promise(requestAnimationFrame);
  }
  return times;
}

interface Scrolling {
  selector: string;
  /** Pixels. */
  step: number;
  turnsAfter?: number;
}
