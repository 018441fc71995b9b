import { cssUrl } from '../../../frame/utils/cssText.ts';
import { limitPaint, PAINT_WORDS } from './paintLimits.ts';
import { type CssToken, cssName, cssTokens } from './tokens.ts';

/**
 * Decides about an address in a style: returns the address to write in its place, or undefined when it mustn't load.
 */
export type LoadableAddress = (address: string, isBackground: boolean) => string | undefined;

export interface Declarations {
  text: string;
  /** The address that was removed from the background and replaced by `none`. */
  refusedBackground?: string;
}

const SAFE_POSITIONS = /^(?:unset|inherit|initial|static|relative)$/i;

/**
 * The functions that a value may call. Of those that load something, only the picture functions are allowed, whose
 * addresses are checked. New functions of the browsers are refused until they are added here.
 */
const FUNCTIONS = new Set(
  [
    'rgb rgba hsl hsla hwb lab lch oklab oklch color color-mix light-dark',
    'calc min max clamp round mod rem abs sign sin cos tan asin acos atan atan2 pow sqrt hypot log exp',
    'var env attr counter repeat minmax fit-content',
    'linear-gradient radial-gradient conic-gradient from to color-stop',
    'repeating-linear-gradient repeating-radial-gradient repeating-conic-gradient',
    '-webkit-linear-gradient -webkit-radial-gradient -webkit-gradient -moz-linear-gradient -o-linear-gradient',
    'translate translatex translatey rotate',
    // no "blur" and "drop-shadow": a dozen big ones block the window for minutes
    'brightness contrast grayscale hue-rotate invert opacity saturate sepia',
    'circle ellipse inset polygon rect xywh path cubic-bezier steps linear',
  ].flatMap((names) => names.split(' ')),
);
/** Here a bare string is an address, too. */
const PICTURE_FUNCTIONS = new Set(['image-set', '-webkit-image-set', 'cross-fade', '-webkit-cross-fade']);
/** Filled in later by the browser, perhaps with an address that was declared elsewhere. */
const SUBSTITUTIONS = new Set(['var', 'env', 'attr']);

/** Browsers compute nested colours and columns in a time that doubles with each level. */
const MAX_DEPTH = 8;
/** For generated texts: thousands of elements may repeat them. */
const LONGEST_STRING = 200;
/**
 * Browsers need minutes for columns in columns, mirrors in mirrors and a thousand anchors, at which menus of the client
 * could hang as well. Text that can be typed into looks like a form of the client.
 */
const REFUSED =
  /^(?:-webkit-)?(?:columns|column-(?:count|width)|user-modify|box-reflect)$|^(?:anchor|view-transition)-/;
/** For each of them the browser counts all the quotes before it, which is slow in a mail full of them. */
const QUOTES = /^(?:no-)?(?:open|close)-quote$/i;

const MARKS = new Set([',', '/', '*', '+', '-', '!']);

