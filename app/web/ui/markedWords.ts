let isMarking = false;

/** Call it for each press, and when one begins to mark words. One on marked words unmarks them only after its click. */
export function noteMarking({ type }: Event): void {
  isMarking = type === 'selectstart';
}

/** Whether the last press has marked words of the element. A single letter only means that the hand trembled. */
export function hasMarked(element: Element): boolean {
  const selection = getSelection();
  if (!isMarking || !selection?.rangeCount || !selection.containsNode(element, true)) return false;
  // in Firefox the selection's own text is empty after a click into a field, but that of its range also has the markup's blanks
  return String(selection.getRangeAt(0)).trim().length > 1;
}

/** Safari unmarks words as soon as something beside them gets the focus. */
export function keepMarked(focus: () => void): void {
  const selection = getSelection();
  const words = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  focus();
  if (words && selection?.rangeCount === 0) selection.addRange(words);
}
