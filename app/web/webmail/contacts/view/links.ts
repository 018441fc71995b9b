import { html, type Markup } from '../../../ui/render.ts';
import { constants } from '../../frame/start/constants.ts';

const LINKED_SCHEMES = ['http:', 'https:', 'ftp:', 'mailto:'];
/** "localhost:8080" begins like a scheme, but is a host with its port. */
const HOST_WITH_PORT = /^[\w-]+:\d+(?:\/|$)/;

/** Where a stored web address leads; nowhere when it has a scheme that could run or read something. */
export function linkTargetOf(address: string): string | undefined {
  const text = address.trim();
  const hasScheme = constants.URL_PREFIX_REGEXP.test(text) && !HOST_WITH_PORT.test(text);
  const target = hasScheme ? text : constants.URL_PREFIX + text;
  return URL.canParse(target) && LINKED_SCHEMES.includes(new URL(target).protocol) ? target : undefined;
}

export function webLink(address: string): Markup {
  const target = linkTargetOf(address);
  return target ? html`<a href=${target} target="_blank" rel="noopener noreferrer">${address}</a>` : address;
}

/** The detail view handles the click. */
export function mailLink(address: string, name = ''): Markup {
  const href = `mailto:${address.replace(/[%?&#,]/g, encodeURIComponent)}`;
  return html`<a class="emailLink" href=${href} data-address=${address} data-name=${name}>${address}</a>`;
}
