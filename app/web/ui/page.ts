import { environment } from './environment.ts';
import type { Off } from './Source.ts';
import { dropSecondClicks } from './secondClicks.ts';
import { endTyping, noteKey } from './typing.ts';

/**
 * Rules for the whole page: the browser's own menu opens only where text can be marked or typed, and a host may show
 * another menu there. Unhandled rejections are reported like exceptions in handlers, and keys of an input method are no
 * commands. A double click on a button that leads on counts once. A dialog that opens by a press keeps the focus. Call it
 * once, at the start.
 */
export function startPageRules(page: Document = document): Off {
  const onMenu = (event: MouseEvent) => {
    if (!hasOwnMenu(event)) {
      event.preventDefault();
      event.stopPropagation();
    } else if (environment.replaceNativeContextMenu?.(event)) event.preventDefault();
  };
  const onClick = (event: MouseEvent) => {
    if (!(event.target instanceof Element) || !event.target.matches(':read-write')) endTyping();
    environment.documentClicked?.(event);
  };
  const onPress = (event: MouseEvent) => {
    // a dialog or a notice has just covered the place, to which the browser would move the focus now
    if (event.target instanceof Element && event.target.closest('[inert], .floating[data-unasked]'))
      event.preventDefault();
  };
  const onFailure = (event: PromiseRejectionEvent) => {
    if (!environment.unhandledException) return; // without a handler the browser reports it
    event.preventDefault();
    environment.unhandledException(event.reason);
  };
  const takeSecondClicks = page.defaultView ? dropSecondClicks(page.defaultView) : undefined;
  page.defaultView?.addEventListener('unhandledrejection', onFailure);
  page.defaultView?.addEventListener('keydown', handlePageKey, true);
  page.defaultView?.addEventListener('mousedown', onPress);
  page.addEventListener('contextmenu', onMenu);
  page.addEventListener('click', onClick, true); // buttons keep their clicks to themselves
  return () => {
    takeSecondClicks?.();
    page.defaultView?.removeEventListener('unhandledrejection', onFailure);
    page.defaultView?.removeEventListener('keydown', handlePageKey, true);
    page.defaultView?.removeEventListener('mousedown', onPress);
    page.removeEventListener('contextmenu', onMenu);
    page.removeEventListener('click', onClick, true);
  };
}

/** Call it for each key in the page and in its frames, before any other listener runs. */
export function handlePageKey(event: KeyboardEvent): void {
  noteKey(event);
  leaveToInputMethod(event);
}

/**
 * Call it for a window before any other listener of the key: while an input method composes a word, it uses Enter,
 * Escape and the arrows itself. Safari raises the event for the Enter that ends the word only afterwards, with this key
 * code.
 */
export function leaveToInputMethod(event: KeyboardEvent): void {
  // browsers and password managers that fill in a field raise a plain event, which has no key
  if (event.key === undefined) event.stopImmediatePropagation();
  const isTyped = /^(?:.|Process|Unidentified)$/u.test(event.key);
  if ((event.isComposing || event.keyCode === 229) && !isTyped) event.stopPropagation();
}

/** Whether the browser's own menu may open where this event happened. */
export function hasOwnMenu({ button, target }: MouseEvent): boolean {
  if (!(target instanceof Element)) return false;
  if (target.closest('.selectable')) return true;
  if (target.matches('input[type="checkbox"], input[type="radio"]')) return button === 0;
  return target.matches('input, textarea') || (target instanceof HTMLElement && target.isContentEditable);
}
