/**
 * Puts a text that wasn't typed into an entry. The undo steps end there: Chromium would apply those of the former text to
 * the new one, so that Ctrl+Z and Ctrl+Y mix both. Only moving the entry makes it forget them.
 */
export function writeText(entry: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  const hasFocus = entry.matches(':focus');
  entry.value = text;
  entry.parentNode?.moveBefore?.(entry, entry.nextSibling);
  if (hasFocus) entry.focus({ preventScroll: true }); // Firefox takes it from a moved text of several lines
}
