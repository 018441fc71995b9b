import { componentOf } from './Component.ts';
import { RowView } from './lists/RowView.ts';
import { hasMarked, keepMarked, noteMarking } from './markedWords.ts';
import type { Off } from './Source.ts';
import { keepKeyboardAway } from './touch/keepKeyboardAway.ts';
import { focusedText, TYPED, textBeside } from './typing.ts';
import { rowsSeenAt } from './unasked.ts';

/**
 * What is pressed, but takes no text. A menu handles its keys itself. A block with the role of a button is an item, such
 * as an event: like a row it keeps the focus, for the keys that act on it.
 */
const CONTROL =
  'button, a, summary, span[role="button"], [role="switch"], [role="radio"], [role="checkbox"], ' +
  'input:is([type="checkbox"], [type="radio"], [type="file"])';
/** To free texts and lists of people one may want to add something after the choice. */
const DROPPED_DOWN = 'input[aria-expanded="true"]:not([aria-autocomplete="list"])';
/** In which the arrow keys go on choosing. */
const CHOICES = '.rowView, input[type="radio"], input[role="combobox"]';

const TAKES_TEXT = 'iframe, :read-write';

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
  /** The field whose list or calendar the last click has opened: once that has closed, its letters would choose anew. */
  let opened: Element | null = null;

  const remember = (focus: Element | null) => {
    if (focus !== opened && !focus?.matches(`${CONTROL}, .floating`)) before = focus;
  };
  const leave = (control: Element) => {
    hasPressed = true;
    pressed = control as HTMLElement;
    keepMarked(() => goBack(control, before, isMouse));
    returned = page.activeElement;
  };
  const leaveClosed = () => {
    if (!opened || opened !== page.activeElement) opened = null;
    else if (!opened.matches(DROPPED_DOWN)) leave(opened);
  };
  const onPointer = ({ pointerType }: PointerEvent) => {
    isMouse = pointerType === 'mouse';
    pressed = undefined;
  };
  // by now a menu that closes with the press has given the focus back
  const onPress = (event: MouseEvent) => {
    remember(page.activeElement);
    noteMarking(event);
    isInRow = isRowCommand(event) && textBeside(event.target as Element) === focusedText();
    hasPressed = true;
  };
  const onClick = ({ detail, target }: MouseEvent) => {
    const focus = page.activeElement;
    // Safari doesn't number the click that a label passes on to its box
    if ((detail === 0 && target !== pressed) || !focus || !(target instanceof Element)) return;
    if (focus.matches(isInRow ? `${CONTROL}, .rowView` : CONTROL)) {
      // from a text, Ctrl+C wouldn't reach the words of a name that were marked with the press
      if (!before?.matches(TAKES_TEXT) || !hasMarked(focus)) leave(focus);
    } else if (focus !== before && focus.contains(target)) {
      // Safari takes the focus from the text, but gives it to what is around a pressed button
      const control = target.closest(CONTROL);
      const box = target.closest('label')?.control;
      if (control) leave(control);
      else if (box?.matches(CONTROL)) pressed = box;
    }
    setTimeout(() => {
      const { activeElement } = page;
      if (activeElement !== before && activeElement?.matches(DROPPED_DOWN)) opened = activeElement;
      else leaveClosed();
      if (detail === 0 && target === activeElement) leave(target); // the box gets the focus after its click
    });
  };
  const onKey = (event: KeyboardEvent) => {
    const { ctrlKey, key, metaKey } = event;
    const { activeElement: focus } = page;
    if (!focus || key === 'Shift') return;
    // who answers by keys stays there, though the list closes
    if (key === 'Escape' || (key === ' ' && !opened?.matches(':read-write'))) setTimeout(leaveClosed);
    else opened = null;
    if (key === 'Tab') {
      if (focus === returned) pressed?.focus({ preventScroll: true }); // the next stop is the one after it
    } else if (hasPressed && TYPED.test(key) && focus.matches(CONTROL)) {
      // a button that has got the focus since, as for a user of the keyboard, or that of a question, which Enter may mean
      goBack(focus, before, isMouse);
      if (key === ' ') event.stopPropagation(); // what was left may use it up
    } else remember(focus);
    hasPressed &&= key.length === 1 && !ctrlKey && !metaKey;
    pressed = undefined;
  };
  page.addEventListener('pointerdown', onPointer, true);
  page.addEventListener('mousedown', onPress, true);
  page.addEventListener('selectstart', noteMarking, true);
  page.addEventListener('click', onClick, true);
  page.addEventListener('keydown', onKey, true);
  return () => {
    page.removeEventListener('pointerdown', onPointer, true);
    page.removeEventListener('mousedown', onPress, true);
    page.removeEventListener('selectstart', noteMarking, true);
    page.removeEventListener('click', onClick, true);
    page.removeEventListener('keydown', onKey, true);
  };
}

/** Such as the flag of a mail: the row isn't selected by it. */
function isRowCommand(event: MouseEvent): boolean {
  const view = componentOf(event.target as Element);
  if (!(view instanceof RowView)) return false;
  const seen = rowsSeenAt(event, event.timeStamp).find((row) => view.getRecord(row));
  const row = seen ?? view.lineOf(event.target as Element)?.element;
  return row !== undefined && view.isForPart(row, event);
}

function goBack(control: Element, before: Element | null, isMouse: boolean): void {
  const isText = before?.matches(TAKES_TEXT);
  const isChoice = control.matches(CHOICES);
  if (isChoice && !isText && !before?.matches('.rowView')) return;
  const floating = control.closest<HTMLElement>('.floating');
  // while nothing is written, a link leaves the keys to the text in which it stands
  const read = isText || !control.matches('a') ? null : control.parentElement?.closest('[tabindex="0"]');
  const place = read ?? before;
  // from a panel the keys go to a text, but never to a list behind it
  if (place instanceof HTMLElement && (isText || !floating || floating.contains(place))) {
    const {
      contentDocument,
      selectionEnd = null,
      selectionStart = null,
    } = place as Partial<HTMLIFrameElement & HTMLInputElement>;
    if (isText && !isMouse) keepKeyboardAway(contentDocument?.body ?? place);
    place.focus({ preventScroll: true });
    // some fields select their whole text when they get the focus
    if (selectionStart !== null) (place as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
  }
  if (document.activeElement !== control || isChoice) return;
  // nothing was being written: the next blank does nothing
  (control as HTMLElement).blur();
  floating?.focus({ preventScroll: true }); // Enter and Esc are still meant for the dialog
}
