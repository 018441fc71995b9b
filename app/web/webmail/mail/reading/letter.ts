import { replaceMissingPictures, rescueLetters } from './missingPictures.ts';
import { markQuirks } from './quirks.ts';

/** Signs of a page that was laid out. Plain letters, also those with a table of figures in them, keep to short lines. */
const OWN_LAYOUT = [
  'table[width], table[style*="width"], table[align="center"], center, [background]',
  'div[style*="max-width"], td > img:only-child, td > a:only-child > img, td table, td h1',
].join();
/** The rules with a width that are looked at, at most: each one is a search through the letter. */
const MAX_WIDTH_RULES = 50;
/** Wrappers around a whole letter, at most. */
const MAX_WRAPPERS = 6;

/** Prepares the text of a mail, which has just been put into the page with its rules, for the width of a pane. */
export function fitLetter(letter: HTMLElement, rules: Iterable<CSSRule>): void {
  if (letter.querySelector(OWN_LAYOUT) || hasWidthsIn(rules, letter)) {
    letter.classList.add('ownLayout');
    markQuirks(letter);
  }
  rescueLetters(letter);
  replaceMissingPictures(letter);
  for (const picture of letter.querySelectorAll<HTMLImageElement>('img[src]:not(table *)')) {
    const [width, height] = [sizeOf(picture, 'width'), sizeOf(picture, 'height')];
    if (!width || !height) continue;
    // where the pane is narrower than the picture, both sides shrink
    picture.style.height = 'auto';
    picture.style.aspectRatio = `${width} / ${height}`;
  }
}

/** The ground on which the sender has written everything; the sheet around the text takes it as well. */
export function groundOf(letter: HTMLElement): string {
  const grounds = wrappersOf(letter).map((element) => getComputedStyle(element).backgroundColor);
  return grounds.find((ground) => ground !== 'rgba(0, 0, 0, 0)') ?? '';
}

/** By it, what is too wide reaches out at the end of the lines, where one can scroll to it. */
export function directionOf(letter: HTMLElement): 'ltr' | 'rtl' {
  return wrappersOf(letter).some((element) => getComputedStyle(element).direction === 'rtl') ? 'rtl' : 'ltr';
}

/** The elements that hold the whole letter, from the outermost. */
export function wrappersOf(letter: HTMLElement): HTMLElement[] {
  const wrappers: HTMLElement[] = [];
  let element = letter;
  while (wrappers.length < MAX_WRAPPERS) {
    const [only, ...others] = Array.from(element.childNodes).filter(
      (node) => node.nodeType !== 3 || node.nodeValue?.trim(),
    );
    if (!(only instanceof HTMLElement) || others.length > 0) break;
    wrappers.push((element = only));
  }
  return wrappers;
}

function hasWidthsIn(rules: Iterable<CSSRule>, letter: HTMLElement): boolean {
  return [...rules]
    .filter((rule) => rule instanceof CSSStyleRule)
    .filter(({ style }) => /\d/.test(style.width + style.maxWidth + style.minWidth))
    .slice(0, MAX_WIDTH_RULES)
    .some(({ selectorText }) => letter.querySelector(`:is(table, td, div):is(${selectorText})`));
}

/** What the sender has said in pixels, else 0. */
function sizeOf(picture: HTMLImageElement, side: 'width' | 'height'): number {
  const said = picture.style[side] || picture.getAttribute(side) || '';
  return /^\s*\d+(?:\.\d+)?(?:px)?\s*$/.test(said) ? Number.parseFloat(said) : 0;
}
