import { isText } from '../../../ui/fields/richText/nodes.ts';

/**
 * Estimates how long the browser will take to paint a mail that is laid out, before it begins. The sanitizer limits each
 * effect; how often it is used, and how many boxes and letters lie on top of each other, shows only in the layout.
 *
 * The unit is one pixel filled with a plain colour. `npm run bench -- hostileMails` shows what gets through.
 */

/** Some tenths of a second without a graphics card. Newsletters need less than a tenth of it. */
const BUDGET = 500_000_000;
/** Browsers paint only what is in or near the view, so large boxes are counted in stripes of this height. */
const SCREEN = 1000;
/** What a box takes beside its pixels, as if it were this much wider and higher. */
const OVERHEAD = 16;
/** Of a letter as large as a pixel. */
const LETTER = 2;
/** Of each pixel of a picture, each pixel of a dashed edge, a layer, and a letter under each line after the first. */
const PICTURE = 6;
const DASH = 1000;
const LAYER = 100_000;
const TEXT_LINE = 1000;
/** The number of plain lines that cost as much as one of these. */
const LINE_STYLES: Readonly<Partial<Record<string, number>>> = { double: 2, dashed: 20, dotted: 20, wavy: 100 };

interface Effect {
  /** Reading styles takes time too: only those are read that the mail's text mentions. */
  word: RegExp;
  properties: readonly string[];
  /** For each function in the computed value, so for each layer, colour stop, shadow or filter; at least once. */
  weight: number;
  /** How far it is painted outside the box or the letter. */
  reach?: number;
  isOfText?: boolean;
  /** The box becomes a layer of its own. */
  isLayer?: boolean;
  /** Dots and dashes are worked out along the whole edge, also out of sight. */
  isDashed?: boolean;
}

