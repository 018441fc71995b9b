import { constants } from '../../../frame/start/constants.ts';

/** What was typed as a link's location, as its address. */
export function completeAddress(location: string): string {
  const isComplete = location === '' || location.startsWith('#') || constants.URL_PREFIX_REGEXP.test(location);
  return isComplete ? location : constants.URL_PREFIX + location;
}

/** Percent-encodes what an address may not hold; valid escapes stay as they are. */
export function encodeAddress(address: string): string {
  const wellFormed = address.replace(/\p{Surrogate}/gu, '\ufffd'); // `encodeURI` throws at half a pair
  return encodeURI(wellFormed).replace(/%25([\da-f]{2})/gi, '%$1');
}

/** The address of a link. One that isn't absolute is given as written: resolved, it would name the client itself. */
export function getAnchorHref(link: Element): string {
  const written = link.getAttribute('href') ?? '';
  return URL.canParse(written) ? new URL(written).href : written;
}
