import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from '../world/account.ts';
import { isAnna, PASSWORD } from './people.ts';

type Certificate = ApiRecord<'Certificate'>;

/** A user's certificates, each with its private key. */
export interface CertificateStore {
  password: string;
  /** A sign-in opens it, as long as the login password is still `password`. */
  isLoginPassword: boolean;
  certificates: Certificate[];
}

/** The id of the valid certificate of an address. */
export const certificateIdOf = (address = '') => `certificate-${address.toLowerCase()}`;

export function certificateOf(name: string, address: string, more: Certificate = {}): Certificate {
  return {
    id: certificateIdOf(address),
    subject: { commonName: name, organizationName: 'North Studio', countryName: 'NO', emailAddresses: [address] },
    issuer: { commonName: 'Northhaven Trust', organizationName: 'Town of Northhaven', countryName: 'NO' },
    validFrom: '20200101T000000+0000',
    validTo: '20600101T000000+0000',
    serial: `4C:19:A0:${Buffer.from(address.slice(0, 2)).toString('hex').toUpperCase().replace(/../, '$&:')}`,
    validity: { isValid: true },
    ...more,
  };
}

/** Anna's store has a password of its own, Ben's goes by his login; the others have none. */
export function seedStore({ address, fullName, login }: Account): CertificateStore | undefined {
  const own = certificateOf(fullName, address);
  if (login === 'ben.ortiz') return { password: PASSWORD, isLoginPassword: true, certificates: [own] };
  if (!isAnna(login)) return undefined;
  const expired = { message: 'The certificate expired on %1.', positionalParameters: ['2019-12-31'], plurality: 1 };
  const certificates = [
    own,
    certificateOf(fullName, address, {
      id: 'certificate-expired',
      validFrom: '20170101T000000+0000',
      validTo: '20191231T000000+0000',
      serial: '2B:07:11:F3',
      validity: { isValid: false, error: expired },
    }),
    certificateOf('', 'library@north.example'),
    certificateOf('', '', { id: 'certificate-seal', subject: { commonName: 'North Studio seal' }, serial: '77:01' }),
    certificateOf('Anna <b>Berg</b> & Co', 'anna@letterbox.example'),
  ];
  return { password: PASSWORD, isLoginPassword: false, certificates };
}
