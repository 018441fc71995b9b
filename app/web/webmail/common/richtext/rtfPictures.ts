/** Groups that repeat a picture for older programs, or hold one that isn't in the text itself. */
const ASIDE = new Set([
  'nonshppict',
  'shprslt',
  'listpicture',
  'background',
  'objdata',
  'header',
  'footer',
  'template',
]);
const TYPES: Readonly<Record<string, string | undefined>> = { pngblip: 'image/png', jpegblip: 'image/jpeg' };
/** A control word with its number, another control, a bracket, or what lies between. */
const TOKEN = /\\([a-z]+)(-?\d+)? ?|\\[\s\S]|[{}]|[^\\{}]+/gy;
const LATIN = /^[\0-\xff]*$/;

interface Picture {
  depth: number;
  type?: string;
  bytes?: Uint8Array<ArrayBuffer>;
}

/**
 * The pictures of a text in the Rich Text Format, by which word processors hand over what they only name in their HTML.
 * They come in the text's order; those in a format that no browser shows are undefined.
 */
export function rtfPictures(rtf: string): (Blob | undefined)[] {
  const found: (Blob | undefined)[] = [];
  let depth = 0;
  let depthAside = Number.POSITIVE_INFINITY;
  let picture: Picture | undefined;
  TOKEN.lastIndex = 0;
  for (let token = TOKEN.exec(rtf); token; token = TOKEN.exec(rtf)) {
    const [text, word, number = ''] = token;
    if (text === '{') depth++;
    else if (text === '}') {
      if (picture?.depth === depth) {
        found.push(picture.type && picture.bytes ? new Blob([picture.bytes], { type: picture.type }) : undefined);
        picture = undefined;
      }
      if (--depth < depthAside) depthAside = Number.POSITIVE_INFINITY;
    } else if (word === 'bin' && Number(number) > 0) {
      const data = rtf.slice(TOKEN.lastIndex, (TOKEN.lastIndex += Number(number)));
      // some browsers have read it as text, and so have changed it
      if (picture && LATIN.test(data)) picture.bytes = Uint8Array.from(data, (letter) => letter.charCodeAt(0));
    } else if (depth >= depthAside) continue;
    else if (word && ASIDE.has(word)) depthAside = depth;
    else if (word === 'pict') picture = { depth };
    else if (picture && word) picture.type ??= TYPES[word];
    else if (picture?.depth === depth && text.trim()) picture.bytes = bytesOf(text);
  }
  return found;
}

/** Reads hexadecimal digits, between which may be line breaks. */
function bytesOf(hex: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(hex.length >> 1);
  let digits = 0;
  for (let at = 0; at < hex.length; at++) {
    const code = hex.charCodeAt(at);
    if (code < 48) continue;
    // the last four bits of "0" count from 0, those of "a" and "A" from 1
    const value = (code & 15) + (code > 57 ? 9 : 0);
    bytes[digits >> 1] |= digits % 2 === 0 ? value << 4 : value;
    digits++;
  }
  return bytes.subarray(0, digits >> 1);
}
