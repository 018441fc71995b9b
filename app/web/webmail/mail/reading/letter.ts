/** Signs of a page that was laid out. Plain letters, also those with a table of figures in them, keep to short lines. */
const OWN_LAYOUT = 'table[width], table[style*="width"], table[align="center"], center, [background]';
/** Wrappers around a whole letter, at most. */
const MAX_WRAPPERS = 6;

/** Prepares the text of a mail, which stands in no document yet, for the width of a pane. */
export function fitLetter(letter: HTMLElement): void {
  letter.classList.toggle('ownLayout', letter.querySelector(OWN_LAYOUT) !== null);
  for (const picture of letter.querySelectorAll('img')) {
    const size = { width: sizeOf(picture, 'width'), height: sizeOf(picture, 'height') };
    if (!picture.hasAttribute('src')) picture.before(standIn(picture, size));
    else if (size.width && size.height && !picture.closest('table')) {
      // where the pane is narrower than the picture, both sides shrink
      picture.style.height = 'auto';
      picture.style.aspectRatio = `${size.width} / ${size.height}`;
    }
  }
}

/** The ground on which the sender has written everything; the sheet around the text takes it as well. */
export function groundOf(letter: HTMLElement): string {
  let element: Element = letter;
  for (let depth = 0; depth < MAX_WRAPPERS; depth++) {
    const [only, ...others] = Array.from(element.childNodes).filter(
      (node) => node.nodeType !== 3 || node.nodeValue?.trim(),
    );
    if (!(only instanceof HTMLElement) || others.length > 0) return '';
    element = only;
    const { backgroundColor } = getComputedStyle(element);
    if (backgroundColor !== 'rgba(0, 0, 0, 0)') return backgroundColor;
  }
  return '';
}

interface Size {
  width: number;
  height: number;
}

/** What the sender has said in pixels, else 0. */
function sizeOf(picture: HTMLImageElement, side: keyof Size): number {
  const said = picture.style[side] || picture.getAttribute(side) || '';
  return /^\s*\d+(?:\.\d+)?(?:px)?\s*$/.test(said) ? Number.parseFloat(said) : 0;
}

/** Keeps the place of a picture that isn't there, and says what it would show. Tiny ones only count their readers. */
function standIn(picture: HTMLImageElement, { height, width }: Size): HTMLElement {
  const place = document.createElement('span');
  place.className = 'missingPicture';
  place.hidden = (width > 0 && width < 12) || (height > 0 && height < 12);
  if (width) place.style.width = `${width}px`;
  if (height) place.style.height = `${height}px`;
  place.title = picture.title || picture.alt;
  const icon = document.createElement('span');
  icon.className = 'icon mailIconImage';
  place.append(icon, picture.alt);
  picture.hidden = true;
  return place;
}
