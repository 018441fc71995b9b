import { base64Decode, quotedPrintableDecode } from '../../frame/utils/encodedNames.ts';
import { wellFormed } from '../../frame/utils/texts.ts';

/** `download` has the server send a file to be saved, `view` one to be shown. */
export type AttachmentMode = 'download' | 'view';

/**
 * The address of an attachment's content. A name in it that came as an encoded word is decoded: whatever it holds, it is
 * one part of the path.
 */
export function decodeAttachmentUrl(url: string): string {
  return url.replace(/=\?UTF-8\?([BQ])\?(.*?)\?=/gi, (word: string, encoding: string) => {
    const name = encoding.toUpperCase() === 'B' ? base64Decode(word) : quotedPrintableDecode(word);
    // dots alone would lead to another folder
    return encodeURIComponent(wellFormed(name)).replace(/^\.{1,2}$/, '_');
  });
}

export function withMode(url: string, mode: AttachmentMode): string {
  return `${url}${url.includes('?') ? '&' : '?'}mode=${mode}`;
}

/**
 * The address that a link to the file carries. The browser itself opens it at a middle click: then the file is saved, and
 * never runs as a page of the client.
 */
export function linkOf(url: string | undefined): string | undefined {
  if (!url || url.startsWith('#')) return url || undefined; // a place of the client
  return withMode(decodeAttachmentUrl(url), 'download');
}

const PICTURES = new Set(['image/jpeg', 'image/pjpeg', 'image/jpg', 'image/png', 'image/gif']);
const CARDS = new Set(['text/x-vcard', 'text/vcard', 'text/directory;profile=vcard', 'text/directory']);

/** A picture that every browser shows. */
export function isPicture({ contentType = '' }: { contentType?: string }): boolean {
  return PICTURES.has(contentType.toLowerCase());
}

export function isContactCard({ contentType = '' }: { contentType?: string }): boolean {
  return CARDS.has(contentType.toLowerCase());
}

/**
 * What a dragged attachment carries, so that the desktop saves it: type, name and address with colons between them. The
 * sender has chosen the first two and must not put another address there.
 */
export function downloadUrlData(contentType: string, name: string, address: string): string {
  const plain = (text: string) => text.replace(/[:\p{Cc}]/gu, '_');
  return `${plain(contentType)}:${plain(name)}:${address}`;
}
