/** A rectangle in the viewport of a document, which can be moved and resized. */
export class SelectionRect {
  left: number;
  top: number;
  width: number;
  height: number;

  /**
   * Takes over the edges as a size, so `right` and `bottom` follow each change: from 10 to 30 the
   * width is 20, and after `add(5, 0)` the right edge is 35.
   */
  constructor({ bottom, left, right, top }: Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>) {
    this.left = left;
    this.top = top;
    this.width = right - left;
    this.height = bottom - top;
  }

  get right(): number {
    return this.left + this.width;
  }

  get bottom(): number {
    return this.top + this.height;
  }

  /**
   * Changes this rectangle and returns it for chaining, as `setSize` does; a caller that still
   * needs the old place must copy it first.
   */
  add(dx: number, dy: number): this {
    this.left += dx;
    this.top += dy;
    return this;
  }

  /**
   * An omitted or undefined side keeps its length, and the top left corner stays where it is.
   */
  setSize(width = this.width, height = this.height): this {
    this.width = width;
    this.height = height;
    return this;
  }
}

/** What is selected in a document, by default in the client's own page. */
export const TextSelection = {
  getSelectedText(doc: Document = document): string {
    return firstRange(doc)?.toString() ?? '';
  },

  /** The selection's first line. A caret without a box takes that of its node, unless `ignoreEmptySelection` is set. */
  getRangeClientRect(doc: Document = document, ignoreEmptySelection = false): SelectionRect | undefined {
    // `getRangeAt` gives the live range, so `selectNode` on it would change what the user has
    // selected.
    const range = firstRange(doc)?.cloneRange();
    if (!range) return undefined;
    const anchor = TextSelection.getSelectedEl(doc);
    // `selectNode` throws for a node without a parent, hence the last condition.
    if (range.getClientRects().length === 0 && !ignoreEmptySelection && anchor?.parentNode) range.selectNode(anchor);
    const [rect] = range.getClientRects();
    return rect && new SelectionRect(rect);
  },

  getSelectedEl(doc: Document = document): Node | undefined {
    const selection = selectionOf(doc);
    return selection?.anchorNode ?? selection?.focusNode ?? undefined;
  },

  selectElement(node: Node, doc: Document = document): void {
    const range = new Range();
    range.selectNode(node);
    TextSelection.selectRange(range, doc);
  },

  // The anchor goes to the start and the focus to the end, so a selection made backwards runs
  // forwards afterwards. The range must lie in `doc`, or the selection stays as it was.
  selectRange({ endContainer, endOffset, startContainer, startOffset }: Range, doc: Document = document): void {
    selectionOf(doc)?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
  },

  getRectForElement(element: Element): SelectionRect {
    return new SelectionRect(element.getBoundingClientRect());
  },
};

function selectionOf(doc: Document): Selection | null | undefined {
  return doc.defaultView?.getSelection();
}

function firstRange(doc: Document): Range | undefined {
  const selection = selectionOf(doc);
  // `getRangeAt(0)` throws when there is no range.
  return selection?.rangeCount ? selection.getRangeAt(0) : undefined;
}
