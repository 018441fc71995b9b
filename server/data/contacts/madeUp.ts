/*
 * Makes contact cards: `person` builds one from a name and an address, and `madeUpContacts` draws
 * any number of them from the lists below. All draws come from one seeded generator, so the lists,
 * their order and the order of the draws together determine the result. Changing one of them gives
 * other people for the same seed.
 */
import { latinize } from '../../../app/web/webmail/frame/utils/latinize.ts';
import type { StoredContact } from '../../api/contactRecord.ts';
import type { Content } from '../../world/item.ts';
import { Random } from '../../world/random.ts';

/** A contact of the seed: what isn't said is empty. */
export type Card = Partial<Content<StoredContact>>;

/**
 * Split at white space, so a line break separates names like a blank does. A double name needs a
 * hyphen, as in "Anne-Marie".
 */
const FIRST_NAMES =
  `Adam Agnes Aksel Alba Amir Anders Anne-Marie Åsa Beatriz Birgit Bjørn Carla Chen Chloé Daniel Dorota
  Eero Elin Emre Eva Farid Fatima Felix Frida Giulia Greta Hanna Hassan Hugo Ida Igor Ingrid Isak Jakub Jens Joana Jürgen
  Kaito Katja Knut Lars Leila Lena Łukasz Maja Marek Marta Milan Nadia Nils Noor Olav Omar Paula Per Quentin Radka Rafael
  Ragnhild Sanna Šárka Sigrid Simon Sofia Tariq Thea Tomáš Ulla Uwe Vera Viktor Wanda Xavier Yara Yusuf Zoë`.split(
    /\s+/,
  );
const SURNAMES = `Aalto Abara Almeida Andersen Bakke Baptiste Brandt Bruun Carlsen Castro Černý Dahlberg Demir Dubois
  Eide Engel Eriksen Falk Fischer Fontaine García Gran Gruber Hagen Halvorsen Hussain Ibsen Ito Jansen Jovanović Kaya
  Kowalski Krog Laine Larsen Lindholm Marino Meyer Moreau Müller Nakamura Nieminen Nyberg O’Brien Ødegård Olsen Park
  Petrov Pohl Quist Ramos Rasmussen Rossi Sandvik Schäfer Singh Solberg Strand Szabó Tangen Torres Ulrich Varga Vik
  Wagner Winter Wójcik Yilmaz Young Zeller Žák`.split(/\s+/);
/**
 * Company, host and profession. The two entries without a company stand for private people, who
 * get no work number either.
 */
const COMPANIES = [
  ['Quay Timber', 'quaytimber', 'Carpenter'],
  ['Fjord Glass', 'fjordglass', 'Glazier'],
  ['Northhaven Council', 'northhaven', 'Planning officer'],
  ['Stone & Slate', 'stoneandslate', 'Mason'],
  ['Lumen Lighting', 'lumen', 'Lighting designer'],
  ['Coastal Nurseries', 'nurseries', 'Gardener'],
  ['Beam Engineers', 'beam', 'Structural engineer'],
  ['Harbour Print', 'harbourprint', 'Printer'],
  ['Warm Water Ltd', 'warmwater', 'Plumber'],
  ['School of Building', 'buildingschool', 'Lecturer'],
  ['', 'post', ''],
  ['', 'letterbox', ''],
];

/** A person with a work address, whose name is split at its last blank. */
export function person(name: string, address: string, more: Card = {}): Card {
  // "Anna Maria Berg" gives "Anna Maria" and "Berg"; a single word becomes the surname. A name
  // with a line break doesn't match and leaves both parts empty.
  const [, firstName = '', surName = ''] = /^(.*?) ?(\S*)$/.exec(name) ?? [];
  // An empty address gives an empty list rather than an entry without an address.
  const emailAddresses: Card['emailAddresses'] = address ? [{ address, type: 'EmailWork', preferred: true }] : [];
  return { commonName: name, firstName, surName, emailAddresses, ...more };
}

/** Any number of people with varied names and an address of their own each; the same ones for the same `seed`. */
export function madeUpContacts(count: number, seed: string): Card[] {
  const random = new Random(seed);
  // How often each mailbox has been given out at its host, within this one call.
  const taken = new Map<string, number>();
  const phone = (start: string) =>
    `+47 ${start} ${random.between(10, 99)} ${random.between(10, 99)} ${random.between(10, 99)}`;
  return Array.from({ length: count }, () => {
    const name = `${random.pick(FIRST_NAMES)} ${random.pick(SURNAMES)}`;
    const [companyName, host, profession] = random.pick(COMPANIES);
    // "Quentin O’Brien" becomes "quentin.obrien". Each `replace` changes only the first match,
    // which is enough because no listed name contains a blank or a second apostrophe.
    const mailbox = latinize(name).toLowerCase().replace(' ', '.').replace('’', '');
    // The first holder gets no digit, the second a 1, the third a 2. The host is part of the key,
    // so the same name at another company starts anew.
    const namesakes = taken.get(`${mailbox}@${host}`) ?? 0;
    taken.set(`${mailbox}@${host}`, namesakes + 1);
    const phoneNumbers: Card['phoneNumbers'] = [{ type: 'TypeMobile', number: phone('90') }];
    // Draws numbers only for people with a company, so emptying a company name also changes the
    // people drawn afterwards.
    if (companyName) phoneNumbers.push({ type: 'TypeWorkVoice', number: phone('55') });
    return person(name, `${mailbox}${namesakes || ''}@${host}.example`, { companyName, profession, phoneNumbers });
  });
}
