import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { isMail } from '../world/mail.ts';
import type { Call } from './call.ts';

type Certificate = ApiRecord<'Certificate'>;
type Addresses = readonly ApiRecord<'EmailAddress'>[];

/** The certificate that was issued for an address. */
export function certificateFor(certificates: readonly Certificate[], address = ''): Certificate | undefined {
  const isSame = (other: string) => other.toLowerCase() === address.toLowerCase();
  return certificates.find(({ subject }) => subject?.emailAddresses?.some(isSame));
}

/**
 * What a contact holds after a write. Only a good signature brings a certificate, and only to the address that it was
 * issued for; no client can declare one valid.
 */
export function withCertificates(call: Call, addresses: Addresses, held: readonly Certificate[], sourceId = '') {
  const source = sourceId ? call.world.item(sourceId, call.account) : undefined;
  const signInfo = source && isMail(source) ? source.signInfo : undefined;
  const offered = signInfo?.isValid && signInfo.cert ? [signInfo.cert, ...held] : held;
  const found = addresses.map(({ address }) => certificateFor(offered, address));
  return {
    certificates: [...new Set(found.filter((one) => one !== undefined))],
    emailAddresses: addresses.map((entry, place) => {
      const isValidCertificate = found[place]?.validity?.isValid === true;
      return isValidCertificate || entry.isValidCertificate ? { ...entry, isValidCertificate } : entry;
    }),
  };
}
