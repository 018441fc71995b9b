import { elementAt, isBlock, isElement, isText } from '../../../../ui/fields/richText/nodes.ts';

/** The node itself or its nearest ancestor that is a link. */
export function linkAround(node: Node | EventTarget | null | undefined): HTMLAnchorElement | undefined {
  return elementAt(node)?.closest('a') ?? undefined;
}

/** The links of which a range holds something, also only a part, in their order. */
export function linksIn(range: Range): HTMLAnchorElement[] {
  return [...new Set(leavesIn(range).flatMap((leaf) => linkAround(leaf) ?? []))];
}

/**
 * Cuts a range out of all links and puts it into new elements, which it returns. The parts of a link outside the range
 * stay linked. Each paragraph or cell gets an element of its own: one around all of them would tear them apart.
 */
export function wrapOutsideLinks(range: Range, makeWrapper: () => HTMLElement): HTMLElement[] {
  const selected = range.startContainer.childNodes[range.startOffset];
  const isOneLink = range.startContainer === range.endContainer && range.endOffset === range.startOffset + 1;
  const runs = isOneLink && selected && selected === linkAround(selected) ? [range] : inlineRuns(range);
  const touched = linksIn(range);
  // from the end, so that no run moves the ones that are still to come
  const wrappers = runs.reverse().map((run) => wrapRun(run, makeWrapper()));
  for (const link of touched) if (!hasContent(link)) link.remove();
  return wrappers.reverse();
}

function wrapRun(range: Range, wrapper: HTMLElement): HTMLElement {
  wrapper.append(range.extractContents());
  for (const inner of wrapper.querySelectorAll('a')) inner.replaceWith(...inner.childNodes);
  const link = linkAround(range.startContainer);
  if (!link) {
    range.insertNode(wrapper);
    return wrapper;
  }
  // what formats the text inside the link goes along
  for (let at = elementAt(range.startContainer); at && at !== link; at = at.parentElement ?? undefined) {
    const copy = at.cloneNode(false);
    while (wrapper.firstChild) copy.appendChild(wrapper.firstChild);
    wrapper.append(copy);
  }
  range.setEndAfter(link);
  const rest = range.extractContents();
  link.after(wrapper, ...(hasContent(rest) ? [rest] : []));
  return wrapper;
}

/** The stretches of a range that each lie in one block. */
function inlineRuns(range: Range): Range[] {
  const runs: Range[] = [];
  let block: Node | undefined;
  for (const leaf of leavesIn(range)) {
    const around = blockAround(leaf);
    let run = around === block ? runs.at(-1) : undefined;
    block = around;
    if (!run) {
      run = new Range();
      if (leaf === range.startContainer) run.setStart(leaf, range.startOffset);
      else run.setStartBefore(leaf);
      runs.push(run);
    }
    if (leaf === range.endContainer) run.setEnd(leaf, range.endOffset);
    else run.setEndAfter(leaf);
  }
  // the white space between two blocks is nothing that could be linked
  return runs.length > 1
    ? runs.filter((run) => run.toString().trim() || run.cloneContents().querySelector('img'))
    : runs;
}

/** The texts and pictures of which a range holds something. */
function leavesIn(range: Range): Node[] {
  const leaves: Node[] = [];
  const visit = (node: Node) => {
    if (!range.intersectsNode(node)) return;
    if (isText(node)) {
      const start = node === range.startContainer ? range.startOffset : 0;
      if ((node === range.endContainer ? range.endOffset : node.length) > start) leaves.push(node);
    } else if (isElement(node) && node.localName === 'img') leaves.push(node);
    else if (node.nodeName !== 'STYLE') node.childNodes.forEach(visit);
  };
  visit(range.commonAncestorContainer);
  return leaves;
}

function blockAround(node: Node): Node | undefined {
  let at = node.parentElement;
  while (at && !isBlock(at)) at = at.parentElement;
  return at ?? undefined;
}

function hasContent(node: Element | DocumentFragment): boolean {
  return Boolean(node.textContent) || node.querySelector('img, br, hr, svg, video') !== null;
}
