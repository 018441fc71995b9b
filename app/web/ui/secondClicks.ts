import type { Off } from './Source.ts';

const PRESS_EVENTS = ['pointerdown', 'mousedown', 'mouseup', 'click', 'dblclick'] as const;
const CONTROL = 'button, a, label, [role], [tabindex]';
const LIST = '.rowView, li';
/** The second tap of a finger is no further away. Pixels. */
const SPREAD = 20;
/** Presses of a series are usually closer together than this. Pixels and milliseconds. */
const SERIES = { spread: 5, pause: 500 };
/** So long after a screen has come, a press may still be meant for what was there before. Milliseconds. */
const LATE = 1000;
/** Who clears a list row after row is slower than a double click. Milliseconds. */
const DOUBLE_CLICK = 300;

/** What was pressed, and where. */
interface Press {
  target: Element;
  /** The name of the button; a list may show its next item in the same element. */
  label: string | null | undefined;
  control: Element | null;
  button: Element | null;
  /** The dialog of the button; of anything else, such as an item of a menu, what floats over the page with it. */
  dialog: Element | null | undefined;
  x: number;
  y: number;
  /** In milliseconds, as the browser took it in: a busy page hears of it later. */
  time: number;
}

let hasNewSubject = false;
let passedOnIn: Element | undefined;
let cameAt = -LATE;

/** To be called when the user removes what he has selected: the buttons of the selection act on its neighbour now. */
export function noteNewSubject(): void {
  hasNewSubject = true;
}

/**
 * To be called when a click is passed on to what was pressed, which has only moved, as the calendar's `PressedBox` does. A
 * quick second click in this area isn't dropped then, since it is passed on to the same thing.
 */
export function notePassedClick(area: Element): void {
  passedOnIn = area;
}

/**
 * To be called when a screen comes that a press has asked for, and that may need a moment. Another press at that place is a
 * second one then, too, and not meant for a "Send" or a bin that lies there now.
 */
export function noteLateScreen(): void {
  cameAt = performance.now();
}

/**
 * Many people click twice where once is enough. When the first click has closed the button's dialog, led to another
 * screen or removed what it hit or acted on, the second isn't meant for what has come in its place, and is dropped.
 */
export function dropSecondClicks(page: Window): Off {
  /** The browser numbers the presses of a series in `detail`. */
  let firstOfSeries: Press | undefined;
  let last: Press | undefined;
  /** The last press that wasn't dropped, in this series or before it. */
  let lastCounted: Press | undefined;
  /** The `pointerdown` of this press was dropped; the browser may number the press as a first one all the same. */
  let isPointerDropped = false;
  let isQuick = false;
  let isDropped = false;
  const onPress = (event: MouseEvent) => {
    const isPointer = event.type === 'pointerdown'; // comes before the others, and has no number
    const isSecond = isPointer
      ? last !== undefined && isOfSeries(last, event)
      : event.detail > (isPointerDropped ? 0 : 1); // code clicks without a number
    if (isPointer) isPointerDropped = false;
    if (isPointer || event.type === 'mousedown') {
      isQuick = isSecond && event.timeStamp - (lastCounted?.time ?? 0) < DOUBLE_CLICK;
      // the `pointerdown` stays dropped, or a drag would begin at what is there now
      const isMeant = !isPointer && passedOnIn !== undefined && event.composedPath().includes(passedOnIn);
      isDropped = isQuick && lastCounted !== undefined && (hasNewSubject || (!isMeant && hasLeft(lastCounted)));
    }
    if (event.type === 'mousedown') {
      last = pressOf(event);
      if (!isSecond) firstOfSeries = last; // code that clicks a button doesn't press it
      if (!isDropped) {
        lastCounted = last;
        hasNewSubject = false;
        passedOnIn = undefined;
      }
    }
    if (
      isSecond &&
      firstOfSeries &&
      (isDropped || hasLedOn(firstOfSeries) || (isQuick && isOtherTap(firstOfSeries, event)))
    ) {
      if (isPointer) isPointerDropped = true;
      else event.preventDefault(); // not above, or there would be no `mousedown`
      event.stopImmediatePropagation();
    }
    if (event.type === 'click') isPointerDropped = false; // keys press buttons, too, and some browsers number that
  };
  for (const type of PRESS_EVENTS) page.addEventListener(type, onPress, true);
  return () => {
    for (const type of PRESS_EVENTS) page.removeEventListener(type, onPress, true);
  };
}

function pressOf({ clientX: x, clientY: y, target, timeStamp: time }: MouseEvent): Press | undefined {
  if (!(target instanceof Element)) return undefined;
  const button = target.closest('button');
  const dialog = target.closest(button ? '[role="dialog"], [role="alertdialog"]' : '.floating');
  return { target, label: button?.ariaLabel, control: target.closest(CONTROL), button, dialog, x, y, time };
}

function isOfSeries({ time, x, y }: Press, { clientX, clientY, timeStamp }: MouseEvent): boolean {
  const isSoon = timeStamp - time < SERIES.pause || timeStamp - cameAt < LATE;
  return isSoon && Math.hypot(clientX - x, clientY - y) < SERIES.spread;
}

function hasLedOn({ button, dialog, target, x, y }: Press): boolean {
  if (target.closest('[inert]')) return true; // a dialog has opened over it
  if (dialog) return !dialog.checkVisibility();
  // after a button that is gone the next row may be meant, if the press is no quick one
  if (!button?.isConnected) return false;
  // a list that moves up or scrolls is still the same list
  return button.closest(LIST) ? !button.checkVisibility() : !document.elementsFromPoint(x, y).includes(button);
}

/** What was pressed is gone from there, such as a row of a list. */
function hasLeft({ button, label, target, x, y }: Press): boolean {
  return !document.elementsFromPoint(x, y).includes(target) || button?.ariaLabel !== label;
}

/** A screen that opens on a phone covers the control, which stays visible beneath. */
function isOtherTap({ control, x, y }: Press, event: MouseEvent): boolean {
  const isTap = event instanceof PointerEvent && event.pointerType === 'touch';
  if (!isTap || !(event.target instanceof Element) || event.target.closest(CONTROL) === control) return false;
  return Math.hypot(event.clientX - x, event.clientY - y) < SPREAD;
}
