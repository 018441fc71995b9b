import { MAIL_CLS } from './addresses.ts';

/** Gives the text between links its turn. */
type Rest = (text: string) => string;

const SCHEME = /(?:https?|ftp|m-files):\/\//gi;
const HOST = /[a-z\d][-a-z\d:@]*(?:\.[a-z\d][-a-z\d]*)*(?::\d+)?/iy;
const SIGNS = "-._~:@!$&'*+,;=";
/** In encoded text these are the characters that no address goes beyond. */
const BOUNDARY = /&(?:lt|gt|quot|nbsp);/y;
const SHORT = /\bwww\./gi;
const LOCAL_PART = /[-\w.+=]/;
const DOMAIN = /[-a-z\d.]*/iy;

/** Full web addresses in HTML-encoded text, as links that open a new window. */
export function linkAddresses(encoded: string, rest: Rest): string {
  // an address may hold an apostrophe, but would end at the "#" of its entity
  const text = encoded.replaceAll('&#39;', "'");
  let result = '';
  let done = 0;
  SCHEME.lastIndex = 0;
  for (let found = SCHEME.exec(text); found; found = SCHEME.exec(text)) {
    const end = addressEnd(text, SCHEME.lastIndex);
    if (end === undefined) continue;
    const address = text.slice(found.index, end);
    result += rest(text.slice(done, found.index)) + webLink(address, address);
    SCHEME.lastIndex = done = end;
  }
  return result + rest(text.slice(done));
}

/** Names that begin with "www." in HTML-encoded text. */
export function linkShortNames(text: string, rest: Rest): string {
  let result = '';
  let done = 0;
  SHORT.lastIndex = 0;
  for (let found = SHORT.exec(text); found; found = SHORT.exec(text)) {
    const end = shortNameEnd(text, SHORT.lastIndex);
    if (end === undefined) continue;
    const name = text.slice(found.index, end);
    result += rest(text.slice(done, found.index)) + webLink(`http://${name}`, name);
    SHORT.lastIndex = done = end;
  }
  return result + rest(text.slice(done));
}

/** E-mail addresses: each "@" is read outwards, so a long text without one costs nothing. */
export function linkMails(text: string): string {
  let result = '';
  let done = 0;
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', at + 1)) {
    let start = at;
    while (start > done && LOCAL_PART.test(text[start - 1] ?? '')) start--;
    const end = start === at ? undefined : domainEnd(text, at + 1);
    if (end === undefined) continue;
    const address = text.slice(start, end);
    result += `${text.slice(done, start)}<a href="mailto:${address}" class="${MAIL_CLS}">${address}</a>`;
    done = end;
  }
  return result + text.slice(done);
}

function webLink(address: string, text: string): string {
  return `<a href="${address}" title="${address}" target="_blank">${text}</a>`;
}

/** The end of the address whose scheme ends at `at`, or nothing without a host. */
function addressEnd(text: string, at: number): number | undefined {
  HOST.lastIndex = at;
  if (!HOST.test(text)) return undefined;
  let end = HOST.lastIndex;
  while (text[end] === '/') {
    end = pathEnd(text, end + 1);
    while (text[end] === '(') {
      const close = pathEnd(text, end + 1);
      if (text[close] !== ')') return end;
      end = close + 1;
    }
    end = pathEnd(text, end);
  }
  if (text[end] === '?') {
    const query = pathEnd(text, end + 1, '()/');
    if (query > end + 1) end = query;
  }
  return text[end] === '#' ? pathEnd(text, end + 1, '()/?') : end;
}

function pathEnd(text: string, from: number, alsoAllowed = ''): number {
  let at = from;
  for (; at < text.length; at++) {
    const character = text[at] ?? '';
    if (character === '%') {
      if (!/^%[\da-f]{2}$/i.test(text.slice(at, at + 3))) break;
      at += 2;
    } else if (character === '&') {
      if (isBoundary(text, at)) break;
    } else if (!isPathCharacter(character) && !alsoAllowed.includes(character)) break;
  }
  return at;
}

function isPathCharacter(character: string): boolean {
  // letters and signs up to Ž, but no blank that doesn't break
  if (character >= 'a' && character <= '\u017d') return character !== '\u00a0';
  return (character >= 'A' && character <= 'Z') || (character >= '0' && character <= '9') || SIGNS.includes(character);
}

function isBoundary(text: string, at: number): boolean {
  BOUNDARY.lastIndex = at;
  return BOUNDARY.test(text);
}

/** A name that ends the text keeps its last sign; elsewhere it ends with a letter, a digit or "_". */
function shortNameEnd(text: string, from: number): number | undefined {
  let end = from;
  while (end < text.length && !/[\s<>"]/.test(text[end] ?? '') && !(text[end] === '&' && isBoundary(text, end))) end++;
  if (end < text.length) while (end > from && !/[\p{L}\p{N}_]/u.test(text[end - 1] ?? '')) end--;
  return end > from ? end : undefined;
}

/** A domain ends with its last dot that two letters or more follow. */
function domainEnd(text: string, from: number): number | undefined {
  DOMAIN.lastIndex = from;
  const domain = DOMAIN.exec(text)?.[0] ?? '';
  for (let dot = domain.lastIndexOf('.'); dot > 0; dot = domain.lastIndexOf('.', dot - 1)) {
    const letters = /^[a-z]{2,}/i.exec(domain.slice(dot + 1));
    if (letters) return from + dot + 1 + letters[0].length;
  }
  return undefined;
}
