/*
 * Pins down the rules of contacts that are easy to break unnoticed: the order of the list, names,
 * how group members follow a changed address, where an office is written, and which web addresses
 * become links. The tests call the functions directly with small literal contacts. Tables hold one
 * case per row, and their titles state the rule that the row stands for.
 */
import { expect, test } from 'vitest';
import type * as api from '../api/api.ts';
import { followedMember } from '../common/people/cache/GroupRewriter.ts';
import { comparisonFor, SortKeys } from './data/contactOrder.ts';
import { ListedContact } from './data/ListedContact.ts';
import { commonNameFor, withOffice } from './form/contactValues.ts';
import { getContactName, getTitle } from './group/memberTexts.ts';
import { dragText } from './list/contactRow.ts';
import { linkTargetOf } from './view/links.ts';

/**
 * Returns common names, so each contact in a test needs one to be recognised. `toSorted` leaves
 * the input as it is, so the same array can be sorted again in the other direction.
 */
const sorted = (contacts: api.Contact[], property: string, direction: 'Asc' | 'Desc') => {
  const compare = comparisonFor({ property, direction });
  return contacts
    .toSorted((one, other) => compare(new SortKeys(one), new SortKeys(other)))
    .map((one) => one.commonName);
};

test('by name, groups come first in both directions; digits and symbols follow the letters', () => {
  const people = ['(Corner)', 'Zeller', '3rd', 'de Wit', 'Černý', 'Dahl', 'Castro'];
  const contacts = people.map((surName): api.Contact => ({ surName, commonName: surName }));
  contacts.push({ type: 'ctDistributionList', commonName: 'Team' });
  // saved from a mail: stands under the name that its row shows
  contacts.push({ commonName: 'Nia Voss', companyName: 'Acme', emailAddresses: [{ address: 'boss@x.org' }] });
  // Case and accents don't split the letters: "de Wit" follows "Dahl", and "Černý" stands between
  // "Castro" and "Dahl". The contact without a surname is placed by its common name, not by its
  // company or address.
  const expected = ['Castro', 'Černý', 'Dahl', 'de Wit', 'Nia Voss', 'Zeller', '3rd', '(Corner)'];
  expect(sorted(contacts, 'surName', 'Asc')).toEqual(['Team', ...expected]);
  // Only the people are reversed; the group stays in front.
  expect(sorted(contacts, 'surName', 'Desc')).toEqual(['Team', ...expected.toReversed()]);
});

test('a sender who was saved from a mail is dragged and forwarded under the name that the row shows', () => {
  const contact = { id: '', commonName: 'Nia Voss', emailAddresses: [{ address: 'boss@x.org' }] };
  const row = new ListedContact(contact);
  expect([dragText([row]), row.value('displayName')]).toEqual(['Nia Voss', 'Nia Voss']);
});

// In UTC, `early` is 09:00 on 1 January, while `a` (04:30 plus 5:30) and `b` are both 10:00. The
// date of `none` is written with dashes and colons, which counts as no date here. Descending order
// still puts `a` before `b`, so the tie by name isn't reversed with the dates.
test('by date, the instant counts; equal ones go by name and those without one last, in both directions', () => {
  const contacts = Object.entries({
    none: '2020-01-01T10:00:00',
    late: '20200105T100000',
    b: '20200101T100000Z',
    a: '20200101T043000-0530',
    early: '20200101T100000+0100',
  }).map(([name, createDate]) => ({ commonName: name, surName: name, createDate }));
  expect(sorted(contacts, 'createDate', 'Asc')).toEqual(['early', 'a', 'b', 'late', 'none']);
  expect(sorted(contacts, 'createDate', 'Desc')).toEqual(['late', 'a', 'b', 'early', 'none']);
});

