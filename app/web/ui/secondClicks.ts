import type { Off } from './Source.ts';

const MOUSE_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const;
const CONTROL = 'button, a, label, [role], [tabindex]';
/** The second tap of a finger is no further away. Pixels. */
const SPREAD = 20;

/** What was pressed first. */
interface Press {
  control: Element | null;
  button: Element | null;
  dialog: Element | null | undefined;
  x: number;
  y: number;
}

/**
 * Many people click twice where once is enough. When the first click has closed the button's dialog or led to another
 * screen, the second isn't meant for what has come under the pointer, and is dropped.
 */
export function dropSecondClicks(page: Window): Off {
  let first: Press | undefined;
  const onMouse = (event: MouseEvent) => {
    if (event.detail < 2) {
      if (event.type === 'mousedown') first = pressOf(event); // code that clicks a button doesn't press it
    } else if (first && (hasLedOn(first) || isOtherTap(first, event))) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  for (const type of MOUSE_EVENTS) page.addEventListener(type, onMouse, true);
  return () => {
    for (const type of MOUSE_EVENTS) page.removeEventListener(type, onMouse, true);
  };
}

function pressOf({ clientX: x, clientY: y, target }: MouseEvent): Press {
  const element = target instanceof Element ? target : undefined;
  const button = element?.closest('button') ?? null;
  const dialog = button?.closest('[role="dialog"], [role="alertdialog"]');
  return { control: element?.closest(CONTROL) ?? null, button, dialog, x, y };
}

function hasLedOn({ button, dialog }: Press): boolean {
  if (dialog) return !dialog.checkVisibility();
  // a button that is gone was part of a list, whose next row may be meant
  return !!button?.isConnected && !button.checkVisibility();
}

/** A screen that opens on a phone covers the control, which stays visible beneath. */
function isOtherTap({ control, x, y }: Press, event: MouseEvent): boolean {
  const isTap = event instanceof PointerEvent && event.pointerType === 'touch';
  if (!isTap || !(event.target instanceof Element) || event.target.closest(CONTROL) === control) return false;
  return Math.hypot(event.clientX - x, event.clientY - y) < SPREAD;
}
