import { blend, isSameColor, luminance, parseColor, type Rgb, toCss } from '../../../../ui/colors.ts';
import { parseInert } from '../../../../ui/fields/richText/passiveMarkup.ts';
import {
  adjustText,
  BORDER_LUMINANCE,
  LIGHT_BACKGROUND,
  mapBackground,
  PAGE_BACKGROUND,
  PAGE_TEXT,
  toLuminance,
} from './darkColors.ts';
import {
  type AppliedCache,
  applyColors,
  RECORDED,
  type Recoloring,
  restoreBelow,
  restoreElement,
} from './undoRecords.ts';

export interface Adaptation {
  /** The element whose content is recoloured; it is never changed itself. */
  root: HTMLElement;
  /** The elements that were changed. */
  records: HTMLElement[];
}

export interface AdaptOptions {
  /** Only these children of the root, with all that is in them. */
  blocks?: readonly Element[];
}

/** An element's colours, and what its children start from. */
interface Colors {
  /** The computed text colour before any change. */
  own: Rgb | undefined;
  /** Text and background as they are shown in the dark. */
  text: Rgb;
  background: Rgb;
  /** The same on white paper. */
  paperText: Rgb;
  paperBackground: Rgb;
  opacity: number;
  /** On a picture, whose colours are unknown. */
  isExempt: boolean;
  changes?: Recoloring;
}

export const MAX_ELEMENTS = 20_000;
const BORDER_SIDES = ['top', 'right', 'bottom', 'left'];
const PAPER: Rgb = { r: 255, g: 255, b: 255 };
const PAPER_TEXT: Rgb = { r: 0, g: 0, b: 0 };

const paperTexts = new WeakMap<Element, Rgb>();

/**
 * Recolours HTML that was written for white paper so that it can be read on a dark page. It is an overlay: every change
 * is recorded on its element and can be taken back exactly. `DarkView` keeps it up for something on screen.
 */
export const DarkContent = {
  isDarkTheme(): boolean {
    return getComputedStyle(document.documentElement).getPropertyValue('--current-theme').trim() === 'dark';
  },

  isTooLarge(root: Element): boolean {
    return root.getElementsByTagName('*').length > MAX_ELEMENTS;
  },

  /** The root must have the dark page's text colour already. Adapting twice gives the same as adapting once. */
  adapt(root: HTMLElement, { blocks = [...root.children] }: AdaptOptions = {}): Adaptation {
    // whatever has no style of its own in HTML has one in SVG and MathML
    const tops = blocks as readonly HTMLElement[];
    for (const block of tops) DarkContent.restoreBlock(block);
    if (DarkContent.isTooLarge(root)) return { root, records: [] };

    // all styles are read before the first change: each change would make the browser compute them anew
    const palette = new Palette();
    const decided = new Map<HTMLElement, Colors>();
    const own = palette.parse(getComputedStyle(root).color);
    const page: Colors = {
      own,
      text: own ?? PAGE_TEXT,
      background: PAGE_BACKGROUND,
      paperText: PAPER_TEXT,
      paperBackground: PAPER,
      opacity: 1,
      isExempt: false,
    };
    for (const block of tops) {
      for (const element of [block, ...block.querySelectorAll<HTMLElement>('*')]) {
        const colors = decide(getComputedStyle(element), decided.get(element.parentElement ?? root) ?? page, palette);
        decided.set(element, colors);
        paperTexts.set(element, colors.paperText);
      }
    }
    const applied: AppliedCache = new Map();
    for (const [element, { changes }] of decided) if (changes) applyColors(element, changes, applied);

    // a colour of its own that equals the parent's looked inherited, but hasn't followed the parent
    const stubborn = [...decided].filter(([element, { changes, isExempt, own, text, background }]) => {
      if (isExempt || changes?.color || isSameColor(own, text)) return false;
      const shown = palette.parse(getComputedStyle(element).color);
      return shown !== undefined && !isSameColor(palette.blend(shown, background), text);
    });
    for (const [element, colors] of stubborn) {
      restoreElement(element);
      colors.changes = { ...colors.changes, color: toCss(colors.text) };
      applyColors(element, colors.changes, applied);
    }
    return { root, records: [...decided.keys()].filter((element) => decided.get(element)?.changes) };
  },

  restore(state: Adaptation | undefined): void {
    if (!state) return;
    restoreBelow(state.root);
    state.records = [];
  },

  /** Restores an element and all that is in it. */
  restoreBlock(block: HTMLElement): void {
    restoreElement(block);
    restoreBelow(block);
  },

  /** The root's markup without the recolouring; what is shown stays as it is. */
  getOriginalHtml({ root }: Pick<Adaptation, 'root'>): string {
    if (!root.querySelector(RECORDED)) return root.innerHTML;
    const copy = parseInert().ownerDocument.importNode(root, true);
    restoreBelow(copy);
    return copy.innerHTML;
  },

  /** The text colour that an adapted element has on white paper. */
  getOriginalColor(element: Element): string {
    return toCss(paperTexts.get(element) ?? PAPER_TEXT);
  },
};

