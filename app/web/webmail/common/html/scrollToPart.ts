import { decodeAddress } from './addresses.ts';

/**
 * Follows a "#" link inside its own message; the page's address stays as it is, for the client's modules are chosen by
 * it. Returns whether the link is such a one: the caller then prevents the browser's way.
 */
export function scrollToPart(message: Element, link: Element): boolean {
  const href = link.getAttribute('href') ?? '';
  if (!href.startsWith('#')) return false;
  const names = [href.slice(1), decodeAddress(href.slice(1))];
  const target = Array.from(message.querySelectorAll('[id], a[name]')).find(
    (element) => names.includes(element.id) || names.includes(element.getAttribute('name') ?? ''),
  );
  // "#" and "#top" usually name nothing
  (target ?? message.firstElementChild ?? message).scrollIntoView({ block: 'start' });
  return true;
}
