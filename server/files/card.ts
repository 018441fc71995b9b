/*
 * Turns a contact record into the text of one vCard. Optional properties go through a helper that
 * yields no line at all when its parts are all empty, so the list of lines needs no clean-up
 * afterwards. Values share one escaping step, and the kind of an address or number becomes a
 * parameter of the property's name.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';

/** A contact as a vCard 3.0. */
export function writeCard(contact: Omit<ApiRecord<'Contact'>, 'photo'>): string {
  const { surName, firstName, middleName, titleBefore, titleAfter } = contact;
  const lines = [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${values(surName, firstName, middleName, titleBefore, titleAfter)}`,
    `FN:${values(contact.commonName || [firstName, surName].filter(Boolean).join(' '))}`,
    ...line('NICKNAME', contact.nickName),
    ...line('ORG', contact.companyName, contact.departmentName),
    ...line('TITLE', contact.profession),
    ...(contact.emailAddresses ?? []).flatMap(({ address, type }) => line(`EMAIL${kindOf(type)}`, address)),
    ...(contact.phoneNumbers ?? []).flatMap(({ number, type }) => line(`TEL${kindOf(type)}`, number)),
    ...(contact.postalAddresses ?? []).flatMap(
      ({ type, pobox, extendedAddress, street, locality, state, zip, country }) =>
        line(`ADR${kindOf(type)}`, pobox, extendedAddress, street, locality, state, zip, country),
    ),
    ...(contact.urls ?? []).flatMap(({ url, type }) => line(`URL${kindOf(type)}`, url)),
    ...line('BDAY', contact.birthDay),
    ...line('NOTE', contact.comment),
    'END:VCARD',
  ];
  return `${lines.join('\r\n')}\r\n`;
}

function line(name: string, ...parts: (string | undefined)[]): string[] {
  // An empty part beside a filled one keeps its semicolon, because the position tells what a part
  // is: a department without a company gives `ORG:;Sales`.
  return parts.some(Boolean) ? [`${name}:${values(...parts)}`] : [];
}

function values(...parts: (string | undefined)[]): string {
  // Escaping comes before joining, so that only the semicolons between parts stay bare.
  return parts.map((part = '') => part.replace(/[\\,;]/g, '\\$&').replace(/\r\n?|\n/g, '\\n')).join(';');
}

function kindOf(type = ''): string {
  // `TypeWorkFax` gives `;TYPE=WORK,FAX`; a type with none of these words adds no parameter.
  const kinds = (type.match(/Work|Home|Mobile|Fax|Pager/g) ?? []).map((word) => (word === 'Mobile' ? 'CELL' : word));
  return kinds.length > 0 ? `;TYPE=${kinds.join().toUpperCase()}` : '';
}
