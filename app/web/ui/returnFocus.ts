import { componentOf } from './Component.ts';
import { layer } from './floating/layer.ts';
import { RowView } from './lists/RowView.ts';
import type { Off } from './Source.ts';

/**
 * What is pressed, but takes no text. A menu handles its keys itself. A block with the role of a button is an item, such
 * as an event: like a row it keeps the focus, for the keys that act on it.
 */
const CONTROL =
  'button, a, summary, span[role="button"], [role="switch"], [role="radio"], [role="checkbox"], ' +
  'input:is([type="checkbox"], [type="radio"], [type="file"])';

/**
 * Opens a list of choices, in which letters and blanks would go on choosing, or a calendar or list of times by its
 * button, after which they would spoil the date. To free texts and lists of people one may want to add something.
 */
const CHOOSER =
  'input[role="combobox"]:is([readonly][aria-readonly="false"], [inputmode="none"]:not([aria-autocomplete="list"]))';
/** Its letters and blanks would choose something else. */
const CLOSED_LIST = 'input[role="combobox"][readonly][aria-expanded="false"]';
/** In which the arrow keys go on choosing. */
const CHOICES = `input[type="radio"], ${CLOSED_LIST}`;

const PRESSED = `${CONTROL}, ${CHOOSER}`;
const TAKES_TEXT = 'iframe, :read-write';
const TYPES = /^(.|Backspace|Delete)$/u; // Enter may be meant for what has the focus now

/**
 * People press something with the mouse and type on without looking. So what they press has the focus only until the
 * click: then it goes back to the text or list where it was, before anything acts on the click. A dialog that opens now
 * gives the focus back there, too. Whoever uses the keyboard stays beside what was pressed.
 */
export function returnFocus(page: Document = document): Off {
  let before: Element | null = null;
  let isMouse = false;
  let isInRow = false;
  /** Since the last press, keys have only typed: none has led to what has the focus now. */
  let hasPressed = false;
  let pressed: HTMLElement | undefined;
  /** Where the focus went from there. */
  let returned: Element | null = null;
  /** After a finger a text would bring the keyboard on the screen: it gets the focus with the first key. */
  let waitsForKey = false;

  const onPointer = ({ pointerType }: PointerEvent) => {
    isMouse = pointerType === 'mouse';
    pressed = undefined;
    waitsForKey = false;
  };
  const leave = (control: Element) => {
    hasPressed = true;
    if (control.matches(CHOICES) && (!before || before.matches('body, .floating'))) return; // there is no text or list
    pressed = control as HTMLElement;
    waitsForKey = !isMouse && before?.matches(TAKES_TEXT) === true;
    goBack(control, waitsForKey ? null : before);
    returned = page.activeElement;
  };
  const leaveClosed = (focus: Element) => {
    if (focus !== before && focus.matches(CHOOSER)) setTimeout(() => hasClosed(focus) && leave(focus));
  };
  // by now a menu that closes with the press has given the focus back
  const onPress = ({ target }: MouseEvent) => {
    const { activeElement } = page;
    const floating = activeElement?.closest('.floating');
    // after a finger nothing may have the focus, though the user was writing
    const isLeft = activeElement === floating || (!isMouse && activeElement === returned);
    if (!isLeft && !activeElement?.matches(PRESSED)) before = activeElement;
    else if (floating && !floating.contains(before)) before = textBeneath(floating) ?? floating;
    isInRow = isRowCommand(target as Element);
    hasPressed = true;
  };
  const onClick = ({ detail, target }: MouseEvent) => {
    const focus = page.activeElement;
    if (detail === 0 || !focus || !(target instanceof Element)) return;
    if (focus.matches(isInRow ? `${CONTROL}, .rowView` : CONTROL)) leave(focus);
    else if (focus.matches(CHOOSER)) leaveClosed(focus);
    else if (focus !== before && focus.contains(target)) {
      // Safari takes the focus from the text, but gives it to what is around a pressed button
      const control = target.closest(CONTROL);
      if (control) leave(control);
    }
  };
  const onKey = (event: KeyboardEvent) => {
    const { ctrlKey, key, metaKey } = event;
    const { activeElement: focus } = page;
    if (!hasPressed || !focus || key === 'Shift') return;
    if (key === 'Tab') {
      if (focus === returned) pressed?.focus({ preventScroll: true }); // the next stop is the one after it
    } else if (
      (waitsForKey && focus === returned) ||
      (TYPES.test(key) && focus.matches(`${CONTROL}, ${CLOSED_LIST}`))
    ) {
      // it may also be a button that has got the focus since, as for a user of the keyboard, or that of a question
      goBack(focus, before);
      if (key === ' ' || focus.matches(CLOSED_LIST)) event.stopPropagation(); // what was left may use it up
    } else if (key === 'Escape') leaveClosed(focus);
    else if (!focus.matches(PRESSED)) before = focus;
    hasPressed = key.length === 1 && !ctrlKey && !metaKey;
    pressed = undefined;
    waitsForKey = false;
  };
  page.addEventListener('pointerdown', onPointer, true);
  page.addEventListener('mousedown', onPress, true);
  page.addEventListener('click', onClick, true);
  page.addEventListener('keydown', onKey, true);
  return () => {
    page.removeEventListener('pointerdown', onPointer, true);
    page.removeEventListener('mousedown', onPress, true);
    page.removeEventListener('click', onClick, true);
    page.removeEventListener('keydown', onKey, true);
  };
}

/** Where the user was writing when a panel opened that leaves the page in reach. */
function textBeneath(floating: Element): Element | undefined {
  const text = floating.matches('[aria-modal="true"]') ? undefined : layer.focusBefore(floating);
  return text?.matches(TAKES_TEXT) ? text : undefined;
}

/** Its list has closed with the click or key. */
const hasClosed = (chooser: Element) => chooser.matches(':focus[aria-expanded="false"]');

/** Such as the flag of a mail: the row isn't selected by it. */
function isRowCommand(target: Element): boolean {
  const view = componentOf(target);
  const record = view instanceof RowView ? view.getRecord(target) : undefined;
  return record !== undefined && (view as RowView).takesPress(target, record);
}

function goBack(pressed: Element, before: Element | null): void {
  // beside a text that was only read, the list in which something was pressed is the better place
  if (pressed.matches('.rowView') && !before?.matches(`.rowView, ${TAKES_TEXT}`)) return;
  if (before instanceof HTMLElement && before !== document.body) {
    const { selectionEnd = null, selectionStart = null } = before as Partial<HTMLInputElement>;
    before.focus({ preventScroll: true });
    // some fields select their whole text when they get the focus
    if (selectionStart !== null) (before as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
  }
  if (document.activeElement !== pressed || !(pressed instanceof HTMLElement) || pressed.matches('.rowView')) return;
  // nothing was being written: the next blank does nothing
  pressed.blur();
  pressed.closest<HTMLElement>('.floating')?.focus({ preventScroll: true }); // Enter and Esc are still meant for the dialog
}
