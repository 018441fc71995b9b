import { DOWNLOADS, isOnOwnHost } from '../html/addresses.ts';
import { inlineDeclarations, type LoadableAddress } from '../html/css/declarations.ts';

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
 * With a picture on the client's own server the browser sends the user's session, and a stranger may have written the
 * address. So of what was pasted only the pictures of mails and uploads load from there.
 */
export function keepOffOwnServer(root: HTMLElement): void {
  for (const element of root.querySelectorAll(MAY_SHOW_PICTURE)) {
    element.removeAttribute('srcset');
    changePictures(element, loadable);
  }
}

/** The client knows its own pictures by their paths; browsers copy them with the whole address. */
function loadable(address: string): string | undefined {
  if (!URL.canParse(address, location.href)) return undefined;
  const { href, origin, pathname, search } = new URL(address, location.href);
  if (!isOnOwnHost(href)) return address;
  return origin === location.origin && pathname.startsWith(DOWNLOADS) ? pathname + search : undefined;
}