const SIDES = ['top', 'right', 'bottom', 'left'];
const EFFECTS: readonly Effect[] = [
  { word: /box-shadow/i, properties: ['box-shadow'], weight: 20, reach: 60 },
  { word: /text-shadow/i, properties: ['text-shadow'], weight: 20, reach: 12, isOfText: true },
  { word: /text-stroke/i, properties: ['-webkit-text-stroke-width'], weight: 20, isOfText: true },
  { word: /gradient|url\(|background=/i, properties: ['background-image', 'content'], weight: 6 },
  {
    word: /dotted|dashed/i,
    properties: [...SIDES.map((side) => `border-${side}-style`), 'outline-style'],
    weight: 3,
    isDashed: true,
  },
  { word: /radius/i, properties: ['border-radius'], weight: 3 },
  { word: /opacity/i, properties: ['opacity'], weight: 8, isLayer: true },
  { word: /filter|blend/i, properties: ['filter', 'mix-blend-mode'], weight: 20, isLayer: true },
  { word: /clip|\btext\s*[;,!"}]/i, properties: ['clip-path', 'background-clip'], weight: 20, isLayer: true },
  { word: /transform|rotate|translate/i, properties: ['transform', 'rotate', 'translate'], weight: 6, isLayer: true },
  { word: /overflow/i, properties: ['overflow'], weight: 1, isLayer: true },
];
const NO_EFFECT = /^(?:none|normal|solid|border-box|visible|hidden|0px|1|)$/;

/** `source`: the markup and the style rules from which the content of `root` was made. */
export function isSlowToPaint(root: Element, source: string): boolean {
  const estimate = new Estimate(EFFECTS.filter(({ word }) => word.test(source)));
  const generated = /:(?:before|after)/i.test(source) ? ['::before', '::after'] : [];
  for (const element of root.querySelectorAll('*')) {
    estimate.add(element, generated);
    if (estimate.everywhere > BUDGET) return true;
  }
  return estimate.everywhere + estimate.worstStripe() > BUDGET;
}

/** Leaves the words, links and pictures. Colours go with their grounds, or white letters would vanish. */
export function removeStyles(root: Element): void {
  for (const element of root.querySelectorAll('[style], [color], [background]')) {
    for (const name of ['style', 'color', 'background']) element.removeAttribute(name);
  }
}

class Estimate {
  /** The cost of letters and generated boxes, whose places aren't asked for. */
  everywhere = 0;

  /** By the number of a stripe: how much more it costs than the one above. */
  readonly #steps = new Map<number, number>();
  /** How many lines are drawn under or through the text in an element: those of all elements around it add up. */
  readonly #textLines = new Map<Element | null, number>();
  readonly #effects: readonly Effect[];

  constructor(effects: readonly Effect[]) {
    this.#effects = effects;
  }

  add(element: Element, generated: readonly string[]): void {
    const style = getComputedStyle(element);
    const { display } = style;
    if (display === 'none') return;
    const rects = element.getClientRects();
    if (rects.length === 0 && display !== 'contents') return;

    let letters = display.includes('list-item') ? style.listStyleType.length + style.listStyleImage.length : 0;
    for (let node = element.firstChild; node; node = node.nextSibling) if (isText(node)) letters += node.length;
    this.#addTextLines(element, style, letters);
    const { dash, reach, weight } = this.#weigh(style, letters);
    const total = weight + (element.localName === 'img' ? PICTURE : 0);
    for (const { bottom, height, top, width } of rects) {
      const cost = areaOf(width + reach, height + reach) * total + (width + height) * dash;
      this.#step(Math.floor(top / SCREEN), cost);
      this.#step(Math.floor(bottom / SCREEN) + 1, -cost);
    }
    for (const name of generated) this.#addGenerated(element, getComputedStyle(element, name));
  }

  worstStripe(): number {
    let [cost, worst] = [0, 0];
    for (const [, step] of [...this.#steps].sort(([first], [second]) => first - second)) {
      cost += step;
      worst = Math.max(worst, cost);
    }
    return worst;
  }

  #addTextLines(element: Element, style: CSSStyleDeclaration, letters: number): void {
    let lines = this.#textLines.get(element.parentElement) ?? 0;
    if (style.textDecorationLine !== 'none') lines += LINE_STYLES[style.textDecorationStyle] ?? 1;
    if (lines === 0) return;
    this.#textLines.set(element, lines);
    this.everywhere += letters * (lines - 1) * TEXT_LINE;
  }

  /** Browsers report neither its place nor its lines, so each letter is counted as if it had a line of its own. */
  #addGenerated(element: Element, style: CSSStyleDeclaration): void {
    const { content } = style;
    if (content === 'none' || content === 'normal') return;
    this.everywhere += content.length * (this.#textLines.get(element) ?? 0) * TEXT_LINE;
    const { dash, reach, weight } = this.#weigh(style, content.length);
    const length = (name: string) => {
      const value = style.getPropertyValue(name);
      return value.includes('%') ? SCREEN : Number.parseFloat(value) || 0;
    };
    const [top, right, bottom, left] = SIDES.map((side) => length(`padding-${side}`) + length(`border-${side}-width`));
    const isInline = style.width === 'auto';
    const width = (isInline ? SCREEN : length('width')) + left + right;
    const height = length(isInline ? 'font-size' : 'height') + top + bottom;
    const cost = areaOf(width + reach, height + reach) * weight + (width + height) * dash;
    this.everywhere += cost * (isInline ? content.length : 1);
  }

  /** Counts the letters, and returns the cost of each pixel of the box. */
  #weigh(style: CSSStyleDeclaration, letters: number): { weight: number; reach: number; dash: number } {
    const box = { weight: 1, reach: OVERHEAD, dash: 0 };
    const text = { weight: LETTER, reach: 0 };
    for (const { isDashed, isLayer, isOfText, properties, reach = 0, weight } of this.#effects) {
      if (isOfText && letters === 0) continue;
      for (const property of properties) {
        const value = style.getPropertyValue(property);
        if (NO_EFFECT.test(value)) continue;
        const sum = isOfText ? text : box;
        sum.weight += weight * Math.max(value.split('(').length - 1, 1);
        sum.reach += 2 * reach;
        if (isDashed) box.dash = DASH;
        if (isLayer) this.everywhere += LAYER;
        this.everywhere += 50 * value.length; // also ends the reading of one long value at thousands of elements
      }
    }
    if (letters > 0) {
      const size = Number.parseFloat(style.fontSize) + text.reach;
      this.everywhere += letters * areaOf(size, size) * text.weight;
    }
    return box;
  }

  #step(stripe: number, cost: number): void {
    this.#steps.set(stripe, (this.#steps.get(stripe) ?? 0) + cost);
  }
}

function areaOf(width: number, height: number): number {
  return Math.min(width, SCREEN) * Math.min(height, SCREEN);
}
