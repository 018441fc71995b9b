import { parseColor, type Rgb } from '../../../ui/colors.ts';
import { getContrastColor } from '../../frame/utils/colors.ts';

/** The properties that place or hide a picture, with their initial values. */
const PLACING = Object.entries({
  width: 'auto',
  height: 'auto',
  'max-width': 'none',
  'max-height': 'none',
  margin: '0px',
  float: 'none',
  clear: 'none',
  'vertical-align': 'baseline',
  visibility: 'visible',
  opacity: '1',
});
/** Pixels. Smaller pictures are spacers or trackers. */
const SMALLEST = 12;
/** Letters that differ less from their ground, in each channel, can't be read. */
const FAINTEST = 60;

/** Replaces pictures that are held back or couldn't be loaded. The letter must be in the page. */
export function replaceMissingPictures(
  letter: HTMLElement,
  pictures = [...letter.querySelectorAll<HTMLImageElement>('img:not([src])')],
): void {
  if (pictures.length === 0) return;
  // while the element has a layout, the computed styles of an empty picture are its size, not what the sender asked for
  // ("100%", "auto")
  letter.hidden = true;
  // with such a text browsers take a missing picture for a word, and forget its size
  const texts = pictures.map(({ alt }) => alt);
  for (const picture of pictures) picture.removeAttribute('alt');
  const standIns = pictures.map((picture, at) => standInFor(picture, texts[at]));
  letter.hidden = false;
  for (const [at, picture] of pictures.entries()) {
    picture.before(standIns[at]);
    picture.style.setProperty('display', 'none', 'important');
  }
}

/** Letters that were written for a background that is held back, such as white ones, take a colour that shows. */
export function rescueLetters(letter: HTMLElement): void {
  const grounds = new Map<Element | null, Rgb>([[letter, { r: 255, g: 255, b: 255 }]]);
  const groundOf = (element: Element | null): Rgb => {
    let ground = grounds.get(element);
    if (ground || !element) return ground ?? groundOf(letter);
    const own = parseColor(getComputedStyle(element).backgroundColor);
    ground = own?.a && own.a > 0.5 ? own : groundOf(element.parentElement);
    grounds.set(element, ground);
    return ground;
  };
  const faint = [...letter.querySelectorAll<HTMLElement>('[extsrc]:not(img), [extsrc] *')].filter((element) => {
    if (![...element.childNodes].some((node) => node instanceof Text && node.data.trim())) return false;
    const [color, ground] = [parseColor(getComputedStyle(element).color), groundOf(element)];
    return (
      color && (['r', 'g', 'b'] as const).every((channel) => Math.abs(color[channel] - ground[channel]) < FAINTEST)
    );
  });
  for (const element of faint) element.style.color = getContrastColor(groundOf(element));
}

function standInFor(picture: HTMLImageElement, text: string): HTMLElement {
  const style = getComputedStyle(picture);
  const place = document.createElement('span');
  place.className = 'missingPicture';
  place.hidden = style.display === 'none';
  if (style.display === 'block') place.style.display = 'flex';
  for (const [name, usual] of PLACING) {
    const value = style.getPropertyValue(name);
    if (value !== usual) place.style.setProperty(name, value);
  }
  const sizes = [style.width, style.height, style.maxWidth, style.maxHeight];
  if (sizes.some((size) => size.endsWith('px') && Number.parseFloat(size) < SMALLEST)) return place;

  place.classList.add('described');
  place.title = picture.title || text;
  const icon = document.createElement('span');
  icon.className = 'icon mailIconImage';
  place.append(icon, text);
  return place;
}
