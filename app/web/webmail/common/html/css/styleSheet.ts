import { blockEnd, checkedDeclarations, isMark, type LoadableAddress } from './declarations.ts';
import { type Scope, scopedSelectors } from './selectors.ts';
import { cssTokens } from './tokens.ts';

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
      const selectors = isAtRule ? '' : scopedSelectors(tokens.slice(start, at), scope);
      const { text } = selectors === '' ? { text: '' } : checkedDeclarations(tokens.slice(at + 1, end), loadable);
      if (text !== '') rules.push(`${selectors} {${text}}`);
      at = end;
    }
    at++;
  }
  return rules;
}
