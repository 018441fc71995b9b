import { redraw } from './redraw.ts';
import { Timer } from './timers.ts';
import './unasked.css';

/** People press what they saw so long ago. Milliseconds. */
const REACTION_TIME = 500;
const ROWS = '[role="option"], [role="listitem"], [role="treeitem"]';
let isChanging = false;
const timers = new WeakMap<Element, Timer>();

interface Place {
  readonly list: Element | null;
  readonly box: DOMRect;
  readonly slide: Animation | undefined;
}

/** Where the rows of lists stood before they moved unasked, and until when; the latest last. */
let former: { readonly until: number; readonly places: readonly [Element, Place][] }[] = [];

/** For a pop-up that nobody has opened: what is in it takes no press until the user can have seen it. */
export function holdBack(element: Element): void {
  const timer = timers.get(element) ?? new Timer(() => element.removeAttribute('data-unasked'));
  timers.set(element, timer);
  element.setAttribute('data-unasked', '');
  timer.restart(REACTION_TIME);
}

/**
 * Runs a change that the user hasn't made, such as an arrival. In a list whose rows it moves, a press means the row that
 * the user saw there, and for a moment the buttons take none. A row is known by its element, so each record of a list
 * needs one of its own, as in `RowView` or by `child`; plain markup shows the next record in the same element.
 */
export function changeUnasked(change: () => void): void {
  moveRows(change, false);
}

/**
 * The same for the late answer by which rows leave that the user has removed. Nobody presses these once more, so in their
 * places the rows are meant that have come there.
 */
export function finishRemoval(change: () => void): void {
  moveRows(change, true);
}

function moveRows(change: () => void, isRemoval: boolean): void {
  // stores work without a page, too
  const shown = typeof document === 'undefined' ? [] : document.querySelectorAll(ROWS);
  const places = [...shown].map((row): [Element, Place] => [row, placeOf(row)]);
  const wasChanging = isChanging; // a change may lead to another
  isChanging = true;
  try {
    change();
    redraw(); // most components would draw only at the end of the turn
  } finally {
    isChanging = wasChanging;
  }
  const moved = new Set<Element | null>();
  for (const [row, { box, list, slide }] of places) {
    if (moved.has(list) || !row.isConnected) continue;
    const now = placeOf(row);
    const isSliding = now.slide && now.slide !== slide; // it may come into sight only later
    const hasMoved = Math.round(now.box.top) !== Math.round(box.top);
    if (isSliding || (hasMoved && [box, now.box].some((one) => isInSight(one, list)))) moved.add(list);
  }
  const until = performance.now(); // taken first: when the buttons take presses again, the rows do, too
  for (const list of moved) if (list) holdBack(list);
  const taken = new Set(places.filter(([row]) => isRemoval && !row.isConnected).map(([row]) => row));
  const isThere = ([row]: [Element, Place]) => !taken.has(row);
  former = former
    .filter((one) => until - one.until < REACTION_TIME)
    .map((one) => ({ ...one, places: one.places.filter(isThere) }));
  if (moved.size === 0) return;
  former.push({ until, places: places.filter((place) => moved.has(place[1].list) && isThere(place)) });
  for (const name of ['keydown', 'click', 'wheel', 'touchmove']) addEventListener(name, forget, FORGETS);
}

/**
 * What the user meant by a press on a row: what he has hit, or, if the row has moved away, its part that lay there. What a
 * row offers only under the pointer counts, too.
 */
export function partSeenAt(row: Element, event: MouseEvent): Element {
  if (event.target instanceof Element && row.contains(event.target)) return event.target;
  const before = former
    .flatMap(({ places }) => places)
    .find(([one, { box }]) => one === row && isAt(event, box))?.[1].box;
  if (!before) return row;
  const now = row.getBoundingClientRect();
  const clientX = event.clientX - before.left + now.left;
  const clientY = event.clientY - before.top + now.top;
  row.setAttribute('data-pointed', '');
  const part = [...row.querySelectorAll('*')].findLast((one) => {
    const { pointerEvents, visibility } = getComputedStyle(one);
    return (
      pointerEvents !== 'none' && visibility === 'visible' && isAt({ clientX, clientY }, one.getBoundingClientRect())
    );
  });
  row.removeAttribute('data-pointed');
  return part ?? row;
}

/** Until when presses may be meant for what a change now replaces; the past if the user has made that change. */
export function unseenUntil(): number {
  return isChanging ? performance.now() + REACTION_TIME : 0;
}

/** The rows of moved lists that the user saw at this point before pressing at `time`, the first seen first. */
export function rowsSeenAt(event: MouseEvent, time: number): Element[] {
  return former
    .filter(({ until }) => time - until < REACTION_TIME)
    .flatMap(({ places }) => places)
    .filter(([, { box }]) => isAt(event, box))
    .map(([row]) => row);
}

function isAt({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>, box: DOMRect): boolean {
  return clientX >= box.left && clientX < box.right && clientY >= box.top && clientY < box.bottom;
}

/** Lists draw rows beyond their edges, too. */
function isInSight(box: DOMRect, list: Element | null): boolean {
  for (let at = list; at; at = at.parentElement) {
    if (getComputedStyle(at).overflowY === 'visible') continue;
    const { bottom, top } = at.getBoundingClientRect();
    if (box.bottom < top + 1 || box.top > bottom - 1) return false; // scaled pages scroll by parts of a pixel
  }
  return true;
}

/** The user has scrolled or changed something himself, and aims at what is there now. */
const forget = (event: Event) => {
  const changesNothing =
    event instanceof KeyboardEvent
      ? MODIFIERS.has(event.key)
      : event.type === 'click' && rowsSeenAt(event as MouseEvent, -Infinity).length > 0; // of this press, or the first of two
  if (!changesNothing) former = [];
};
const FORGETS = { capture: true, passive: true };
const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

/** A row may slide to its new place; one that the user has moved may do so already. */
function placeOf(row: Element): Place {
  return { box: row.getBoundingClientRect(), list: row.parentElement, slide: row.getAnimations().at(-1) };
}
