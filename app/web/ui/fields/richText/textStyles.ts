import { parseColor } from '../../colors.ts';
import { isGrey } from './insertedColors.ts';

/** What an element's style on its page means for a text. */
export interface TextStyle {
  /** The declarations that belong to a text. */
  text: string;
  /** Nobody could see the element on its page. */
  isHidden: boolean;
  /** How the element stood among the others, if its style says so. */
  display?: 'inline' | 'inline-block' | 'block';
  /** The element placed its children itself, so there may be no blank and no line break between their words. */
  layout?: 'row' | 'column';
}

/** These have margins, paddings and borders by themselves, so it matters when their page gave them none. */
const WITH_MARGIN = /^(?:p|h[1-6]|ul|ol|dl|dd|blockquote|pre|hr)$/;
const WITH_PADDING = /^(?:ul|ol|t[dh])$/;
const WITH_BORDER = /^(?:table|t[dh]|hr|img)$/;
const TABLE_PART = /^(?:table|t[rdh]|col)$/;
const PICTURE_OR_TABLE = /^(?:img|table)$/;
const LENGTH = /^(\d*\.?\d+)(px|pt|em|rem|ex|ch|pc|in|cm|mm)?$/;
/** They make an element larger than its height; the frame of a picture has its height by a padding. */
const GROWING = ['flexGrow', 'minHeight', 'paddingBottom', 'paddingTop'] as const;
const SIDES = ['top', 'right', 'bottom', 'left'];
const MISSING = /^(?:initial)?$/;
const NO_GROUND = /^(?:initial|transparent|white|rgb\(255, 255, 255\)|rgba\(.* 0\))?$/;
/** Browsers add these to whatever is copied. */
const ADDED = /^(?:letter-spacing:normal|text-align:start|text-transform:none)$/;

/** Chromium gives each outermost piece the ground that lay behind it; a link has no styles of lines after it. */
const GROUND_BEHIND =
  /(?:(?<=stroke-width: 0px; white-space: [^;]+; )|(?=[^;]+; text-decoration-thickness: initial))background-color: ([^;]+);/;

/** Reads the styles of one pasted piece, which repeats a few of them very often. */
export class TextStyles {
  readonly #known = new Map<string, TextStyle>();
  readonly #from: CSSStyleDeclaration;
  readonly #to: CSSStyleDeclaration;

  constructor(doc: Document) {
    this.#from = doc.createElement('p').style;
    this.#to = doc.createElement('p').style;
  }

  of(element: Element): TextStyle {
    const { localName, parentElement } = element;
    const isOutermost = parentElement?.localName === 'body';
    const written = element.getAttribute('style') ?? '';
    const key = `${localName} ${isOutermost} ${written}`;
    const known = this.#known.get(key);
    if (known) return known;
    // that of a page would make a bar of each paragraph; a coloured one may mark the words
    const behind = isOutermost && parseColor(GROUND_BEHIND.exec(written)?.[1]);
    this.#from.cssText = behind && isGrey(behind) ? written.replace(GROUND_BEHIND, '') : written;
    const style = this.#read(localName, isOutermost);
    this.#known.set(key, style);
    return style;
  }

  #read(element: string, isOutermost: boolean): TextStyle {
    const [from, to] = [this.#from, this.#to];
    to.cssText = '';
    for (const property of from) {
      const value = from.getPropertyValue(property);
      const isAdded = isOutermost && ADDED.test(`${property}:${value}`);
      if (!MISSING.test(value) && !value.includes('var(') && !isAdded && belongsToText(property, value, element, from))
        to.setProperty(property, value);
    }
    // mail programs know only the short forms of these
    const { borderSpacing, display, flexDirection, fontVariantCaps, textDecorationLine, verticalAlign, whiteSpace } =
      from;
    if (!MISSING.test(borderSpacing)) to.borderSpacing = borderSpacing;
    if (!MISSING.test(textDecorationLine)) to.textDecoration = textDecorationLine;
    if (!MISSING.test(verticalAlign)) to.verticalAlign = verticalAlign;
    if (fontVariantCaps === 'small-caps') to.fontVariant = fontVariantCaps;
    if (whiteSpace === 'pre-line') to.whiteSpace = whiteSpace;
    // "1 000,00 kr" in a cell stays whole; other lines that don't wrap would be wider than the mail
    else if (whiteSpace === 'nowrap' && /^t[dh]$/.test(element)) to.whiteSpace = whiteSpace;
    else if (/^(?:pre|break)/.test(whiteSpace || element)) to.whiteSpace = 'pre-wrap';
    else if (whiteSpace === 'normal' && !isOutermost) to.whiteSpace = whiteSpace;

    // a link to its own heading shows only below the mouse; other things may just not have faded in
    const isFaded = element === 'a' && from.opacity === '0';
    return { text: to.cssText, isHidden: isFaded || isHidden(element, from), ...placement(display, flexDirection) };
  }
}

