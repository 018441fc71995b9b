import type * as api from '../../api/api.ts';
import { ContactsUtils, NAME_PARTS } from '../../common/people/cache/ContactsUtils.ts';

/** Whether an address holds anything, also in the parts that no row shows. */
export function hasContent(address: api.PostalAddress): boolean {
  return !ContactsUtils.isAddressEmpty(address) || Boolean(address.pobox || address.extendedAddress);
}

/** The server keeps the office in a work address: it goes where it was read, else into the first one. */
export function withOffice(addresses: readonly api.PostalAddress[], office: string): api.PostalAddress[] {
  const work = addresses.filter(({ type }) => type === 'AddressWork');
  const holder = work.find(({ extendedAddress }) => extendedAddress) ?? work[0];
  if (!holder) return office ? [...addresses, { type: 'AddressWork', extendedAddress: office }] : [...addresses];
  const changed = { ...holder, extendedAddress: office };
  return addresses.flatMap((address) => (address !== holder ? address : hasContent(changed) ? changed : []));
}

/** The full name follows its parts when they change. One in a single piece, as of a mail's sender, outlasts titles. */
export function commonNameFor(changes: api.Contact, loaded: api.Contact): string {
  const { getCommonName, hasNameParts } = ContactsUtils;
  const built = hasNameParts({ ...loaded, ...changes }) ? getCommonName(changes, loaded) : '';
  const isRenamed = NAME_PARTS.some((part) => part in changes);
  const isInOnePiece = !hasNameParts(loaded) && loaded.commonName !== getCommonName(loaded);
  return isRenamed && (built || !isInOnePiece) ? built : loaded.commonName || built;
}
