/*
 * Tests where a contact's certificate comes from, through calls to a running server, and whether
 * written cards can be read back, directly on the two card functions. One server and one login
 * serve all tests; the reset before each test removes what the last one left, so no test may build
 * on another.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { writeCard } from './files/card.ts';
import { readCards } from './files/readCard.ts';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

type Contact = ApiRecord<'Contact'>;

let server: RunningServer;
let anna: TestClient;

beforeAll(async () => {
  server = await startServer();
  anna = await TestClient.login(server);
});
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

const ASTRID = 'astrid.lund@northhaven.example';
const INBOX = 'tavrostorage://folder/north.example/anna.berg/inbox';

const create = async (contact: Contact) =>
  (await anna.call('Contacts.create', { contacts: [contact] })).result[0].id ?? '';
/**
 * Lists the addresses that the server itself reports as certified; a contact without addresses
 * gives an empty list.
 */
const certified = async (id: string) => {
  const [{ emailAddresses = [] }] = (await anna.call('Contacts.getById', { ids: [id] })).result;
  return emailAddresses.filter(({ isValidCertificate }) => isValidCertificate).map(({ address }) => address);
};
/**
 * Finds a delivered mail by its exact subject, since its id isn't known in advance; without a
 * match the result is an empty id.
 */
async function mailCalled(subject: string) {
  const { list } = await anna.call('Mails.get', {
    folderIds: [INBOX],
    query: { fields: ['id', 'subject'], limit: -1 },
  });
  return list.find((mail) => mail.subject === subject)?.id ?? '';
}

test('a certificate comes only from a good signature, for the address that signed, and goes with that address', async () => {
  for (const kind of ['signedValid', 'signedBroken']) await side(server, 'deliver', { to: 'anna.berg', kind });
  // The first address claims a certificate but didn't sign, the second signed but claims nothing.
  // The results `[]` and `[ASTRID]` show that the claim counts for nothing and the signature
  // decides.
  const emailAddresses = [{ address: 'other@x.org', isValidCertificate: true }, { address: ASTRID }];
  const broken = await create({ emailAddresses, certSourceId: await mailCalled('Permit for the crane') });
  const id = await create({ emailAddresses, certSourceId: await mailCalled('Building permit, signed') });
  expect([await certified(broken), await certified(id)]).toEqual([[], [ASTRID]]);

  // Saves the signer's address without the flag; the certificate has to survive that.
  await anna.call('Contacts.set', { contacts: [{ id, emailAddresses: [{ address: ASTRID }] }] });
  const { cert } = await anna.call('Contacts.getCertificate', { id, email: ASTRID });
  expect(cert.subject?.commonName).toBe('Astrid Lund');
  // Now only the address that didn't sign is left, still with its claim. The certificate has to be
  // gone, both from the flags and from the call that fetches it.
  await anna.call('Contacts.set', { contacts: [{ id, emailAddresses: [emailAddresses[0]] }] });
  expect(await certified(id)).toEqual([]);
  await expect(anna.call('Contacts.getCertificate', { id, email: ASTRID })).rejects.toMatchObject({ code: 1002 });
});

test('a written card reads back, whatever its texts hold; other files are no cards', () => {
  // The texts hold semicolons, commas and a line break, which separate values and lines in a vCard
  // and so have to be escaped. The birthday is a leap day.
  const contact: Contact = {
    commonName: 'Moe; Gunnar, Jr',
    firstName: 'Gunnar',
    surName: 'Moe;Berg',
    companyName: 'Moe, Sons',
    comment: 'One\nTwo',
    birthDay: '19600229',
    emailAddresses: [{ address: 'g@x.org', type: 'EmailHome' }],
    phoneNumbers: [
      { number: '1', type: 'TypeMobile' },
      { number: '2', type: 'TypeWorkFax' },
    ],
    postalAddresses: [{ type: 'AddressWork', pobox: '7', street: 'Slipway 2, back', zip: '5004' }],
  };
  // `toMatchObject` lets the reader add fields, but the lists must agree in length and order.
  expect(readCards(writeCard(contact))).toMatchObject([contact]);
  expect(readCards(writeCard(contact) + writeCard({ commonName: 'Ann' }))).toMatchObject([
    contact,
    { commonName: 'Ann' },
  ]);
  // Empty text, plain text and a calendar give no cards, and none of them may throw.
  expect(['', 'Dear Anna', 'BEGIN:VCALENDAR\r\nEND:VCALENDAR'].flatMap(readCards)).toEqual([]);
});
