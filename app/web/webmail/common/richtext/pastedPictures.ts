import { DOWNLOADS, isOnOwnHost } from '../html/addresses.ts';
import { inlineDeclarations } from '../html/css/declarations.ts';

/** Styles that may load something, however that is written. */
const MAY_LOAD = /(?:url|image|-set|fade|src|var)\(|\\|--/i;

/**
 * With a picture on the client's own server the browser sends the user's session, and a stranger may have written the
 * address. So of what was pasted only the pictures of mails and uploads load from there.
 */
export function keepOffOwnServer(root: HTMLElement): void {
  for (const element of root.querySelectorAll('[src], [srcset], [background], [style*="("], [style*="\\\\"]')) {
    element.removeAttribute('srcset');
    for (const name of ['src', 'background']) {
      const address = element.getAttribute(name);
      const loaded = address && loadable(address);
      if (loaded) element.setAttribute(name, loaded);
      else element.removeAttribute(name);
    }
    const style = element.getAttribute('style') ?? '';
    if (MAY_LOAD.test(style)) element.setAttribute('style', inlineDeclarations(style, loadable).text);
  }
}

/** The client knows its own pictures by their paths; browsers copy them with the whole address. */
function loadable(address: string): string | undefined {
  if (!URL.canParse(address, location.href)) return undefined;
  const { href, origin, pathname, search } = new URL(address, location.href);
  if (!isOnOwnHost(href)) return address;
  return origin === location.origin && pathname.startsWith(DOWNLOADS) ? pathname + search : undefined;
}
