import { elementAt, isElement, isText } from '../../../ui/fields/richText/nodes.ts';

/** The class of a quoted message. Drafts of former versions have the sanitizer's prefix in front of it. */
const QUOTE_CLS = /(?:^|\s)(?:mcnt)*mori(?:\s|$)/;

/** What is seen without words. */
const SEEN = 'img, hr, td, th';

/** Whether a node lies in a quoted message; other indented text is no quote. */
export function isInQuote(node: Node | null | undefined): boolean {
  const quote = elementAt(node)?.closest('blockquote');
  return quote ? QUOTE_CLS.test(quote.className) || isInQuote(quote.parentNode) : false;
}

/**
 * Whether a node has its place beside others, as in a table of questions and answers. A mail that lies wholly in a table
 * has one column; the cells beside that only keep a distance.
 */
export function isInColumns(node: Node | null | undefined): boolean {
  const row = elementAt(node)?.closest('tr');
  if (!row) return false;
  const rows = row.cells.length > 1 ? [...(row.closest('table')?.rows ?? [])] : [];
  return rows.some(({ cells }) => [...cells].filter(isFilled).length > 1) || isInColumns(row.parentNode);
}

/** Splits everything below the body at a range, and returns the empty line between the halves. */
export function splitQuote(range: Range, body: HTMLElement): HTMLElement | undefined {
  const last = lastNodeAbove(range);
  if (!last) return undefined;
  const quote = outermostQuote(last.parentNode);
  if (quote) splitAfterElement(last, quote.parentElement ?? body);
  const rest = quote?.nextSibling;
  const line = document.createElement('div'); // Firefox tells screen readers nothing of bare text between blocks
  line.append(document.createElement('br'));
  splitAfterElement(quote ?? last, body).after(line);
  if (quote) removeBlankLines(quote, 'lastChild');
  if (rest) removeBlankLines(rest, 'firstChild');
  return line;
}

/**
 * Moves all that follows a node into shallow copies of its ancestors below `target`; returns the topmost of those.
 * `isHalf`: the node was cut itself, so its other half keeps its number.
 */
export function splitAfterElement(node: ChildNode, target: Element, isHalf = false): ChildNode {
  const parent = node.parentElement;
  if (!parent || parent === target) return node;
  const copy = parent.cloneNode(false) as HTMLElement; // the copy of an element is one
  parent.after(copy);
  while (node.nextSibling) copy.appendChild(node.nextSibling);
  const items = parent.querySelectorAll(':scope > li').length;
  setStart(copy, startOf(parent) + items - (isHalf && node.nodeName === 'LI' ? 1 : 0));
  // the item of an inner list that was cut has its bullet above the answer
  if (copy.matches('li') && isElement(node) && node.matches('ol, ul')) copy.style.listStyle = 'none';
  return splitAfterElement(parent, target, true);
}

function isFilled(cell: Element): boolean {
  return Boolean(cell.textContent?.trim() || cell.querySelector('img:not([width="1"], [height="1"])'));
}

function outermostQuote(node: Node | null): HTMLElement | null | undefined {
  const quote = elementAt(node)?.closest('blockquote');
  return quote && (outermostQuote(quote.parentNode) ?? (QUOTE_CLS.test(quote.className) ? quote : undefined));
}

/** Where a quote is cut, empty lines and halves without words would stand beside the answer. */
function removeBlankLines(half: ChildNode, edge: 'firstChild' | 'lastChild'): void {
  for (let child = half[edge]; child && isBlank(child); child = half[edge]) {
    // the items that are left keep their numbers
    if (edge === 'firstChild' && child.nodeName === 'LI' && isElement(half)) setStart(half, startOf(half) + 1);
    child.remove();
  }
  if (half[edge]) removeBlankLines(half[edge], edge);
  else if (isBlank(half)) half.remove();
}

function isBlank(node: Node): boolean {
  return !node.textContent?.trim() && !(isElement(node) && (node.matches(SEEN) || node.querySelector(SEEN)));
}

function startOf(list: Element): number {
  return Number(list.getAttribute('start') ?? 1);
}

function setStart(list: Element, start: number): void {
  if (list.matches('ol')) list.setAttribute('start', String(start));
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
