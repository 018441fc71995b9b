import type { CssToken } from './tokens.ts';

/**
 * Properties without which a mail reads the same, and with which a few bytes can keep the window painting for minutes.
 * Some also enlarge, move or hide things in ways that `paintCost.ts` couldn't measure.
 */
const REFUSED = [
  'all animation transition will-change content-visibility',
  'mask backdrop-filter background-blend-mode border-image border-shape corner shape column-rule row-rule rule',
  'scale zoom perspective transform-style backface-visibility offset',
  'font-size-adjust initial-letter text-emphasis hyphenate-character quotes',
].flatMap((names) => names.split(' '));
const REFUSED_FAMILY = new RegExp(`^(?:${REFUSED.join('|')})(?:-|$)`);

/** The longest length in pixels, for what is painted outside its box or its letters. */
const REACH = new Map([
  ['box-shadow', 60],
  ['text-shadow', 12],
  ['outline', 8],
  ['outline-offset', 8],
  ['outline-width', 8],
  ['text-decoration', 8],
  ['text-decoration-thickness', 8],
  ['text-underline-offset', 8],
  ['text-stroke', 2],
  ['text-stroke-width', 2],
]);
/** Four text shadows make an outline around letters. */
const MAX_SHADOWS = 4;
/** Relative units are converted with the usual font size: the sender could choose any size for the real one. */
const PIXELS: Readonly<Partial<Record<string, number>>> = { '': 1, px: 1, pt: 4 / 3, em: 16, rem: 16 };
const COLOR_FUNCTION = /^(?:rgba?|hsla?|hwb|(?:ok)?l(?:ab|ch)|color|color-mix|light-dark)$/;
/** Neither enlarges anything. */
const FLAT_TRANSFORM = /^(?:translate[xy]?|rotate|calc)$/;

/** Finds every style text that `limitPaint` could change. The usual `text-decoration: none` isn't one. */
export const PAINT_WORDS = new RegExp(
  `\\b(?:${REFUSED.join('|')})(?:\\s*[:/]|-)|shadow|stroke|underline-offset|(?:outline|text-decoration)(?!\\s*:\\s*(?:none|underline)\\s*(?:;|$))`,
  'i',
);

/** The value of a declaration within these limits, or nothing when it is to be left out. */
export function limitPaint(property: string, value: readonly CssToken[]): readonly CssToken[] | undefined {
  const name = property.replace(/^-(?:webkit|epub)-/, '');
  if (REFUSED_FAMILY.test(name)) return undefined;
  if (name === 'transform') {
    return value.every((token) => token.kind !== 'function' || FLAT_TRANSFORM.test(token.value)) ? value : undefined;
  }
  const reach = REACH.get(name);
  return reach === undefined ? value : withinReach(value, reach);
}

/** Lengths must be literal: `var()` and `calc()` could result in any size, and in any number of shadows. */
function withinReach(value: readonly CssToken[], reach: number): CssToken[] | undefined {
  const limited: CssToken[] = [];
  let depth = 0;
  let shadows = 1;
  for (const token of value) {
    const mark = token.kind === 'mark' ? token.value : '';
    if (depth === 0 && mark === ',' && ++shadows > MAX_SHADOWS) break;
    if (depth === 0 && token.kind === 'function' && !COLOR_FUNCTION.test(token.value)) return undefined;
    if (token.kind === 'function' || mark === '(') depth++;
    else if (mark === ')') depth--;
    if (depth > 0 || token.kind !== 'number') {
      limited.push(token);
      continue;
    }
    const unit = token.text.slice(token.value.length).toLowerCase();
    const length = Number(token.value) * (PIXELS[unit] ?? Number.NaN);
    if (Number.isNaN(length)) return undefined;
    limited.push(length === 0 ? token : { ...token, text: `${Math.min(Number(length.toFixed(2)), reach)}px` });
  }
  return limited;
}
