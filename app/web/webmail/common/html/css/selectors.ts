import { outsideName } from '../../../../ui/fields/richText/passiveMarkup.ts';
import { cssString } from '../../../frame/utils/cssText.ts';
import { RENAMED_ELEMENTS, renamedClass } from '../renamedElements.ts';
import { isMark } from './declarations.ts';
import type { CssToken } from './tokens.ts';

export interface Scope {
  /** The selector of the element that holds the message. */
  container: string;
  /** The prefix for each class of the message. */
  prefix: string;
  /** The container replaces the message's body: "body" and "*" alone select the container itself. */
  isBody?: boolean;
  /** The message has been through here before: its selectors are bound already, and any that isn't is left out. */
  isBound?: boolean;
}

const FUNCTIONS = new Set([
  'not',
  'is',
  'where',
  'lang',
  'nth-child',
  'nth-last-child',
  'nth-of-type',
  'nth-last-of-type',
]);
/** Far beyond any sensible selector; browsers crash on some thousand steps. */
const MAX_TOKENS = 300;
const COMBINATORS = new Set(['>', '+', '~']);
const PREFIXED_ATTRIBUTES = new Map([
  ['class', prefixedNames],
  ['id', (name: string) => name && outsideName(name)],
  ['name', (name: string) => name && outsideName(name)],
]);

/**
 * The selectors of a message's rule, each bound to the inside of its container; the message's body is the class `body`
 * there. Selectors that can't be bound are left out.
 */
export function scopedSelectors(tokens: readonly CssToken[], scope: Scope): string[] {
  const selectors = topLevelParts(tokens)
    .map((part) => scopedSelector(part, scope.prefix))
    .filter((selector) => selector !== undefined);
  if (scope.isBound) return selectors.filter((selector) => isInside(selector, scope.container));
  return selectors
    .map((selector) => (scope.isBody && /^(?:\.body|\*)$/.test(selector) ? '' : ` ${selector}`))
    .map((inside) => scope.container + inside);
}

/** `.container + p` would reach the neighbours of the container. */
function isInside(selector: string, container: string): boolean {
  return (
    selector === container ||
    (selector.startsWith(`${container} `) && !/^\s*[>+~]/.test(selector.slice(container.length)))
  );
}

function topLevelParts(tokens: readonly CssToken[]): CssToken[][] {
  const parts: CssToken[][] = [[]];
  let depth = 0;
  for (const token of tokens) {
    if (token.kind === 'function' || isMark(token, '(') || isMark(token, '[')) depth++;
    else if (isMark(token, ')') || isMark(token, ']')) depth--;
    if (depth === 0 && isMark(token, ',')) parts.push([]);
    else parts.at(-1)?.push(token);
  }
  return parts;
}

function scopedSelector(tokens: readonly CssToken[], prefix: string): string | undefined {
  if (tokens.length > MAX_TOKENS) return undefined;
  let selector = '';
  const open: string[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at];
    if (!token) break;
    const next = tokens[at + 1];
    // ":is(.client *)" would test the elements around the message, and could report the result to the sender by loading
    // a picture
    const isOneStep = open.length > 0 && !open.at(-1)?.startsWith('nth-');
    switch (token.kind) {
      case 'space':
        if (isOneStep && !isEdge(tokens[at - 1]) && !isEdge(next)) return undefined;
        if (selector !== '') selector += token.text;
        break;
      case 'name':
        selector += typeSelector(token, prefix);
        break;
      case 'hash':
        selector += `#${outsideName(token.text.slice(1))}`;
        break;
      case 'number':
        if (open.length === 0) return undefined;
        selector += token.text;
        break;
      case 'mark':
        if (token.value === '.' && next?.kind === 'name') {
          selector += `.${prefix}${next.text}`;
          at++;
        } else if (token.value === ':' && (next?.kind === 'name' || next?.kind === 'function')) {
          if (next.kind === 'function') {
            if (!FUNCTIONS.has(next.value)) return undefined;
            open.push(next.value);
          }
          selector += `:${next.text}`;
          at++;
        } else if (token.value === ':' && isMark(next, ':')) {
          selector += ':';
        } else if (token.value === '[') {
          let close = at + 1;
          while (close < tokens.length && !isMark(tokens[close], ']')) close++;
          const condition = attributeCondition(tokens.slice(at + 1, close), prefix);
          if (condition === undefined) return undefined;
          selector += condition;
          at = close;
        } else if (token.value === ')') {
          if (open.pop() === undefined) return undefined;
          selector += ')';
        } else if (COMBINATORS.has(token.value)) {
          // at the beginning it would reach the neighbours of the container
          if (selector === '' || isOneStep) return undefined;
          selector += token.value;
        } else if (token.value === '*' || (open.length > 0 && (token.value === ',' || token.value === '-'))) {
          selector += token.value;
        } else return undefined;
        break;
      default:
        return undefined;
    }
  }
  selector = selector.trim();
  return open.length === 0 && selector !== '' ? selector : undefined;
}

function typeSelector({ text, value }: CssToken, prefix: string): string {
  const name = value.toLowerCase();
  if (name === 'body') return '.body';
  return RENAMED_ELEMENTS.has(name) ? `.${renamedClass(name, prefix)}` : text;
}

function isEdge(token: CssToken | undefined): boolean {
  return token?.kind === 'function' || isMark(token, ',') || isMark(token, ')');
}

/** `[class="note"]` has to match the class with its prefix. */
function attributeCondition(tokens: readonly CssToken[], prefix: string): string | undefined {
  const [name, ...rest] = tokens.filter((token) => token.kind !== 'space');
  if (name?.kind !== 'name') return undefined;
  if (rest.length === 0) return `[${name.text}]`;

  const marks = rest.findIndex((token) => token.kind !== 'mark');
  const comparison = rest
    .slice(0, marks)
    .map((token) => token.value)
    .join('');
  const [value, flag] = rest.slice(marks);
  if (marks < 1 || !/^[~|^$*]?=$/.test(comparison) || !value || !/^(?:name|string)$/.test(value.kind)) return undefined;
  if (flag && !/^[is]$/i.test(flag.value)) return undefined;

  const prefixed = /^[$*]/.test(comparison) ? undefined : PREFIXED_ATTRIBUTES.get(name.value.toLowerCase());
  const compared = prefixed?.(value.value, prefix) ?? value.value;
  return `[${name.text}${comparison}${cssString(compared)}${flag ? ` ${flag.value}` : ''}]`;
}

/** Puts the prefix before each name of a class list. */
export function prefixedNames(names: string, prefix: string): string {
  return names
    .split(/[ \t\n\r\f]+/)
    .filter((name) => name !== '')
    .map((name) => prefix + name)
    .join(' ');
}