function placement(display: string, flexDirection: string): Pick<TextStyle, 'display' | 'layout'> {
  if (!display) return {};
  const isRow = display.endsWith('flex') && !flexDirection.startsWith('column');
  return {
    display: /^(?:inline$|contents|ruby)/.test(display)
      ? 'inline'
      : display.startsWith('inline')
        ? 'inline-block'
        : 'block',
    layout: isRow ? 'row' : /flex|grid/.test(display) ? 'column' : undefined,
  };
}

/**
 * All that isn't named here made the page: boxes of fixed heights, places on the screen, bars that scroll. In a mail it
 * would hide words or tear them apart.
 */
function belongsToText(property: string, value: string, element: string, style: CSSStyleDeclaration): boolean {
  switch (property) {
    case 'color':
    case 'background-color':
    case 'font-style':
    case 'font-weight':
    case 'letter-spacing':
    case 'text-align':
    case 'text-transform':
    case 'direction':
    case 'list-style-type':
    case 'border-collapse':
      return true;
    // where none was chosen, Safari names its own, also for words out of the client
    case 'font-size':
      return value !== 'medium' || style.fontFamily !== '-webkit-standard';
    case 'font-family': // code in a block of code has the font of that
      return !/^(?:inherit|-webkit-standard)$/.test(value);
    case 'background-image': // mails put a picture behind the words of a cell, also by an attribute
    case 'background-size':
    case 'background-repeat':
    case 'background-position-x':
    case 'background-position-y':
      return TABLE_PART.test(element) && !/^(?:none|auto|repeat|0%)$/.test(value);
    case 'line-height':
      return isPositive(value);
    case 'text-indent': // a first line may hang into the margin only
      return isGap(value) || (value.startsWith('-') && isPositive(style.marginLeft));
    case 'margin-left':
    case 'margin-right':
      return value === 'auto' ? PICTURE_OR_TABLE.test(element) : isGap(value, WITH_MARGIN.test(element));
    case 'margin-top':
    case 'margin-bottom':
      return isGap(value, WITH_MARGIN.test(element));
    case 'padding-top':
    case 'padding-right':
    case 'padding-bottom':
    case 'padding-left':
      return isGap(value, WITH_PADDING.test(element)) && (WITH_PADDING.test(element) || hasBox(style));
    case 'width':
      return isPositive(value) && (TABLE_PART.test(element) || (element === 'img' && value.endsWith('px')));
    case 'height':
      return isPositive(value) && /^(?:img|t[rdh])$/.test(element) && !value.endsWith('%');
    case 'float':
      return PICTURE_OR_TABLE.test(element);
    case 'object-fit': // a thumbnail would be squeezed into its size
      return element === 'img';
    default: {
      const [, side] = /^border-(top|right|bottom|left)-(?:width|style|color)$/.exec(property) ?? [];
      if (!side) return /^border-.*-radius$/.test(property) && hasBox(style);
      return hasBorder(style, side) || (WITH_BORDER.test(element) && /^(?:none|0px)$/.test(value));
    }
  }
}

const isPositive = (length: string) => Number.parseFloat(length) > 0;

/** Wider gaps are no indents but the columns of a page. */
function isGap(value: string, mayBeZero = false): boolean {
  const [, length, unit = ''] = LENGTH.exec(value) ?? [];
  if (!length || !(mayBeZero || isPositive(length))) return false;
  return Number(length) <= (/^p[xt]$/.test(unit) ? 200 : 12);
}

function hasBorder(style: CSSStyleDeclaration, side: string): boolean {
  const [width, line] = ['width', 'style'].map((name) => style.getPropertyValue(`border-${side}-${name}`));
  return Number.parseFloat(width) !== 0 && !/^(?:none|hidden|initial)?$/.test(line);
}

/** Whether an element shows as a box. */
function hasBox(style: CSSStyleDeclaration): boolean {
  return !NO_GROUND.test(style.backgroundColor) || SIDES.some((side) => hasBorder(style, side));
}

/**
 * Text for screen readers only, menus that are closed, and logos whose letters stand beside the screen. Where the layout
 * of the page may have given an element more room than its size says, its words count as seen.
 */
function isHidden(element: string, style: CSSStyleDeclaration): boolean {
  const { clip, clipPath, display, height, maxHeight, overflow, position, textIndent, width } = style;
  if (display === 'none' || /^inset\((?:50|100)%/.test(clipPath) || Number.parseFloat(textIndent) < -500) return true;
  const isOutOfFlow = /^(?:absolute|fixed)$/.test(position);
  if (isOutOfFlow && /^rect\((?:[01](?:px)?[, ]*){4}\)$/.test(clip)) return true;
  // words in a line and the parts of tables take the room that they need
  const takesItsRoom =
    TABLE_PART.test(element) || /^(?:inline$|table-)/.test(display || (element === 'span' ? 'inline' : ''));
  if (!/hidden|clip/.test(overflow) || (takesItsRoom && !isOutOfFlow)) return false;
  const sizes = isOutOfFlow ? [width, height, maxHeight] : [height, maxHeight];
  return sizes.some((size) => /^[01](?:px)?$/.test(size)) && !GROWING.some((name) => isPositive(style[name]));
}
