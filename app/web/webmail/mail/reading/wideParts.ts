import { wrappersOf } from './letter.ts';

/**
 * Shrinks what is wider than its place in a letter, such as the table of a signature, and leaves the text around it at
 * its size. All wide parts shrink alike, since a newsletter is often a stack of tables.
 *
 * @param shrunk the result of the last call for this letter
 * @param smallest what is still too wide then is scrolled; at 1 nothing shrinks
 */
export function shrinkWideParts(letter: HTMLElement, shrunk: readonly HTMLElement[], smallest: number): HTMLElement[] {
  for (const part of shrunk) part.style.zoom = '';
  letter.style.minWidth = '';
  if (smallest === 1 || letter.scrollWidth <= letter.clientWidth + 1) return [];
  const zoomOf = zoomIn(letter);
  const parts = partsIn(letter, (element) => zoomOf(element) < 0.999);
  const zoom = Math.max(smallest, Math.min(...parts.map(zoomOf)));
  for (const part of parts) part.style.zoom = String(zoom);
  // the sheet ends where a newsletter does; lines of text outside a table would grow with it
  if (wrappersOf(letter).some((wrapper) => wrapper.matches('table'))) letter.style.minWidth = 'min-content';
  const pane = letter.parentElement;
  if (pane && zoom > smallest && pane.scrollWidth > pane.clientWidth) {
    // thin borders don't shrink: they stay a pixel wide on both sides
    for (const part of parts) part.style.zoom = String(zoom - 2 / pane.clientWidth);
  }
  return parts;
}

type Test = (element: HTMLElement) => boolean;

function partsIn(parent: HTMLElement, isWide: Test): HTMLElement[] {
  return Array.from(parent.children)
    .filter((child) => child instanceof HTMLElement)
    .filter(isWide)
    .flatMap((child) => {
      // layout that only holds the letter or a part of it is as wide as the widest thing inside
      const isFrame =
        child.matches('table') && !hasOwnWidth(child) && child.querySelectorAll(':scope > tbody > tr > *').length === 1;
      const hasRoom = child.offsetWidth <= parent.clientWidth;
      const inner = isFrame ? sizedIn(child, isWide) : hasRoom ? partsIn(child, isWide) : [];
      return inner.length > 0 ? inner : [child];
    });
}

function hasOwnWidth(element: HTMLElement): boolean {
  const { minWidth, width } = element.style;
  return [element.getAttribute('width') ?? '', minWidth, width].some((said) => /\d/.test(said) && !said.includes('%'));
}

/** What can make a frame wide: pictures, and blocks with a width of their own. Others fill it. */
function sizedIn(frame: HTMLElement, isWide: Test): HTMLElement[] {
  const outermost: HTMLElement[] = [];
  for (const element of frame.querySelectorAll<HTMLElement>('img, .missingPicture, table, div')) {
    if (!element.matches('img, .missingPicture') && !hasOwnWidth(element)) continue;
    if (!outermost.at(-1)?.contains(element) && isWide(element)) outermost.push(element);
  }
  return outermost;
}

/** How much smaller an element would have to be to end where the letter's lines end. */
function zoomIn(letter: HTMLElement): (element: HTMLElement) => number {
  const isRightToLeft = getComputedStyle(letter).direction === 'rtl';
  const edges = letter.getBoundingClientRect();
  const insets = new Map<Element, number>();
  /** How far the lines in an element end before the letter's edge, by the padding of all cells around them. */
  const insetIn = (element: Element): number => {
    let inset = insets.get(element);
    if (inset === undefined) {
      const style = getComputedStyle(element);
      const spacing = element.matches('table') && style.borderCollapse === 'separate' ? style.borderSpacing : '0';
      const widths = isRightToLeft
        ? [style.paddingLeft, style.borderLeftWidth, spacing]
        : [style.paddingRight, style.borderRightWidth, spacing];
      inset = widths.reduce((sum, width) => sum + Number.parseFloat(width), 0);
      if (element !== letter && element.parentElement) inset += insetIn(element.parentElement);
      insets.set(element, inset);
    }
    return inset;
  };
  return (element) => {
    const { left, right, width } = element.getBoundingClientRect();
    const room = isRightToLeft ? right - edges.left : edges.right - left;
    return (room - insetIn(element.parentElement ?? letter)) / Math.max(width, element.scrollWidth);
  };
}
