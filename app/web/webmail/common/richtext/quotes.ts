import { elementAt, isText } from '../../../ui/fields/richText/nodes.ts';

/** The class of a quoted message. Drafts of former versions have the sanitizer's prefix in front of it. */
const QUOTE_CLS = /(?:^|\s)(?:mcnt)*mori(?:\s|$)/;

/** Whether a node lies in a quoted message; other indented text is no quote. */
export function isInQuote(node: Node | null | undefined): boolean {
  const quote = elementAt(node)?.closest('blockquote');
  return quote ? QUOTE_CLS.test(quote.className) || isInQuote(quote.parentNode) : false;
}

/** Splits everything below the body at a range, and returns the empty line between the halves. */
export function splitQuote(range: Range, body: HTMLElement): HTMLElement | undefined {
  const last = lastNodeAbove(range);
  if (!last) return undefined;
  const line = document.createElement('br');
  splitAfterElement(last, body).after(line);
  return line;
}

/** Moves all that follows a node into shallow copies of its ancestors below `target`; returns the topmost of those. */
export function splitAfterElement(node: ChildNode, target: Element): ChildNode {
  const parent = node.parentElement;
  if (!parent || parent === target) return node;
  const copy = parent.cloneNode(false);
  parent.after(copy);
  while (node.nextSibling) copy.appendChild(node.nextSibling);
  return splitAfterElement(parent, target);
}

/** The node after which the quote is cut. What is selected is deleted first. */
function lastNodeAbove(range: Range): ChildNode | undefined {
  const hadSelection = !range.collapsed;
  range.deleteContents();
  const { startContainer: node, startOffset: offset } = range;
  if (isText(node)) {
    if (!hadSelection) node.splitText(offset);
    return node;
  }
  const { childNodes } = node;
  return childNodes[hadSelection ? Math.max(offset - 1, 0) : Math.min(offset, childNodes.length - 1)];
}
