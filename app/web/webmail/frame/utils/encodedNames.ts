/**
 * File names as encoded words: "=?UTF-8?Q?…?=" or "=?UTF-8?B?…?=". They come from strangers' mail too, so nothing here
 * throws: what can't be decoded is given back as it came.
 */

/** "_" means itself, not a blank. */
export { encodeFileName as quotedPrintableEncode } from '../../api/calls/uploadRequest.ts';

export function quotedPrintableDecode(text: string): string {
  if (!/^=\?UTF-8\?Q\?.*\?=$/is.test(text)) return text;
  try {
    return decodeURIComponent(getURIFromQEncodedText(text));
  } catch {
    return text;
  }
}

/** Turns an address that holds Q-encoded words into a percent-encoded one. */
export function getURIFromQEncodedText(text: string): string {
  return text
    .replace(/=\?UTF-8\?Q\?|\?=|[\t ]/gi, '')
    .replaceAll('=5f', '_')
    .replaceAll('=', '%');
}

export function textIsBEncoded(text: string): boolean {
  return /\?UTF-8\?B\?/i.test(text);
}

export function textIsQEncoded(text: string): boolean {
  return /\?UTF-8\?Q\?/i.test(text);
}

export function base64Decode(text: string): string {
  const word = /^=\?UTF-8\?B\?(.*)\?=$/is.exec(text);
  return (word && decodeUtf8(word[1])) ?? text;
}

export function decodeBase64URIComponent(text: string): string {
  return decodeUtf8(text) ?? text;
}

/** Base64 data, perhaps percent-encoded as in a data address, as a file; nothing when it isn't valid. */
export function b64toBlob(data: string, contentType = ''): Blob | undefined {
  try {
    return new Blob([toBytes(decodeURI(data))], { type: contentType });
  } catch {
    return undefined;
  }
}

function decodeUtf8(base64: string): string | undefined {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(toBytes(base64));
  } catch {
    return undefined;
  }
}

function toBytes(base64: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64.replace(/\s+/g, ''));
  const bytes = new Uint8Array(text.length);
  // `Uint8Array.from` takes fifty times as long, and a pasted picture would hold up the next letters
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}
