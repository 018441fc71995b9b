import { blockEnd, checkedDeclarations, isMark, type LoadableAddress } from './declarations.ts';
import { type Scope, scopedSelectors } from './selectors.ts';
import { type CssToken, cssTokens } from './tokens.ts';

/** A state such as `:hover`, or a part such as `::first-line`: what it would paint can't be measured beforehand. */
const UNMEASURED =
  /:(?!:|(?:before|after|link|any-link|empty|not|is|where|lang|(?:first|last|only|nth|nth-last)-(?:child|of-type))(?![-\w]))/i;
const CHEAP_PROPERTIES =
  /^(?:(?:background-|border-|text-decoration-)?color|text-decoration(?:-line)?|font-weight|cursor)$/;
/** The container takes the colours and variables of the message's root: letters would vanish without them. */
const ROOT = /^ (?:html|:root)$/i;
const ROOT_PROPERTIES = /^(?:--.*|color|background(?:-color)?)$/;

/**
 * The rules of a message's style sheet, each written anew for the inside of its container. At-rules are left out, for
 * they reach the whole page or load something; so are rules within rules, which would escape the container.
 */
export function scopedRules(css: string, scope: Scope, loadable: LoadableAddress): string[] {
  const tokens = cssTokens(css);
  const rules: string[] = [];
  let at = 0;
  while (at < tokens.length) {
    const first = tokens[at];
    if (first?.kind === 'space' || isMark(first, '}')) {
      at++;
      continue;
    }
    const isAtRule = first?.kind === 'at';
    const start = at;
    while (at < tokens.length && !isMark(tokens[at], '{') && !(isAtRule && isMark(tokens[at], ';'))) at++;
    if (isMark(tokens[at], '{')) {
      const end = blockEnd(tokens, at);
      const selectors = isAtRule ? [] : scopedSelectors(tokens.slice(start, at), scope);
      rules.push(...writtenRules(selectors, tokens.slice(at + 1, end), scope, loadable));
      at = end;
    }
    at++;
  }
  return rules;
}

/** One rule, or several where some selectors may set less than the others. */
function writtenRules(
  selectors: readonly string[],
  block: readonly CssToken[],
  { container }: Scope,
  loadable: LoadableAddress,
): string[] {
  const texts = new Map<RegExp | undefined, string>();
  const rules = new Map<string, string[]>();
  for (const selector of selectors) {
    const own = selector.slice(container.length);
    const only = ROOT.test(own) ? ROOT_PROPERTIES : UNMEASURED.test(own) ? CHEAP_PROPERTIES : undefined;
    const text = texts.get(only) ?? checkedDeclarations(block, loadable, only).text;
    texts.set(only, text);
    if (text === '') continue;
    if (!rules.has(text)) rules.set(text, []);
    rules.get(text)?.push(only === ROOT_PROPERTIES ? container : selector);
  }
  return [...rules].map(([text, list]) => `${list.join(', ')} {${text}}`);
}

/** Judges the `media` of a style element: rules for paper or for other screens would otherwise act on this one. */
export function isForScreen(media: string): boolean {
  return /^(?:(?:only )?screen|all)?$/i.test(media.trim());
}
