// Nodes of a frame fail `instanceof` with the page's classes, so they are told apart by their type.

export function isElement(node: Node | null | undefined): node is HTMLElement {
  return node?.nodeType === Node.ELEMENT_NODE;
}

export function isText(node: Node | null | undefined): node is Text {
  return node?.nodeType === Node.TEXT_NODE;
}

/** The node itself if it is an element, else the one that holds it. */
export function elementAt(node: Node | EventTarget | null | undefined): HTMLElement | undefined {
  if (!node || !('nodeType' in node)) return undefined;
  return isElement(node) ? node : (node.parentElement ?? undefined);
}

/** Whether a node begins a line of its own. */
export function isBlock(node: Node): boolean {
  return isElement(node) && !/^(?:inline|contents|none|ruby|$)/.test(getComputedStyle(node).display);
}

/** The child of `root` that is or holds a node. */
export function topLevelOf(root: Node, node: Node): Node | undefined {
  let at: Node | null = node;
  while (at && at.parentNode !== root) at = at.parentNode;
  return at ?? undefined;
}

/** The children of `root` that an edit of a range can change: its own lines, and the neighbours it may join them to. */
export function nodesAround(root: Node, range: Range): Node[] {
  const all: Node[] = Array.from(root.childNodes);
  const indexOf = (container: Node, offset: number) => {
    const top = topLevelOf(root, container);
    return top ? all.indexOf(top) : Math.min(offset, all.length - 1);
  };
  const endsLine = (node: Node) => node.nodeName === 'BR' || isBlock(node);
  const widen = (from: number, step: 1 | -1) => {
    let at = from;
    // past the rest of the own line and past the neighbouring one; a block is a whole line
    for (let ends = 0; ends < 2 && all[at + step]; ) {
      at += step;
      if (endsLine(all[at])) ends += all[at].nodeName === 'BR' ? 1 : 2;
    }
    return at;
  };
  const first = widen(indexOf(range.startContainer, range.startOffset), -1);
  return all.slice(Math.max(first, 0), widen(indexOf(range.endContainer, range.endOffset), 1) + 1);
}
