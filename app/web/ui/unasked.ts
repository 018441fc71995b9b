import { Timer } from './timers.ts';
import './unasked.css';

/** People press what they saw so long ago. Milliseconds. */
const REACTION_TIME = 500;
const timers = new WeakMap<Element, Timer>();

/** For a pop-up that nobody has opened: what is in it takes no press until the user can have seen it. */
export function holdBack(element: Element): void {
  const timer = timers.get(element) ?? new Timer(() => element.removeAttribute('data-unasked'));
  timers.set(element, timer);
  element.setAttribute('data-unasked', '');
  timer.restart(REACTION_TIME);
}

/**
 * Runs a change that the user hasn't made, such as an arrival. In a list whose rows it moves, the buttons take no press
 * for a moment: it would hit another row than the user saw there.
 */
export function changeUnasked(change: () => void): void {
  const topOf = (row: Element) => Math.round(row.getBoundingClientRect().top);
  // stores work without a page, too
  const shown = typeof document === 'undefined' ? [] : document.querySelectorAll('[role="option"], [role="listitem"]');
  const rows = [...shown].map((row) => [row, topOf(row)] as const);
  change();
  for (const [row, top] of rows) {
    const hasMoved = topOf(row) !== top || row.getAnimations().length > 0; // it may slide to its new place
    if (hasMoved && row.parentElement) holdBack(row.parentElement);
  }
}