/** A plain text without functions, escapes, blocks and these properties can do no harm and stays as it was written. */
const NEEDS_CHECK = /[({\\]|position|column|user-modify|reflect|anchor|view-/i;

/** The declarations of a `style` attribute. */
export function inlineDeclarations(style: string, loadable: LoadableAddress): Declarations {
  const needsCheck = NEEDS_CHECK.test(style) || PAINT_WORDS.test(style);
  return needsCheck ? checkedDeclarations(cssTokens(style), loadable) : { text: style };
}

/**
 * Writes declarations anew, without those that load what they mustn't, cover the client or hold rules of their own.
 * `only` fits the properties that may stay.
 */
export function checkedDeclarations(
  tokens: readonly CssToken[],
  loadable: LoadableAddress,
  only?: RegExp,
): Declarations {
  const result: Declarations = { text: '' };
  let start = 0;
  while (start < tokens.length) {
    let end = start;
    while (end < tokens.length && !isMark(tokens[end], ';') && !isMark(tokens[end], '{')) end++;
    if (isMark(tokens[end], '{')) {
      end = blockEnd(tokens, end);
    } else {
      const declaration = readDeclaration(tokens.slice(start, end), loadable, only);
      if (declaration) {
        result.text += declaration.text;
        // the last background overrides the others, even without a picture
        if (declaration.isBackground) result.refusedBackground = declaration.refused;
      }
    }
    start = end + 1;
  }
  return result;
}

/** The place of the brace that closes the one at `open`, or the end. */
export function blockEnd(tokens: readonly CssToken[], open: number): number {
  let depth = 0;
  for (let at = open; at < tokens.length; at++) {
    if (isMark(tokens[at], '{')) depth++;
    else if (isMark(tokens[at], '}') && --depth === 0) return at;
  }
  return tokens.length;
}

export function isMark(token: CssToken | undefined, mark: string): boolean {
  return token?.kind === 'mark' && token.value === mark;
}

interface Declaration {
  text: string;
  isBackground: boolean;
  refused?: string;
}

function readDeclaration(
  tokens: readonly CssToken[],
  loadable: LoadableAddress,
  only?: RegExp,
): Declaration | undefined {
  let at = 0;
  while (tokens[at]?.kind === 'space') at++;
  const name = tokens[at++];
  while (tokens[at]?.kind === 'space') at++;
  if (name?.kind !== 'name' || !isMark(tokens[at], ':')) return undefined;

  const property = name.value.startsWith('--') ? name.value : name.value.toLowerCase();
  if (REFUSED.test(property) || only?.test(property) === false) return undefined;
  const isBackground = property === 'background' || property === 'background-image';
  const limited = limitPaint(property, tokens.slice(at + 1));
  const value = limited && readValue(limited, isBackground, loadable);
  // a big picture beside the pointer would lie over the client
  if (!value || (property === 'cursor' && value.hasPicture)) return undefined;
  if (property === 'position') value.text = safePosition(value.text);
  return { text: `${cssName(property)}:${value.text};`, isBackground, refused: value.refused };
}

function readValue(
  tokens: readonly CssToken[],
  isBackground: boolean,
  loadable: LoadableAddress,
): { text: string; hasPicture: boolean; refused?: string } | undefined {
  let text = '';
  let hasPicture = false;
  let refused: string | undefined;
  const open: string[] = [];
  let pictureDepth = 0;
  for (const token of tokens) {
    if (open.length > MAX_DEPTH) return undefined;
    const inPicture = pictureDepth > 0;
    switch (token.kind) {
      case 'function': {
        const isKnown = FUNCTIONS.has(token.value) || PICTURE_FUNCTIONS.has(token.value);
        if (!(isKnown || (inPicture && token.value === 'type')) || (inPicture && SUBSTITUTIONS.has(token.value))) {
          return undefined;
        }
        open.push(token.value);
        if (inPicture || PICTURE_FUNCTIONS.has(token.value)) pictureDepth++;
        text += token.text;
        break;
      }
      case 'url':
      case 'string': {
        if (token.kind === 'string' && (!inPicture || open.at(-1) === 'type')) {
          if (token.value.length > LONGEST_STRING) return undefined;
          text += token.text;
          break;
        }
        hasPicture = true;
        const address = loadable(token.value, isBackground);
        if (address !== undefined) text += cssUrl(address);
        else if (isBackground && open.length === 0) {
          refused ??= token.value;
          text += 'none';
        } else return undefined;
        break;
      }
      case 'mark':
        // an open bracket would swallow what follows, other rules included
        if (token.value === '(' || token.value === '[') {
          open.push(token.value);
          if (inPicture) pictureDepth++;
        } else if (token.value === ')' || token.value === ']') {
          const opened = open.pop();
          if (opened === undefined || (opened === '[') !== (token.value === ']')) return undefined;
          if (inPicture) pictureDepth--;
        } else if (!MARKS.has(token.value)) return undefined;
        text += token.text;
        break;
      case 'at':
      case 'broken':
        return undefined;
      case 'name':
        if (QUOTES.test(token.value)) return undefined;
        text += token.text;
        break;
      default:
        text += token.text;
    }
  }
  text = text.trim();
  return open.length === 0 && text !== '' ? { text, hasPicture, refused } : undefined;
}

function safePosition(value: string): string {
  const [position = '', priority] = value.split('!');
  if (SAFE_POSITIONS.test(position.trim())) return value;
  return priority === undefined ? 'static' : 'static !important';
}
