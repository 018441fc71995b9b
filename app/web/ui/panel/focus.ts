import { Component, componentOf } from '../Component.ts';

// everything with a text to type, and the input behind the button of a file chooser
const ENTRIES =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"], [type="reset"],' +
  ' [type="hidden"], [type="range"], [type="color"], [type="image"])';

/** The first field in here that takes text and can have the focus now. */
export function firstTextField(within: Element, takesFiles = true): HTMLElement | undefined {
  for (const field of within.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(ENTRIES)) {
    if (field.disabled || (!takesFiles && field.type === 'file')) continue;
    if (field.closest('[hidden], [inert], [data-disabled]') || !field.checkVisibility()) continue;
    return field;
  }
  return undefined;
}

const STOPS = 'a[href], button, input, select, textarea, summary, iframe, [tabindex], [contenteditable]';

/** What Tab reaches in here, in its order, with what has the focus: a button may have been switched off since. */
export function tabStops(within: Element): HTMLElement[] {
  const { activeElement } = within.ownerDocument;
  return [...within.querySelectorAll<HTMLElement>(STOPS)].filter((stop) => {
    if (
      (stop.tabIndex < 0 && stop !== activeElement) ||
      stop.matches(':disabled') ||
      stop.closest('[inert]') ||
      !stop.checkVisibility(SEEN)
    ) {
      return false;
    }
    // of radio buttons of one name only the chosen one is reached
    const isOther = stop instanceof HTMLInputElement && stop.type === 'radio' && !stop.checked;
    return !isOther || !within.querySelector(`input[type="radio"][name="${CSS.escape(stop.name)}"]:checked`);
  });
}

const SEEN = { visibilityProperty: true };

/** Leads Tab from the end of an element to its start, and back. */
export function turnTab(event: KeyboardEvent, within: Element): void {
  if (event.key !== 'Tab' || event.defaultPrevented || event.ctrlKey || event.altKey) return;
  const stops = tabStops(within);
  const [from, to] = event.shiftKey ? [stops[0], lastSeen(stops)] : [stops.at(-1), stops[0]];
  const { activeElement } = within.ownerDocument; // not the target: `returnFocus` may have moved it with this key
  const isAtEnd = activeElement === from || (event.shiftKey && activeElement === within);
  if (!to || !isAtEnd) return;
  event.preventDefault();
  to.focus();
}

/** The bar at the end may show its first button for Tab at its end. */
function lastSeen(stops: readonly HTMLElement[]): HTMLElement | undefined {
  const last = stops.at(-1);
  const bar = last?.closest('.panelFooter, [role="toolbar"]');
  return bar
    ? stops
        .filter((stop) => bar.contains(stop))
        .sort(asSeen)
        .at(-1)
    : last;
}

/** The order of what stands in a bar: line by line, from left to right. */
export function asSeen(one: Element, other: Element): number {
  const [a, b] = [one.getBoundingClientRect(), other.getBoundingClientRect()];
  if (a.bottom <= b.top) return -1;
  return b.bottom <= a.top ? 1 : a.left - b.left;
}

/** Gives a field the focus by way of its component, which may refuse it. */
export function focusField(field: HTMLElement, askedBy?: Component): void {
  const component = componentOf(field);
  const knowsHow = component && component !== askedBy && component.focus !== Component.prototype.focus;
  if (knowsHow) component.focus();
  else field.focus({ preventScroll: true });
}
