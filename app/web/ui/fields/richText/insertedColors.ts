import { blend, contrast, isSameColor, parseColor, type Rgb, toCss } from '../../colors.ts';
import { elementAt } from './nodes.ts';

/** The colours of the place into which something is pasted or dropped. */
export interface PlaceColors {
  text: Rgb;
  ground: Rgb;
}

const BLACK: Rgb = { r: 0, g: 0, b: 0, a: 1 };
const WHITE: Rgb = { r: 255, g: 255, b: 255, a: 1 };
const LINK: Rgb = { r: 17, g: 108, b: 214, a: 1 };
/** The palest colours that the editor offers can be read, on white. */
const MIN_CONTRAST = 1.7;
/** A pale grey says no more than black does; it mostly comes from a dark page. */
const MIN_GREY_CONTRAST = 2.8;
/** Channels of a grey differ by less. */
const GREY_RANGE = 40;
const COLORED = '[style*="color"], [style*="background"], [color], [bgcolor], [background], a[href]';
/** Not every mail program knows the others. */
const KNOWN_TO_ALL = /^(?:rgb\(|[a-z]+$)/;

interface Colors extends PlaceColors {
  /** The text colour that the copied page had here. */
  wanted: Rgb;
  /** Nothing but white lay behind it there. */
  isPaper: boolean;
}

export function colorsAt(node: Node): PlaceColors {
  const element = elementAt(node);
  const grounds: Rgb[] = [];
  for (let at: Element | null | undefined = element; at; at = at.parentElement) {
    const ground = parseColor(getComputedStyle(at).backgroundColor);
    if (ground) grounds.push(ground);
  }
  return {
    text: parseColor(element && getComputedStyle(element).color) ?? BLACK,
    ground: grounds.reduceRight((below, ground) => blend(ground, below), WHITE),
  };
}

/**
 * Keeps the colours that can be read where they will stand, in the notation that all mail programs know. The page from
 * which they come may have had another ground behind the text.
 */
export function keepReadableColors(content: HTMLElement, place: PlaceColors = { text: BLACK, ground: WHITE }): void {
  const page: Colors = { ...place, wanted: BLACK, isPaper: true };
  const known = new Map<Element | null, Colors | 'picture'>();
  for (const element of content.querySelectorAll<HTMLElement>('*')) {
    const outer = known.get(element.parentElement) ?? page;
    const { style } = element;
    if (outer === 'picture' || !element.matches(COLORED)) known.set(element, outer);
    else if (element.hasAttribute('background') || /\(/.test(style.backgroundImage)) {
      // letters on a picture, whose colours are unknown
      style.color ||= toCss(outer.wanted);
      known.set(element, 'picture');
    } else known.set(element, recolor(element, outer));
  }
}

function recolor(element: HTMLElement, outer: Colors): Colors {
  const { style } = element;
  const colors = element.matches('a[href]') ? { ...outer, text: LINK, wanted: LINK } : { ...outer };
  const inherited = colors.text;

  const ownGround = parseColor(style.backgroundColor || colorAttribute(element, 'bgcolor'));
  if (ownGround) {
    colors.isPaper &&= isSameColor(blend(ownGround, WHITE), WHITE);
    if (!colors.isPaper) colors.ground = blend(ownGround, outer.ground);
  }
  const ownText = parseColor(style.color || colorAttribute(element, 'color'));
  if (ownText) colors.wanted = blend(ownText, colors.ground);
  // a ground takes the text colour along that lay further out on its page
  if (ownText || ownGround) colors.text = colors.wanted;
  if (!isReadable(colors.text, colors.ground)) {
    colors.text = isReadable(inherited, colors.ground) ? inherited : mostReadable(colors.ground);
  }

  for (const name of ['color', 'bgcolor']) element.removeAttribute(name);
  set(style, 'background-color', isSameColor(colors.ground, outer.ground) ? undefined : colors.ground);
  set(style, 'color', isSameColor(colors.text, inherited) ? undefined : colors.text);
  for (const name of [...style].filter((name) => /-color$/.test(name) && name !== 'background-color')) {
    const color = parseColor(style.getPropertyValue(name));
    if (color) set(style, name, blend(color, colors.ground));
  }
  if (style.length === 0) element.removeAttribute('style');
  return colors;
}

/** Old pages write the digits alone. */
function colorAttribute(element: Element, name: string): string {
  return (element.getAttribute(name) ?? '').replace(/^(?=[\da-f]{6}$)/i, '#');
}

function set(style: CSSStyleDeclaration, name: string, color: Rgb | undefined): void {
  const before = style.getPropertyValue(name);
  if (!color) style.removeProperty(name);
  else if (!KNOWN_TO_ALL.test(before) || !isSameColor(parseColor(before), color)) style.setProperty(name, toCss(color));
}

function isReadable(color: Rgb, ground: Rgb): boolean {
  return contrast(color, ground) >= (isGrey(color) ? MIN_GREY_CONTRAST : MIN_CONTRAST);
}

export function isGrey({ r, g, b }: Rgb): boolean {
  return Math.max(r, g, b) - Math.min(r, g, b) < GREY_RANGE;
}

function mostReadable(ground: Rgb): Rgb {
  return contrast(BLACK, ground) > contrast(WHITE, ground) ? BLACK : WHITE;
}
