import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Person } from '../world/account.ts';

export const DOMAIN = 'north.example';

/** The same for all users; the server prints it at its start. */
export const PASSWORD = 'northern-lights';

/**
 * North, a studio of architects and gardeners by the sea. The first ones have mailboxes made for a purpose; the others
 * are the people one meets in mails, meetings and lists.
 */
const NAMES: [login: string, fullName: string, ...otherAddresses: string[]][] = [
  ['anna.berg', 'Anna Berg', 'A.Berg@North.example'],
  ['ben.ortiz', 'Ben Ortiz'],
  ['clara.novak', 'Clara Novák'],
  ['mail', ''], // no name: the login name shows
  ['big', 'Victor Lindgren'],
  ['empty', 'Nora Hall'],
  ['code', 'Oskar Lund'],
  ['enrol', 'Petra Vogel'],
  ['denied', 'Tom Becker'],
  ['lang-en', 'Emily Clarke'],
  ['lang-fr', 'Élodie Marchand'],
  ['lang-cs', 'Jana Dvořáková'],
  ['lang-pl', 'Paweł Zieliński'],
  ['lang-ru', 'Ирина Соколова'],
  ['lang-hr', 'Marija Kovač'],
  ['lang-ja', '佐藤 美咲'],
  ['anna.bergstrom', 'Anna Bergström'], // begins like Anna's own login name
  ['martin.svensson', 'Martin Svensson'],
  ['m.svensson', 'Martin Svensson'], // two people of one name
  ['tove.holm', 'Tove Holm'],
  ['aisha.rahman', 'Aisha Rahman'],
  ['luca.ferri', 'Luca Ferri'],
  ['ines.duarte', 'Inês Duarte'],
  ['jonas.weber', 'Jonas Weber'],
  ['mei.tanaka', 'Mei Tanaka'],
  ['samuel.okafor', 'Samuel Okafor'],
  ['freya.lindqvist', 'Freya Lindqvist'],
  ['david.cohen', 'David Cohen'],
  ['zsofia.kiss', 'Zsófia Kiss'],
  ['henrik.dahl', 'Henrik Dahl'],
  ['priya.nair', 'Priya Nair'],
  ['olivia.grant', 'Olivia Grant'],
  ['mateo.silva', 'Mateo Silva'],
  ['karin.ek', 'Karin Ek'],
  ['pavel.horak', 'Pavel Horák'],
  ['ruth.adler', 'Ruth Adler'],
  ['promo', 'Sofia Wendt'], // is offered the assistant, and doesn't have it
];

export const PEOPLE: Person[] = NAMES.map(([login, fullName, ...others]) => {
  const address = `${login}@${DOMAIN}`;
  return { login, fullName, emails: [login === 'tove.holm' ? address.toUpperCase() : address, ...others] };
});

export const GROUPS: ReadonlyMap<string, ReadonlySet<string>> = new Map([
  ['library-team', new Set(['anna.berg', 'ben.ortiz', 'aisha.rahman', 'luca.ferri', 'samuel.okafor', 'karin.ek'])],
  ['gardeners', new Set(['freya.lindqvist', 'ines.duarte', 'mateo.silva', 'tove.holm'])],
  ['everyone', new Set(NAMES.map(([login]) => login))],
]);

export const DIRECTORY: ApiRecord<'Principal'>[] = [
  { id: 'library-team', type: 'ptGroup', displayName: 'Library team', mailAddress: `library-team@${DOMAIN}` },
  { id: 'gardeners', type: 'ptGroup', displayName: 'Gardeners', mailAddress: `gardeners@${DOMAIN}` },
  { id: 'everyone', type: 'ptGroup', displayName: 'Everyone at North', mailAddress: `everyone@${DOMAIN}` },
  { id: DOMAIN, type: 'ptDomain', displayName: DOMAIN, mailAddress: DOMAIN },
  { id: 'site.north.example', type: 'ptDomain', displayName: 'site.north.example', mailAddress: 'site.north.example' },
];

/** Rooms and things that can be booked; two rooms share a name, one on each floor. */
export const ROOMS: { user: string; name: string; isThing?: boolean }[] = [
  { user: 'room-lighthouse', name: 'Lighthouse' },
  { user: 'room-harbour', name: 'Harbour' },
  { user: 'room-greenhouse', name: 'Greenhouse' },
  { user: 'room-workshop', name: 'Workshop' },
  { user: 'room-quiet-1', name: 'Quiet room' },
  { user: 'room-quiet-2', name: 'Quiet room' },
  { user: 'cargo-bike', name: 'Cargo bike', isThing: true },
];

/** The users for trying out languages have Anna's data, too. */
export const isAnna = (login: string) => login === 'anna.berg' || login.startsWith('lang-');

/** A colleague of the studio as an address in a mail. */
export function colleague(login: string): ApiRecord<'Email'> {
  const person = PEOPLE.find((one) => one.login === login);
  if (!person) throw new Error(`Nobody here is called ${login}.`);
  return { name: person.fullName, address: person.emails[0] };
}
