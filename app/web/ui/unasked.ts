import { redraw } from './redraw.ts';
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
 * for a moment: it would hit another row than the user saw there. A row is known by its element, so each record of a list
 * needs one of its own, as in `RowView` or by `child`; plain markup shows the next record in the same element.
 */
export function changeUnasked(change: () => void): void {
  // stores work without a page, too
  const shown = typeof document === 'undefined' ? [] : document.querySelectorAll('[role="option"], [role="listitem"]');
  const places = new Map([...shown].map((row) => [row, placeOf(row)]));
  change();
  redraw(); // most components would draw only at the end of the turn
  const moved = new Set<Element | null>();
  for (const [row, { slide, top }] of places) {
    if (moved.has(row.parentElement)) continue;
    const now = placeOf(row);
    if (now.top !== top || (now.slide && now.slide !== slide)) moved.add(row.parentElement);
  }
  for (const list of moved) if (list) holdBack(list);
}

/** A row may slide to its new place; one that the user has moved may do so already. */
function placeOf(row: Element): { top: number; slide: Animation | undefined } {
  return { top: Math.round(row.getBoundingClientRect().top), slide: row.getAnimations().at(-1) };
}
