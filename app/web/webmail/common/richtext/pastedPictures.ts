import { onlyPicture } from '../../../ui/fields/richText/cleanInserted.ts';
import { DOWNLOADS, isDataImage, isOnOwnHost } from '../html/addresses.ts';
import { inlineDeclarations, type LoadableAddress } from '../html/css/declarations.ts';
import { rtfPictures } from './rtfPictures.ts';

const ATTRIBUTES = ['src', 'background'];
/** Styles that may load something, however that is written. */
const MAY_LOAD = /(?:url|image|-set|fade|src|var)\(|\\|--/i;

/** All that may show a picture: in itself, or behind its content. */
export const MAY_SHOW_PICTURE = '[src], [srcset], [background], [style*="("], [style*="\\\\"]';

/** The addresses of the pictures that an element shows. */
export function picturesOf(element: Element): string[] {
  const addresses = ATTRIBUTES.flatMap((name) => element.getAttribute(name) || []);
  const style = element.getAttribute('style') ?? '';
  if (MAY_LOAD.test(style)) {
    inlineDeclarations(style, (address) => {
      addresses.push(address);
      return address;
    });
  }
  return addresses;
}

/** Gives the pictures of an element the addresses that `loadable` returns for theirs, and removes those without one. */
export function changePictures(element: Element, loadable: LoadableAddress): void {
  for (const name of ATTRIBUTES) {
    const address = element.getAttribute(name);
    const loaded = address && loadable(address, name === 'background');
    if (loaded) element.setAttribute(name, loaded);
    else element.removeAttribute(name);
  }
  const style = element.getAttribute('style') ?? '';
  if (MAY_LOAD.test(style)) element.setAttribute('style', inlineDeclarations(style, loadable).text);
}

/**
 * The pixels that came with pasted pictures. A single one is copied with them, and whether others can load its address
 * can't be known. Word processors name files on the disk, and hold their pixels in another format of the same text.
 */
export function pixelsOf(content: HTMLElement, transfer: DataTransfer): Map<HTMLImageElement, Blob> {
  const picture = onlyPicture(content);
  const file = [...transfer.files].find(({ type }) => type.startsWith('image/'));
  if (picture && file) return new Map(keepsAddress(picture, file) ? [] : [[picture, file]]);
  const pictures = [...content.querySelectorAll('img')];
  const onDisk = pictures.filter((one) => one.matches('[src^="file:" i]'));
  const pixels = onDisk.length > 0 ? rtfPictures(transfer.getData('text/rtf')) : [];
  // linked pictures of web pages may be among them; another number says that the two formats don't hold the same
  const named = [pictures, onDisk].find(({ length }) => length === pixels.length) ?? [];
  return new Map(
    named.flatMap((one, at) => {
      const own = pixels[at];
      return own && onDisk.includes(one) ? [[one, own]] : [];
    }),
  );
}

/** Whether the text of a picture, or the server, holds its file as it was sent; or the pixels are one image of a moving one. */
function keepsAddress(picture: HTMLImageElement, { type }: File): boolean {
  const src = picture.getAttribute('src') ?? '';
  const address = loadable(src) ?? '';
  const isStill = type !== 'image/gif' && /\.gif(?:[?#]|$)/i.test(address);
  return isDataImage(src) || address.startsWith(DOWNLOADS) || isStill;
}

/**
 * Removes the addresses that only the writer's computer knows. With a picture on the client's own server the browser
 * sends the user's session, and a stranger may have written the address: there only the pictures of mails and uploads
 * load. `isPreview` fits the pictures that the editor itself is uploading.
 */
export function keepOffOwnPlaces(root: HTMLElement, isPreview: (address: string) => boolean): void {
  for (const element of root.querySelectorAll(MAY_SHOW_PICTURE)) {
    element.removeAttribute('srcset');
    changePictures(element, (address) => (isPreview(address) ? address : loadable(address)));
  }
}

/** The client knows its own pictures by their paths; browsers copy them with the whole address. */
function loadable(address: string): string | undefined {
  if (!URL.canParse(address, location.href)) return undefined;
  const { href, origin, pathname, search } = new URL(address, location.href);
  if (isOnOwnHost(href)) {
    return origin === location.origin && pathname.startsWith(DOWNLOADS) ? pathname + search : undefined;
  }
  return /^https?:/.test(href) || isDataImage(address) ? address : undefined;
}
