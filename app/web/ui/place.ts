/**
 * Puts an element into the page. One that is already in the page keeps its frames, focus and scroll position. All code
 * of the client moves elements by this function.
 */
export function place(parent: Element, node: Element, before: Node | null = null): void {
  if (node.parentNode === parent && (node === before || node.nextSibling === before)) return;
  const isLive = node.isConnected && parent.isConnected && node.ownerDocument === parent.ownerDocument;
  if (!isLive) {
    parent.insertBefore(node, before);
    return;
  }
  const focus = node.ownerDocument.activeElement;
  const kept: [Element, number, number][] = [];
  if (node.contains(focus)) {
    // the move scrolls the focused element into view
    for (let at = focus; at && at !== node.parentElement; at = at.parentElement) {
      kept.push([at, at.scrollLeft, at.scrollTop]);
    }
  }
  if (movesAlive()) {
    const { selectionEnd, selectionStart } = (focus ?? {}) as Partial<HTMLInputElement>;
    parent.moveBefore(node, before);
    // on its way through a hidden place a field keeps the focus, but not the caret
    if (kept.length > 0 && selectionStart != null) {
      queueMicrotask(() => (focus as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd ?? null));
    }
  } else {
    parent.insertBefore(node, before);
    if (focus instanceof HTMLElement && node.contains(focus)) refocus(focus);
  }
  for (const [element, x, y] of kept) element.scrollTo(x, y);
}

/** Not in all browsers that the client runs in: in the others a moved frame is loaded anew. */
const movesAlive = () => 'moveBefore' in Element.prototype;

/** The new place may still be hidden, or be left in the same turn for the final one. */
function refocus(element: HTMLElement): void {
  element.focus({ preventScroll: true });
  if (document.activeElement === element) return;
  setTimeout(() => document.activeElement === document.body && element.focus({ preventScroll: true }));
}
