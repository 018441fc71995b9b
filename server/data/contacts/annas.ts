/*
 * Provides the contacts of Anna's address book that are written by hand: colleagues with a photo,
 * and single cards with unusual content. Most cards start from `person`, whose defaults any given
 * field replaces. `certified` supplies the fields for encrypted mail and is shared, so that a
 * flagged address and its certificate are made together.
 */
import { certificateOf } from '../certificates.ts';
import { PEOPLE } from '../people.ts';
import { type Card, person } from './madeUp.ts';
import { portrait } from './portrait.ts';

/** The colleagues whom Anna has in her address book with a photo. */
const PICTURED =
  `anna.berg ben.ortiz clara.novak martin.svensson tove.holm aisha.rahman luca.ferri ines.duarte jonas.weber
  mei.tanaka samuel.okafor freya.lindqvist david.cohen zsofia.kiss priya.nair karin.ek`.split(/\s+/);

/**
 * The cards come in the order of `PEOPLE`, not of `PICTURED`. The phone numbers count along with
 * it, ending in 34 for the first card and 35 for the second, so a new order there moves the
 * numbers.
 */
export function colleagues(): Card[] {
  // For everybody but Ben the last spread gets `false`, which adds nothing. For him it replaces
  // the plain address that `person` has made with the certified one.
  return PEOPLE.filter(({ login }) => PICTURED.includes(login)).map(({ fullName, emails, login }, index) =>
    person(fullName, emails[0], {
      companyName: 'North',
      isGalContact: true,
      phoneNumbers: [{ type: 'TypeWorkVoice', number: `+47 55 00 12 ${34 + index}` }],
      photo: portrait(fullName),
      ...(login === 'ben.ortiz' && certified(fullName, emails[0])),
    }),
  );
}

/** The fields of a contact to whom mail can be encrypted. */
export function certified(name: string, address: string): Card {
  // Flag and certificate have to be for the same address. As the result contains a whole
  // `emailAddresses` list, spreading it over a card replaces the addresses there instead of adding
  // one.
  return {
    emailAddresses: [{ ...work(address, true), isValidCertificate: true }],
    certificates: [certificateOf(name, address)],
  };
}

/**
 * `as const` keeps the literal type; as a plain string it wouldn't fit the address types of a
 * card.
 */
const work = (address: string, preferred = false) => ({ address, preferred, type: 'EmailWork' as const });
/**
 * Carries the user's own label for an entry of a custom type, be it an address, phone number or
 * link.
 */
const custom = (label: string) => ({ extension: { groupId: '', label } });

/** One contact of each kind that a client has to cope with. */
export function oddOnes(): Card[] {
  // The names matter as much as the fields. Astrid's full name differs from her first and last
  // name, and two of her addresses are preferred. One Japanese name is shown in the reverse of the
  // order in which it is split. The cards without `person` have only a company, an address or a
  // nickname, or nothing at all. The harbour address appears twice, differing in case. "Vesta
  // Holm" matches "Vest" by her first name, the other five by their surname, so another contact
  // with such a name would change the count.
  return [
    person('Astrid Lund', 'astrid.lund@northhaven.example', {
      commonName: 'Dr Astrid Maria Lund MSc',
      titleBefore: 'Dr',
      middleName: 'Maria',
      titleAfter: 'MSc',
      nickName: 'Asta',
      companyName: 'Northhaven Council',
      departmentName: 'Town Planning',
      profession: 'Head of planning',
      managerName: 'Olav Strand',
      assistantName: 'Ida Krog',
      IMAddress: 'astrid@chat.northhaven.example',
      birthDay: '19740215',
      anniversary: '20030621',
      comment: 'Prefers a call before noon.\nKnows every tree on the quay.\nSend drawings on paper, too.',
      categories: ['Council'],
      emailAddresses: [
        { ...work('astrid.lund@northhaven.example', true), isValidCertificate: true },
        { address: 'asta@letterbox.example', type: 'EmailHome', preferred: true },
        { address: 'lund@rowing.example', type: 'EmailCustom', preferred: false, ...custom('Rowing club') },
      ],
      phoneNumbers: [
        { type: 'TypeWorkVoice', number: '+47 55 00 21 10' },
        { type: 'TypeMobile', number: '+47 90 11 22 33' },
        { type: 'TypeCustom', number: '+47 55 00 77 01', ...custom('Boat & cabin') },
      ],
      postalAddresses: [
        {
          type: 'AddressWork',
          street: 'Town Hall Square 1',
          extendedAddress: 'B-204',
          locality: 'Northhaven',
          zip: '5003',
        },
        { type: 'AddressCustom', street: 'Skerry 4', locality: 'Outer Isle', country: 'Norway', ...custom('Cabin') },
      ],
      urls: [
        { type: 'UrlWork', url: 'https://northhaven.example/planning' },
        { type: 'UrlCustom', url: 'https://rowing.example/asta', ...custom('Regattas') },
      ],
      photo: portrait('Astrid Lund'),
      certificates: [
        {
          id: 'certificate-astrid.lund@northhaven.example',
          subject: { commonName: 'Astrid Lund', countryName: 'NO', emailAddresses: ['astrid.lund@northhaven.example'] },
          issuer: { commonName: 'Northhaven Trust', organizationName: 'Town of Northhaven', countryName: 'NO' },
          validFrom: '20240101T000000+0000',
          validTo: '20440101T000000+0000',
          serial: '4C:19:A0:06',
          validity: { isValid: true },
        },
      ],
    }),
    person('Arne Dale', 'arne.dale@neighbours.example', { photo: portrait('Arne Dale', 480, 240) }),
    person('Else Berg', 'else@neighbours.example', { nickName: 'Grandma', photo: portrait('Else Berg', 200, 400) }),
    person('Ελένη Παπαδοπούλου', 'eleni@marble.example', { photo: portrait('Eleni', 16, 16) }),
    person('Наталья Орлова', 'orlova@paper.example', { companyName: 'Бумага и картон' }),
    person('健太 小林', 'kobayashi@joinery.example', { commonName: '小林 健太' }),

    { companyName: 'Fjord Ferries', emailAddresses: [work('tickets@ferries.example')] },
    { emailAddresses: [work('crane-hire@south.example')] },
    { nickName: 'Skipper' },
    {},
    person('Studio 3rd-Floor', 'hello@thirdfloor.example'),
    person('Café (Corner)', 'coffee@corner.example'),
    // one address under two names
    person('Liv Haugen', 'office@harbour.example'),
    person('Harbour Office', 'Office@Harbour.example'),
    person('Poste Restante', '', { postalAddresses: [{ type: 'AddressOther', pobox: '112' }] }),
    person('Night Porter', 'porter@north.example', {
      postalAddresses: [{ type: 'AddressWork', extendedAddress: 'G-01' }],
    }),
    person('Eve "Quotes", \\" <other@south.example>, <b>Bold</b>', 'eve@south.example'),
    // the only six that begin with "Vest"
    ...['Ada Vestby', 'Bo Vestergaard', 'Cato Vestli', 'Dina Vestre', 'Egil Vestvik', 'Vesta Holm'].map((name) =>
      person(name, `${name.toLowerCase().replace(' ', '.')}@west.example`),
    ),
  ];
}