function decide(style: CSSStyleDeclaration, parent: Colors, palette: Palette): Colors {
  const own = palette.parse(style.color);
  const hasOwnText = own !== undefined && !isSameColor(own, parent.own);
  if (parent.isExempt) {
    const paperText = hasOwnText ? palette.blend(own, parent.paperBackground) : parent.paperText;
    return { ...parent, own, paperText, changes: undefined };
  }

  const ownBackground = palette.parse(style.backgroundColor);
  const paperBackground = ownBackground ? palette.blend(ownBackground, parent.paperBackground) : parent.paperBackground;
  const paperText = hasOwnText ? palette.blend(own, paperBackground) : parent.paperText;
  const base = hasOwnText ? paperText : parent.text;
  const opacity = parent.opacity * Number(style.opacity || 1);
  const changes: Recoloring = {};
  const colors: Colors = {
    own,
    text: base,
    background: parent.background,
    paperText,
    paperBackground,
    opacity,
    isExempt: false,
  };

  const { backgroundImage } = style;
  const shownBackground = ownBackground ? palette.blend(ownBackground, parent.background) : parent.background;
  if (backgroundImage !== 'none' && backgroundImage !== '') {
    // it looks as on white paper; the ground too, since the picture may be small, transparent or missing
    colors.isExempt = true;
    if (!isSameColor(base, paperText)) changes.color = toCss(paperText);
    if (!isSameColor(shownBackground, paperBackground)) changes['background-color'] = toCss(paperBackground);
  } else {
    if (ownBackground) {
      const dark = palette.background(paperBackground);
      // a dark one stays, and may let the page through
      colors.background = dark === paperBackground ? shownBackground : dark;
      if (!isSameColor(colors.background, shownBackground)) changes['background-color'] = toCss(colors.background);
    }
    if (hasOwnText || ownBackground || opacity < 1) colors.text = palette.text(base, colors.background, opacity);
    const shownText = hasOwnText ? palette.blend(own, colors.background) : base;
    if (!isSameColor(colors.text, shownText)) changes.color = toCss(colors.text);
    if (style.borderStyle !== 'none') darkenBorders(style, changes, [colors, parent], palette);
  }
  if (!own) delete changes.color; // transparent letters show a picture, or nothing
  if (Object.keys(changes).length > 0) colors.changes = changes;
  return colors;
}

function darkenBorders(
  style: CSSStyleDeclaration,
  changes: Recoloring,
  grounds: readonly [inside: Colors, outside: Colors],
  palette: Palette,
): void {
  // where nothing gets darker, a white outline has to stay white
  if (grounds.every(({ paperBackground }) => palette.background(paperBackground) === paperBackground)) return;
  for (const side of BORDER_SIDES) {
    if (!Number.parseFloat(style.getPropertyValue(`border-${side}-width`))) continue;
    if (style.getPropertyValue(`border-${side}-style`) === 'none') continue;
    const own = palette.parse(style.getPropertyValue(`border-${side}-color`));
    if (!own) continue;
    const color = palette.blend(own, grounds[0].paperBackground);
    // in the colour of a ground beside it, it is room and no line
    const ground = grounds.find(({ paperBackground }) => isSameColor(color, paperBackground));
    const darker = ground ? ground.background : palette.border(color);
    if (isSameColor(darker, color)) continue;
    // a plain letter lies on the pane, whose colour isn't that of a dark page
    changes[`border-${side}-color`] = ground === grounds[0] ? 'transparent' : toCss(darker);
  }
}

/** Remembers results for one adaptation: a mail has thousands of elements and a handful of colours. */
class Palette {
  readonly parse = cached(parseColor);
  readonly background = cached(mapBackground);
  readonly border = cached((color: Rgb) =>
    luminance(color) > LIGHT_BACKGROUND ? toLuminance(color, BORDER_LUMINANCE) : color,
  );
  readonly #over = cached((ground: Rgb) => cached((color: Rgb) => blend(color, ground)));
  readonly #textOn = cached((opacity: number) =>
    cached((background: Rgb) => cached((color: Rgb) => adjustText(color, background, opacity))),
  );

  blend(color: Rgb, ground: Rgb): Rgb {
    return color.a === 1 ? color : this.#over(ground)(color);
  }

  text(color: Rgb, background: Rgb, opacity: number): Rgb {
    return this.#textOn(opacity)(background)(color);
  }
}

function cached<K, V>(compute: (key: K) => V): (key: K) => V {
  const known = new Map<K, V>();
  return (key) => {
    if (!known.has(key)) known.set(key, compute(key));
    return known.get(key) as V; // has just been set
  };
}