test.each([
  ['ab', 'bc', 'bb'],
  ['ab', 'ba', 'ab'],
  ['ab', 'ac', 'ac'],
  ['ab', 'c', 'ab'],
])("when a contact's addresses %s become %s, the members a and b become %s", (before, now, expected) => {
  // Each letter stands for one address. In the first row, a is gone and the member gets b, which
  // now has its place, while b still exists and stays. In the second, both exist, so a mere change
  // of order moves nobody. In the last, two addresses have become one and neither member changes.
  const having = (letters: string) => ({ emailAddresses: [...letters].map((address) => ({ address })) });
  const followed = ['a', 'b'].map((address) => followedMember({ address }, having(now), having(before)).address);
  expect(followed.join('')).toBe(expected);
});

const home = { type: 'AddressHome', street: 'Quay' } as const;
const work = (more: api.PostalAddress): api.PostalAddress => ({ type: 'AddressWork', ...more });

// An office is the `extendedAddress` of a work address. Emptying it removes a work address that
// held nothing else, but keeps one with a P.O. box and leaves an empty string there. With two work
// addresses, the one that already has an office is written, even if it isn't the first.
test.each<[string, api.PostalAddress[], string, api.PostalAddress[]]>([
  ['gets a work address', [home], '7', [home, work({ extendedAddress: '7' })]],
  ['empties nothing else', [home], '', [home]],
  ['takes an otherwise empty address along', [work({ extendedAddress: '7' }), home], '', [home]],
  ['leaves a P.O. box', [work({ extendedAddress: '7', pobox: '1' })], '', [work({ extendedAddress: '', pobox: '1' })]],
  [
    'is written where it was read',
    [work({ zip: '1' }), work({ extendedAddress: '7' })],
    '8',
    [work({ zip: '1' }), work({ extendedAddress: '8' })],
  ],
])('the office %s', (_, addresses, office, expected) => expect(withOffice(addresses, office)).toEqual(expected));

/**
 * This common name differs from what the name parts would give, so a result shows whether the name
 * was kept or built anew.
 */
const astrid = { commonName: 'Lund, A.', firstName: 'Astrid', middleName: 'Maria', surName: 'Lund' };
const sender = { commonName: 'Max Kunde' };
// Rows list the loaded contact first, but `commonNameFor` takes the changes first. A changed
// surname rebuilds the name with the loaded parts, giving "Astrid Maria Berg", while a changed
// company keeps "Lund, A.". A title alone makes no name: it leaves "Max Kunde" as it is and gives
// an empty name where there was none.
test.each<[api.Contact, api.Contact, string]>([
  [astrid, { surName: 'Berg' }, 'Astrid Maria Berg'],
  [astrid, { companyName: 'North' }, 'Lund, A.'],
  [astrid, { firstName: '', middleName: '', surName: '' }, ''],
  [sender, { titleBefore: 'Dr.' }, 'Max Kunde'],
  [{ ...sender, titleBefore: 'Dr.' }, { surName: 'Kunde' }, 'Dr. Kunde'],
  [{ commonName: 'Dr.', titleBefore: 'Dr.' }, { titleBefore: '' }, ''],
  [{}, { titleBefore: 'Dr.', companyName: 'North' }, ''],
])('the full name of %j after %j is "%s"', (loaded, changes, name) =>
  expect(commonNameFor(changes, loaded)).toBe(name),
);

test.each([
  ['x.org/a', 'http://x.org/a'],
  ['intranet:8080/a', 'http://intranet:8080/a'],
  ['FTP://x.org', 'FTP://x.org'],
  ['  JavaScript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['data:text/html,<script>', undefined],
  ['file:///etc/passwd', undefined],
])('the web address %j leads to %s', (address, target) => expect(linkTargetOf(address)).toBe(target));

// 61 letters are cut to 57 and three dots, which makes 60. In the second case the name takes 20
// and the address 37 plus dots, so 40; the blank between them isn't counted.
test('a member in one line has 60 characters, and a tooltip where its address is cut', () => {
  const member = { name: 'n'.repeat(20), address: 'a'.repeat(50) };
  expect(getContactName({ name: 'n'.repeat(61) })).toBe(`${'n'.repeat(57)}...`);
  expect([getContactName(member), getTitle(member)]).toEqual([`${member.name} ${'a'.repeat(37)}...`, member.address]);
  expect(getTitle({ name: 'n', address: 'a' })).toBe('');
});
