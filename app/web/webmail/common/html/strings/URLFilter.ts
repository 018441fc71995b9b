import { constants } from '../../../frame/start/constants.ts';
import { isAbsolute, REMOVED_SCRIPT } from '../addresses.ts';

const SCRIPT_SCHEME = /s\s*c\s*r\s*i\s*p\s*t\s*:/i;

/**
 * Completes an address of a document: by the document's base where it has one, else as a web address. The result says
 * what the sender meant; whether it may be loaded or followed is decided afterwards.
 */
export function filterUrl(written: string, base: string | undefined): string {
  const address = written.trim();
  if (address === '' || isAbsolute(address) || address.startsWith('#')) return address;
  if (constants.URL_PREFIX_REGEXP.test(address)) return address.replace(SCRIPT_SCHEME, REMOVED_SCRIPT);
  if (address.startsWith('//')) return address;
  if (address.startsWith('/')) return (base && /^[^/]+\/\/[^/]+/.exec(base)?.[0].concat(address)) ?? address;
  if (base) return base + (base.endsWith('/') ? '' : '/') + address;
  return constants.URL_PREFIX + address.replace(SCRIPT_SCHEME, REMOVED_SCRIPT);
}
