import { Component, componentOf } from '../Component.ts';

// everything that one types into, and the input behind the button of a file chooser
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

/** Gives a field the focus by way of its component, which may refuse it. */
export function focusField(field: HTMLElement, askedBy?: Component): void {
  const component = componentOf(field);
  const knowsHow = component && component !== askedBy && component.focus !== Component.prototype.focus;
  if (knowsHow) component.focus();
  else field.focus({ preventScroll: true });
}
