import { decodeAddress } from './addresses.ts';
import { attributeOf } from './dom.ts';

/**
 * Follows a "#" link inside its own message; the page's address stays as it is, for the client's modules are chosen by
 * it. Returns whether the link is such a one: the caller then prevents the browser's way.
 */
export function scrollToPart(message: Element, link: Element): boolean {
  const href = attributeOf(link, 'href') ?? '';
  if (!href.startsWith('#')) return false;
  const names = [href.slice(1), decodeAddress(href.slice(1))];
  const target = Array.from(message.querySelectorAll('[id], a[name]')).find(
    (element) => names.includes(attributeOf(element, 'id') ?? '') || names.includes(attributeOf(element, 'name') ?? ''),
  );
  // "#" and "#top" usually name nothing
  (target ?? message.firstElementChild ?? message).scrollIntoView({ block: 'start' });
  return true;
}
