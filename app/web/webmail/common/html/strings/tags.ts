/** A tag as it was written; its attributes are parsed only where they are needed. */
export interface Tag {
  name: string;
  attributeText: string;
  isClosing: boolean;
  isSelfClosed: boolean;
  /** The place behind it. */
  end: number;
}

export interface TagHandlers {
  /** Character references are still as written. */
  text(text: string): void;
  tag(tag: Tag): void;
  /** The content of a `style` element. */
  css(text: string, style: Tag): void;
}

const TAG_START = /<(?:[a-z!?]|\/[a-z])/gi;
const NAME = /[^\t-\r />]*/y;
const END_OR_VALUE = /[<>=]/g;
const NOT_WHITE = /[^\t-\r ]/g;
const END_OF_UNQUOTED = /[\t-\r <>]/g;
const ATTRIBUTE = /([^\t-\r =/]+)(?:[\t-\r ]*=[\t-\r ]*(?:"([^"]*)"?|'([^']*)'?|([^\t-\r ]*)))?/g;
const CLOSING = { style: /<\/style/gi, script: /<\/script/gi };

/** Reads markup in one pass. Comments, scripts and titles are left out; one without its end ends the reading. */
export function scanTags(input: string, handlers: TagHandlers): void {
  // once a search has found nothing it isn't repeated, which would take time with the square of the length
  let hasStyleEnd = true;
  for (let at = 0; at < input.length; ) {
    const start = find(TAG_START, input, at);
    if (start > at) handlers.text(input.slice(at, start));
    if (start === input.length) return;
    if (input.startsWith('<!--', start) || input[start + 1] === '?') {
      at = behind(input[start + 1] === '?' ? '>' : '-->', input, start);
      continue;
    }
    const tag = readTag(input, start);
    const { name } = tag;
    at = tag.end;
    if (name !== 'style' && name !== 'script' && name !== 'title') handlers.tag(tag);
    else if (tag.isClosing || tag.isSelfClosed) continue;
    else if (name === 'title') at = behind('<', input, at) - (input.includes('<', at) ? 1 : 0);
    else {
      const closing: number = name === 'script' || hasStyleEnd ? find(CLOSING[name], input, at) : input.length;
      if (name === 'style' && closing === input.length) {
        hasStyleEnd = false;
        at = behind('>', input, behind('<', input, at));
        continue;
      }
      if (name === 'style') handlers.css(input.slice(at, closing), tag);
      at = behind('>', input, closing);
    }
  }
}

/** The tag that begins at this "<". One that is cut off by the end of the input is a tag too. */
export function readTag(input: string, start: number): Tag {
  const isClosing = input[start + 1] === '/';
  NAME.lastIndex = start + (isClosing ? 2 : 1);
  const name = NAME.exec(input)?.[0].toLowerCase() ?? '';
  const nameEnd = NAME.lastIndex;
  let valueEnd = -1;
  let end = find(END_OR_VALUE, input, nameEnd);
  while (input[end] === '=') {
    const value = find(NOT_WHITE, input, end + 1);
    const quote = input[value];
    valueEnd = quote === '"' || quote === "'" ? behind(quote, input, value + 1) : find(END_OF_UNQUOTED, input, value);
    end = find(END_OR_VALUE, input, valueEnd);
  }
  // the slash at the end of `href=http://example.org/` is part of the address
  const isSelfClosed = input[end - 1] === '/' && valueEnd !== end;
  return { name, attributeText: input.slice(nameEnd, end), isClosing, isSelfClosed, end: end + 1 };
}

/** By their names in lower case. A name that occurs twice keeps its first place and takes the later value. */
export function parseTagAttributes(attributeText: string, decode: (value: string) => string): Map<string, string> {
  const attributes = new Map<string, string>();
  if (attributeText.length < 2) return attributes;
  const squeezed = attributeText.replace(/[ \t\r\n]{2,}|\n/g, ' ');
  ATTRIBUTE.lastIndex = 0;
  for (let found = ATTRIBUTE.exec(squeezed); found; found = ATTRIBUTE.exec(squeezed)) {
    attributes.set(found[1].toLowerCase(), decode(found[2] ?? found[3] ?? found[4] ?? ''));
  }
  return attributes;
}

/** Where a pattern of one or more characters next matches; the end of the input when nowhere. */
function find(pattern: RegExp, input: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.exec(input)?.index ?? input.length;
}

/** The place behind the next occurrence of a text; the end of the input when there is none. */
export function behind(text: string, input: string, from: number): number {
  const at = input.indexOf(text, from);
  return at < 0 ? input.length : at + text.length;
}
