let isMarking = false;

/** Call it for each press, and when one begins to mark words. One on marked words unmarks them only after its click. */
export function noteMarking({ type }: Event): void {
  isMarking = type === 'selectstart';
}

/** Whether the last press has marked words of the element. A single letter only means that the hand trembled. */
export function hasMarked(element: Element): boolean {
  const selection = getSelection();
  return isMarking && selection !== null && String(selection).length > 1 && selection.containsNode(element, true);
}

/** Safari unmarks words as soon as something beside them gets the focus. */
export function keepMarked(focus: () => void): void {
  const selection = getSelection();
  const words = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  focus();
  if (words && selection?.rangeCount === 0) selection.addRange(words);
}
