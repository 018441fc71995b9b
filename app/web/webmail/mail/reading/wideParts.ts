import { wrappersOf } from './letter.ts';

/** Layout that only holds the letter or a part of it: it is as wide as the widest thing inside. */
const FRAME = 'table:not([width]:not([width$="%"]), [style*="width"]:not([style*="100%"]))';
/** What can make a frame wide: things with a size of their own. */
const SIZED = 'img, .missingPicture, :is(table, div)[width]:not([width$="%"]), :is(table, div)[style*="width"]';

/**
 * Shrinks what is wider than its place in a letter, such as the table of a signature, and leaves the text around it at
 * its size. All wide parts shrink alike, since a newsletter is often a stack of tables.
 *
 * @param shrunk the result of the last call for this letter
 * @param smallest what is still too wide then is scrolled
 */
export function shrinkWideParts(letter: HTMLElement, shrunk: readonly HTMLElement[], smallest: number): HTMLElement[] {
  for (const part of shrunk) part.style.zoom = '';
  letter.style.minWidth = '';
  if (letter.scrollWidth <= letter.clientWidth + 1) return [];
  const zoomOf = zoomIn(letter);
  const parts = partsIn(letter, (element) => zoomOf(element) < 0.999);
  const zoom = String(Math.max(smallest, Math.min(...parts.map(zoomOf))));
  for (const part of parts) part.style.zoom = zoom;
  // the sheet ends where a newsletter does; lines of text outside a table would grow with it
  if (wrappersOf(letter).some((wrapper) => wrapper.matches('table'))) letter.style.minWidth = 'min-content';
  return parts;
}

type Test = (element: HTMLElement) => boolean;

function partsIn(parent: HTMLElement, isWide: Test): HTMLElement[] {
  return Array.from(parent.children)
    .filter((child) => child instanceof HTMLElement)
    .filter(isWide)
    .flatMap((child) => {
      const isFrame = child.matches(FRAME) && child.querySelectorAll(':scope > tbody > tr > *').length === 1;
      const hasRoom = child.offsetWidth <= parent.clientWidth;
      const inner = isFrame ? sizedIn(child, isWide) : hasRoom ? partsIn(child, isWide) : [];
      return inner.length > 0 ? inner : [child];
    });
}

/** Plain blocks are no sign in a frame, since they fill it. */
function sizedIn(frame: HTMLElement, isWide: Test): HTMLElement[] {
  const outermost: HTMLElement[] = [];
  for (const element of frame.querySelectorAll<HTMLElement>(SIZED)) {
    if (!outermost.at(-1)?.contains(element) && isWide(element)) outermost.push(element);
  }
  return outermost;
}

/** How much smaller an element would have to be to end where the letter's lines end. */
function zoomIn(letter: HTMLElement): (element: HTMLElement) => number {
  const { direction, paddingInlineEnd } = getComputedStyle(letter);
  const edges = letter.getBoundingClientRect();
  return (element) => {
    const { left, right, width } = element.getBoundingClientRect();
    const room = direction === 'rtl' ? right - edges.left : edges.right - left;
    return (room - Number.parseFloat(paddingInlineEnd)) / Math.max(width, element.scrollWidth);
  };
}
