// Nodes of a frame fail `instanceof` with the page's classes, so they are recognised by their node type.

export function isElement(node: Node | null | undefined): node is HTMLElement {
  return node?.nodeType === Node.ELEMENT_NODE;
}

export function isText(node: Node | null | undefined): node is Text {
  return node?.nodeType === Node.TEXT_NODE;
}

/** The node itself if it is an element, else its parent element. */
export function elementAt(node: Node | EventTarget | null | undefined): HTMLElement | undefined {
  if (!node || !('nodeType' in node)) return undefined;
  return isElement(node) ? node : (node.parentElement ?? undefined);
}

/** Whether a node begins a line of its own. */
export function isBlock(node: Node): boolean {
  return isElement(node) && !/^(?:inline|contents|none|ruby|$)/.test(getComputedStyle(node).display);
}

/** What ends where a range begins, however deep in the next line the range is; nothing within a text. */
export function nodeBefore(root: Node, { startContainer, startOffset }: Range): Node | null | undefined {
  if (startOffset > 0) return startContainer.childNodes[startOffset - 1];
  let at: Node | null = startContainer;
  while (at && at !== root && !at.previousSibling) at = at.parentNode;
  return at === root ? undefined : at?.previousSibling;
}

/** What stands right before or behind a range in its line, however deep in formats the range is. */
export function besideInLine(range: Range | undefined, way: 'previousSibling' | 'nextSibling'): ChildNode | null {
  if (!range) return null;
  const isNext = way === 'nextSibling';
  const [place, offset] = isNext ? [range.endContainer, range.endOffset] : [range.startContainer, range.startOffset];
  if (isText(place) && (isNext ? offset < place.length : offset > 0)) return place;
  const sibling = place.childNodes[isNext ? offset : offset - 1];
  if (sibling) return sibling;
  let at: Node | null = place;
  while (at && !isBlock(at)) {
    if (at[way]) return at[way];
    at = at.parentNode;
  }
  return null;
}

/** The list's item at whose very front a range begins. */
export function itemBegunBy(range: Range): HTMLElement | undefined {
  const item = elementAt(range.startContainer)?.closest<HTMLElement>('li, td, th');
  if (!item?.matches('li')) return undefined;
  const before = range.cloneRange();
  before.collapse(true);
  before.setStart(item, 0);
  const isFront = /^[ \t\n\r]*$/.test(before.toString()) && !before.cloneContents().querySelector('img, br, hr');
  return isFront ? item : undefined;
}

/** The child of `root` that is or holds a node. */
export function topLevelOf(root: Node, node: Node): Node | undefined {
  let at: Node | null = node;
  while (at && at.parentNode !== root) at = at.parentNode;
  return at ?? undefined;
}

/**
 * The children of `root` that an edit of a range can change: those of its own lines and, for an edit that may join them
 * to others, of the line before and the line after.
 */
export function nodesAround(root: Node, range: Range, mayJoin = true): Node[] {
  const all: Node[] = Array.from(root.childNodes);
  const indexOf = (container: Node, offset: number) => {
    const top = topLevelOf(root, container);
    return top ? all.indexOf(top) : Math.min(offset, all.length - 1);
  };
  const widen = (from: number, step: 1 | -1) => {
    let at = from;
    for (let breaks = 0; all[at + step] && breaks < (mayJoin ? 2 : 1); at += step) {
      if (isBlock(all[at + step])) return mayJoin ? at + step : at;
      if (all[at + step].nodeName === 'BR') breaks++;
    }
    return at;
  };
  const first = widen(indexOf(range.startContainer, range.startOffset), -1);
  return all.slice(Math.max(first, 0), widen(indexOf(range.endContainer, range.endOffset), 1) + 1);
}

/**
 * The nodes of the caret's line and its line break, if the line lies directly in `root`, without a block of its own.
 */
export function looseLine(root: Node, { startContainer, startOffset }: Range): ChildNode[] {
  const all = Array.from(root.childNodes);
  const top = topLevelOf(root, startContainer);
  if (top && isBlock(top)) return [];
  let start = top ? all.findIndex((node) => node.contains(top)) : startOffset;
  let end = start;
  while (start > 0 && all[start - 1].nodeName !== 'BR' && !isBlock(all[start - 1])) start--;
  while (all[end] && !isBlock(all[end])) if (all[end++].nodeName === 'BR') break;
  return all.slice(start, end);
}

/** Browsers show a tab as a blank, several blanks as one, and none at the start of a line. */
export function withBlanks(line: string): string {
  return line.replaceAll('\t', '    ').replace(/^ | (?= )/g, '\u00a0');
}
