import { componentOf } from './Component.ts';
import { RowView } from './lists/RowView.ts';
import type { Off } from './Source.ts';

/** What is pressed, but takes no text. A menu handles its keys itself. */
const CONTROL =
  'button, a, summary, [role="button"], [role="switch"], input:is([type="checkbox"], [type="radio"], [type="file"])';

/**
 * People press something with the mouse and type on without looking. So what they press has the focus only until the
 * click: then it goes back to the text or list where it was, before anything acts on the click. A dialog that opens now
 * gives the focus back there, too. Whoever uses the keyboard stays beside what was pressed.
 */
export function returnFocus(page: Document = document): Off {
  let before: Element | null = null;
  let isMouse = false;
  let isInRow = false;
  /** By a finger, after which a text would bring the keyboard on the screen. One with keys of its own follows later. */
  let tapped: Element | undefined;

  const onPointer = ({ pointerType }: PointerEvent) => {
    isMouse = pointerType === 'mouse';
    tapped = undefined;
  };
  // by now a menu that closes with the press has given the focus back
  const onPress = ({ target }: MouseEvent) => {
    const { activeElement } = page;
    const dialog = activeElement?.closest('.floating');
    if (!activeElement?.matches(CONTROL)) before = activeElement;
    else if (dialog && !dialog.contains(before)) before = dialog;
    isInRow = target instanceof Element && isRowCommand(target);
  };
  const onClick = ({ detail }: MouseEvent) => {
    const pressed = page.activeElement;
    if (detail === 0 || !pressed?.matches(isInRow ? `${CONTROL}, .rowView` : CONTROL)) return;
    if (isMouse) goBack(pressed, before);
    else tapped = pressed;
  };
  const onKey = ({ key }: KeyboardEvent) => {
    if (tapped && tapped === page.activeElement && key !== 'Tab') goBack(tapped, before);
    tapped = undefined;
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

/** Such as the flag of a mail: the row isn't selected by it. */
function isRowCommand(target: Element): boolean {
  const view = componentOf(target);
  const record = view instanceof RowView ? view.getRecord(target) : undefined;
  return record !== undefined && (view as RowView).takesPress(target, record);
}

function goBack(pressed: Element, before: Element | null): void {
  // beside a text that was only read, the list in which something was pressed is the better place
  if (pressed.matches('.rowView') && !before?.matches('.rowView, iframe, :read-write')) return;
  if (before instanceof HTMLElement && before !== document.body) {
    const { selectionEnd = null, selectionStart = null } = before as Partial<HTMLInputElement>;
    before.focus({ preventScroll: true });
    // some fields select their whole text when they get the focus
    if (selectionStart !== null) (before as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
  }
  if (document.activeElement !== pressed || !(pressed instanceof HTMLElement) || !pressed.matches(CONTROL)) return;
  // nothing was being written: the next blank does nothing, and Tab goes on from here
  pressed.blur();
  pressed.closest<HTMLElement>('.floating')?.focus({ preventScroll: true }); // Enter and Esc are still meant for the dialog
}
