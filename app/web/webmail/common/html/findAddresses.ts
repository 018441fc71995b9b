/** An address in a plain text. */
export interface FoundAddress {
  type: 'web' | 'mail';
  index: number;
  text: string;
  /** Where a link leads: also a name without a scheme has one there. */
  href: string;
}

const LETTERS = String.raw`\p{L}\p{M}\d`;
const LETTER = new RegExp(`[${LETTERS}]`, 'u');
/** Scripts without blanks between the words: right behind another letter begins the sentence around the address. */
const UNSPACED = new RegExp(
  `[${['Han', 'Hiragana', 'Katakana', 'Thai', 'Lao', 'Khmer', 'Myanmar'].map((name) => String.raw`\p{Script_Extensions=${name}}`).join('')}]`,
  'u',
);
const WEB_START = new RegExp(
  String.raw`(?:https?|ftp|m-files)://|(?<![\w@])www\.(?=[-${LETTERS}]+\.[${LETTERS}])`,
  'giu',
);
const HOST = new RegExp(`[${LETTERS}][-${LETTERS}:@]*(?:\\.[${LETTERS}][-${LETTERS}]*)*(?::\\d+)?`, 'uy');
const SIGNS = "-._~:@!$&'*+,;=";
/** What ends a sentence or a quotation. Within an address each of these can be a part of it. */
const PUNCTUATION = '.,;:!?\'"«»';
const LOCAL_PART = /[-_.+=a-z\d\u00df-\u00f6\u00f8-\u017e]/i;
const DOMAIN = /[-a-z\d.]*/iy;

/**
 * The web and e-mail addresses of a text, in their order: the one finder for all that shows links. It reads every text in
 * a time that grows with its length only.
 */
export function findAddresses(text: string): FoundAddress[] {
  const found: FoundAddress[] = [];
  let done = 0;
  WEB_START.lastIndex = 0;
  for (let start = WEB_START.exec(text); start; start = WEB_START.exec(text)) {
    const { 0: beginning, index } = start;
    const end = webEnd(text, WEB_START.lastIndex);
    if (end === undefined) continue;
    const address = text.slice(index, end);
    found.push(...findMails(text.slice(done, index), done));
    found.push({ type: 'web', index, text: address, href: beginning.endsWith('/') ? address : `http://${address}` });
    WEB_START.lastIndex = done = end;
  }
  return [...found, ...findMails(text.slice(done), done)];
}

/** In a stretch of the text that begins at `offset`. Each "@" is read outwards, so one without any costs nothing. */
function findMails(text: string, offset: number): FoundAddress[] {
  const found: FoundAddress[] = [];
  let done = 0;
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', at + 1)) {
    let index = at;
    while (index > done && LOCAL_PART.test(text[index - 1] ?? '')) index--;
    const end = index === at ? undefined : domainEnd(text, at + 1);
    if (end === undefined) continue;
    const address = text.slice(index, end);
    found.push({ type: 'mail', index: offset + index, text: address, href: `mailto:${address}` });
    done = end;
  }
  return found;
}

/** The end of the address whose host begins at `at`, or nothing without a host. */
function webEnd(text: string, at: number): number | undefined {
  HOST.lastIndex = at;
  if (!HOST.test(text)) return undefined;
  let hostEnd = at + 1;
  while (hostEnd < HOST.lastIndex && !beginsSentence(text, hostEnd)) hostEnd++;
  return withoutPunctuation(text, at, partsEnd(text, hostEnd));
}

/** The end of path, query and fragment. */
function partsEnd(text: string, hostEnd: number): number {
  let end = hostEnd;
  while (text[end] === '/') {
    end = pathEnd(text, end + 1);
    while (text[end] === '(') {
      const close = pathEnd(text, end + 1);
      if (text[close] !== ')') return end;
      end = close + 1;
    }
    end = pathEnd(text, end);
  }
  if (text[end] === '?') end = pathEnd(text, end + 1, '()/');
  return text[end] === '#' ? pathEnd(text, end + 1, '()/?') : end;
}

function pathEnd(text: string, from: number, alsoAllowed = ''): number {
  let at = from;
  for (; at < text.length; at++) {
    const character = text[at] ?? '';
    if (character === '%') {
      if (!/^%[\da-f]{2}$/i.test(text.slice(at, at + 3))) break;
      at += 2;
    } else if (!(isPathCharacter(character) || alsoAllowed.includes(character)) || beginsSentence(text, at)) break;
  }
  return at;
}

function isPathCharacter(character: string): boolean {
  // no blank that doesn't break
  if (character >= 'a' && character <= '\u00ff') return character !== '\u00a0';
  if (character > '\u00ff') return LETTER.test(character);
  return (character >= 'A' && character <= 'Z') || (character >= '0' && character <= '9') || SIGNS.includes(character);
}

function beginsSentence(text: string, at: number): boolean {
  const [before = '', character = ''] = [text[at - 1], text[at]];
  return character > '\u00ff' && UNSPACED.test(character) && LETTER.test(before) && !UNSPACED.test(before);
}

/** Leaves out the punctuation at the end, and each ")" whose "(" stands before the address. */
function withoutPunctuation(text: string, start: number, addressEnd: number): number {
  let surplus = 0;
  for (let at = start; at < addressEnd; at++) surplus += text[at] === ')' ? 1 : text[at] === '(' ? -1 : 0;
  for (let end = addressEnd; ; end--) {
    const last = text[end - 1] ?? '';
    if (last === ')' && surplus > 0) surplus--;
    else if (!PUNCTUATION.includes(last)) return end;
  }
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
