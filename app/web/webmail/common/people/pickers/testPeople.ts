import type * as api from '../../../api/api.ts';

// Contacts for tests and for the gallery, in the server's form.

/** `more` may also replace the addresses. */
export function contact(name: string, address: string, more: api.Contact = {}): api.Contact {
  const [firstName, ...rest] = name.split(' ');
  return {
    id: address,
    folderId: 'contacts',
    type: 'ctContact',
    firstName,
    surName: rest.join(' '),
    commonName: name,
    emailAddresses: [{ address, type: 'EmailWork' }],
    ...more,
  };
}

/** Its id is its name. */
export function group(name: string, members: readonly api.Contact[]): api.Contact {
  const emailAddresses = members.map(({ commonName, emailAddresses: [own] = [], id, type }): api.EmailAddress => {
    if (type === 'ctDistributionList') return { name: commonName, type: 'RefDistributionList', refId: id };
    return { name: commonName, address: own.address, type: 'RefContact', refId: id };
  });
  return { id: name, folderId: 'contacts', type: 'ctDistributionList', commonName: name, emailAddresses };
}

export const certified = (address: string): api.Contact => ({
  emailAddresses: [{ address, type: 'EmailWork', isValidCertificate: true }],
});
