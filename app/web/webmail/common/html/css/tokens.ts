import { cssString, cssUrl, hexEscape } from '../../../frame/utils/cssText.ts';

/** One piece of CSS text. `text` is how it is written anew, free of escapes and of everything that markup minds. */
export interface CssToken {
  readonly kind: CssKind;
  readonly text: string;
  /** The parsed value: a name in lower case, the content of a string, the address of a `url()`. */
  readonly value: string;
}

export type CssKind =
  | 'space'
  | 'name'
  | 'function'
  | 'string'
  | 'url'
  | 'hash'
  | 'number'
  | 'at'
  /** A single character; `value` is that character. */
  | 'mark'
  /** A string or an address that browsers refuse; it spoils the declaration or selector around it. */
  | 'broken';

const ESCAPE = String.raw`\\(?:[\da-fA-F]{1,6}(?:\r\n|[ \t\n\r\f])?|[^\n\r\f\da-fA-F])`;
const NAME_CHARACTERS = String.raw`[-\w\u0080-\uffff]*`;
const NAME = new RegExp(`${NAME_CHARACTERS}(?:${ESCAPE}${NAME_CHARACTERS})*`, 'y');
const NUMBER = /\d*(?:\.\d+)?(?:[eE][-+]?\d+)?/y;
const SPACE = /[ \t\n\r\f]*/y;
const SINGLE_QUOTED = /[^'\\\n\r\f]*(?:\\(?:\r\n|[\s\S])[^'\\\n\r\f]*)*/y;
const DOUBLE_QUOTED = /[^"\\\n\r\f]*(?:\\(?:\r\n|[\s\S])[^"\\\n\r\f]*)*/y;
const ADDRESS_CHARACTERS = String.raw`[^\\\s"'()\0-\x1f\x7f]*`;
const ADDRESS = new RegExp(`${ADDRESS_CHARACTERS}(?:${ESCAPE}${ADDRESS_CHARACTERS})*`, 'y');
const NAME_START = /[-\\\w\u0080-\uffff]/;
const ESCAPES = new RegExp(`${ESCAPE}|\\\\(?:\\r\\n|[\\n\\r\\f])`, 'g');

const SPACE_TOKEN: CssToken = { kind: 'space', text: ' ', value: ' ' };
/** Keeps its neighbours apart: without it, `posi` and `tion` around a comment would grow together. */
const COMMENT_TOKEN: CssToken = { kind: 'space', text: '/**/', value: '' };
const BROKEN: CssToken = { kind: 'broken', text: '', value: '' };

/**
 * Cuts CSS text by the rules of the browsers' own tokenizers. Joining the tokens' `text` gives CSS that reads the same
 * everywhere: escapes are resolved, quotes closed, and a name can't hide behind another spelling.
 */
export function cssTokens(text: string): CssToken[] {
  const tokens: CssToken[] = [];
  let at = 0;

  const take = (pattern: RegExp): string => {
    pattern.lastIndex = at;
    const found = pattern.exec(text)?.[0] ?? '';
    at += found.length;
    return found;
  };
  const takeString = (quote: string): string | undefined => {
    at++;
    const content = take(quote === '"' ? DOUBLE_QUOTED : SINGLE_QUOTED);
    if (at < text.length && text[at] !== quote) return undefined;
    at++;
    return withoutEscapes(content);
  };
  const takeAddress = (): CssToken => {
    take(SPACE);
    const quote = text[at];
    const address = quote === '"' || quote === "'" ? takeString(quote) : withoutEscapes(take(ADDRESS));
    take(SPACE);
    if (address === undefined || (at < text.length && text[at] !== ')')) {
      const end = text.indexOf(')', at);
      at = end < 0 ? text.length : end + 1;
      return BROKEN;
    }
    at++;
    return { kind: 'url', text: cssUrl(address), value: address };
  };

  while (at < text.length) {
    const character = text[at] ?? '';
    if (isSpace(character)) {
      take(SPACE);
      tokens.push(SPACE_TOKEN);
    } else if (character === '/' && text[at + 1] === '*') {
      const end = text.indexOf('*/', at + 2);
      at = end < 0 ? text.length : end + 2;
      tokens.push(COMMENT_TOKEN);
    } else if (text.startsWith('<!--', at) || text.startsWith('-->', at)) {
      // old mails hide their style sheets from older browsers this way
      at += character === '<' ? 4 : 3;
      tokens.push(SPACE_TOKEN);
    } else if (character === '"' || character === "'") {
      const content = takeString(character);
      tokens.push(content === undefined ? BROKEN : { kind: 'string', text: cssString(content), value: content });
    } else if (isDigit(character) || (character === '.' && isDigit(text[at + 1]))) {
      const digits = take(NUMBER);
      const unit = text[at] === '%' ? text[at++] : startsName(text, at) ? cssName(withoutEscapes(take(NAME))) : '';
      tokens.push({ kind: 'number', text: digits + unit, value: digits });
    } else if (character === '#' || character === '@') {
      at++;
      const name = withoutEscapes(take(NAME));
      if (name)
        tokens.push({ kind: character === '#' ? 'hash' : 'at', text: character + escapeName(name), value: name });
      else tokens.push({ kind: 'mark', text: character, value: character });
    } else if (startsName(text, at)) {
      const name = withoutEscapes(take(NAME));
      if (text[at] !== '(') {
        tokens.push({ kind: 'name', text: cssName(name), value: name });
        continue;
      }
      at++;
      const called = name.toLowerCase();
      tokens.push(called === 'url' ? takeAddress() : { kind: 'function', text: `${cssName(called)}(`, value: called });
    } else {
      at++;
      tokens.push({ kind: 'mark', text: character, value: character });
    }
  }
  return tokens;
}

export function cssName(name: string): string {
  return /^-?[a-z_\u0080-\uffff][-\w\u0080-\uffff]*$/i.test(name)
    ? name
    : escapeName(name).replace(/^-?\d|^-$/, hexEscape);
}

function escapeName(name: string): string {
  return name.replace(/[^-\w\u0080-\uffff]/g, hexEscape);
}

function withoutEscapes(text: string): string {
  if (!text.includes('\\')) return text;
  return text.replace(ESCAPES, (written) => {
    if (!/^\\[\da-f]/i.test(written)) return /^\\[\n\r\f]/.test(written) ? '' : written.slice(1);
    const code = Number.parseInt(written.slice(1), 16);
    const isCharacter = code > 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
    return isCharacter ? String.fromCodePoint(code) : '\uFFFD';
  });
}

function startsName(text: string, at: number): boolean {
  const character = text[at];
  if (character === undefined || isDigit(character) || !NAME_START.test(character)) return false;
  if (character === '\\') return !/^[\n\r\f]?$/.test(text[at + 1] ?? '');
  if (character !== '-') return true;
  const next = text[at + 1] ?? '';
  return (
    next === '-' ||
    (next !== '' && !isDigit(next) && next !== '\\' && NAME_START.test(next)) ||
    (next === '\\' && startsName(text, at + 1))
  );
}

function isDigit(character: string | undefined): boolean {
  return character !== undefined && character >= '0' && character <= '9';
}

function isSpace(character: string): boolean {
  return character === ' ' || character === '\n' || character === '\t' || character === '\r' || character === '\f';
}
