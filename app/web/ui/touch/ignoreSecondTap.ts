import type { Off } from '../Source.ts';

/** The second tap of a double tap lies no further away. Pixels. */
const SPREAD = 20;
const CONTROL = 'button, a, label, [role], [tabindex]';

/**
 * Many people tap twice where once is enough. When the first tap opens or closes a screen, the second one would press
 * what has come under the finger: "Save" of a new event, or "Flag" behind a sent mail. It is dropped.
 */
export function ignoreSecondTap(page: Document = document): Off {
  let last: { event: MouseEvent; control: Element | null } | undefined;
  const onClick = (event: MouseEvent) => {
    // code that presses a button, and a label its checkbox, are no taps
    const isTap = event instanceof PointerEvent && event.pointerType === 'touch' && event.detail > 0;
    if (!isTap || !(event.target instanceof Element)) return;
    const control = event.target.closest(CONTROL);
    if (event.detail > 1 && last && last.control !== control && isNear(last.event, event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else last = { event, control };
  };
  page.addEventListener('click', onClick, true);
  return () => page.removeEventListener('click', onClick, true);
}

const isNear = (one: MouseEvent, other: MouseEvent) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < SPREAD;
