/*
 * Checks what guards certificates, encrypted mails and the sign-in. Ordinary clients log in over
 * the plain address, while `as` runs a call in a session that counts as encrypted, and much of
 * what is tested is the difference between the two. The server is shared and reset after each
 * test, so each test logs in anew and opens the stores it needs.
 */
import { afterAll, afterEach, describe, expect, test } from 'vitest';
import type { ApiRecord, MethodName, Params, Result } from '../app/web/webmail/api/catalogue/shape.ts';
import { PASSWORD } from './data/people.ts';
import { startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

const server = await startServer();
afterEach(() => side(server, 'reset'));
afterAll(() => server.stop());

const NEW_PASSWORD = 'Quay-7-lights';
const login = (user: string, password?: string) => TestClient.login(server, user, password);
const statusOf = async (client: TestClient) => (await client.call('Certificates.getStatus', {})).status;
const refusal = (code: number) => ({ code });
/** A session that counts as one over the encrypted address. */
const as = <M extends MethodName>(user: string, method: M, params: Params<M>): Promise<Result<M>> =>
  side(server, 'as', { user, method, params });

describe('the certificate store', () => {
  test('is open for one session only, and checks the password of each editing', async () => {
    const [one, other] = [await login('anna.berg'), await login('anna.berg')];
    await one.call('Certificates.open', { password: PASSWORD });
    expect([await statusOf(one), await statusOf(other)]).toEqual(['Opened', 'Closed']);
    await expect(one.call('Certificates.openEdit', { password: '' })).rejects.toMatchObject(refusal(1000));
    // An open store is enough for reading but not for changing. Since `openEdit` was refused just
    // before, the removal is refused too.
    await expect(one.call('Certificates.remove', { id: 'certificate-seal' })).rejects.toMatchObject(refusal(1003));
    await expect(other.call('Certificates.get', {})).rejects.toMatchObject(refusal(1003));
  });

  test('that goes by a changed login password opens with the old one, once', async () => {
    await (await login('ben.ortiz')).call('Session.setPassword', {
      currentPassword: PASSWORD,
      newPassword: NEW_PASSWORD,
    });
    const ben = await login('ben.ortiz', NEW_PASSWORD);
    // After the change neither password opens the store: it is still locked with the old one,
    // which only the call made for this purpose accepts.
    for (const password of [PASSWORD, NEW_PASSWORD]) {
      await expect(ben.call('Certificates.open', { password })).rejects.toMatchObject(refusal(1000));
    }
    expect(await statusOf(ben)).toBe('FailedToOpen');
    await ben.call('Certificates.openWithOldLoginPassword', { oldPassword: PASSWORD });
    // A fresh session finds the store open without any further call, so giving the old password
    // once has settled it for good.
    expect(await statusOf(await login('ben.ortiz', NEW_PASSWORD))).toBe('Opened');
  });
});

describe('an encrypted mail', () => {
  // Sends from Anna to Ben and returns the first error, or undefined if the mail went out. `more`
  // is spread last, so a test can replace any field.
  async function sendToBen(more: ApiRecord<'Mail'> = {}) {
    const { list } = await as('anna.berg', 'Contacts.getFromCache', { folderIds: [] });
    // The contact's id serves twice: it ties the recipient to the contact, and as an attachment it
    // adds a file whose reading can be tested as well.
    const contactId = list.find(({ commonName }) => commonName === 'Ben Ortiz')?.id;
    const mail: ApiRecord<'Mail'> = {
      subject: 'Plan',
      to: [{ address: 'ben.ortiz@north.example', contactId }],
      displayableParts: [{ contentType: 'ctTextPlain', content: 'swordfish' }],
      attachments: [{ id: contactId }],
      encrypt: true,
      send: true,
      ...more,
    };
    return (await as('anna.berg', 'Mails.create', { mails: [mail] })).errors?.[0];
  }

  // The second column tells whether Anna's store is opened first. Without that, the last two rows
  // would already fail for the closed store and never reach the reason they are about.
  test.each<[string, boolean, ApiRecord<'Mail'>, RegExp]>([
    ['a closed store, also as a draft', false, { send: false }, /not opened/],
    ['a recipient without a certificate', true, { cc: [{ address: 'x@y.org' }] }, /These recipients/],
    ['a sender without one', true, { from: { address: 'a@y.org' } }, /no suitable certificate/],
  ])('is refused for %s', async (_, isOpen, more, message) => {
    if (isOpen) await as('anna.berg', 'Certificates.open', { password: PASSWORD });
    expect((await sendToBen(more))?.message).toMatch(message);
  });

  test('gives text, files and search hits only with the encrypted address, an open store and the key', async () => {
    await as('anna.berg', 'Certificates.open', { password: PASSWORD });
    expect(await sendToBen()).toBeUndefined();
    const folderIds = ['tavrostorage://folder/north.example/ben.ortiz/inbox'];
    const query = { conditions: [{ fieldName: 'FULLTEXT', comparator: 'Like', value: 'swordfish' } as const] };
    const [{ attachments = [], id = '' }] = (await as('ben.ortiz', 'Mails.get', { folderIds, query })).list;
    // Tries four ways to the content: the whole mail, its entry in a list, a search for a word of
    // it, and the attached contact. A call that throws for the attachment counts as no leak.
    const leaks = async (call: TestClient['call']) => [
      JSON.stringify(await call('Mails.getById', { ids: [id] })).includes('swordfish'),
      JSON.stringify(await call('Mails.get', { folderIds })).includes('swordfish'),
      (await call('Mails.get', { folderIds, query })).totalItems > 0,
      await call('Contacts.getFromAttachment', { id: attachments[0].id ?? '' }).then(Boolean, () => false),
    ];
    const secure: TestClient['call'] = (method, params) => as('ben.ortiz', method, params);
    const plain = await login('ben.ortiz');
    // No false among the four means that all of them work. This has to come first, since otherwise
    // the later checks for no true could pass just because nothing was ever readable.
    expect(await leaks(secure)).not.toContain(false);
    // `call` is a method, so it has to be bound to its client before it is passed on alone.
    expect(await leaks(plain.call.bind(plain))).not.toContain(true);
    expect((await plain.fetch(attachments[0].url ?? '')).status).toBe(404);
    const source = await plain.fetch(id.replace('tavrostorage://', '/webmail/api/download/source/'));
    expect(await source.text()).not.toMatch(/swordfish|c3dvcmRmaXNo/);

    // The same session loses all four ways once the store is closed, so nothing decrypted earlier
    // may be served again.
    await secure('Certificates.close', {});
    expect(await leaks(secure)).not.toContain(true);
    await secure('Certificates.openEdit', { password: PASSWORD });
    // Takes away Ben's own certificate, for which the editing has to be opened with the password
    // first. Without its key the mail stays closed.
    await secure('Certificates.remove', { id: 'certificate-ben.ortiz@north.example' });
    expect(await leaks(secure)).not.toContain(true);
  });
});

test('a setup of the second factor changes the sign-in only once it is complete', async () => {
  const anna = await login('anna.berg');
  const nextStep = async () => {
    // Posts the login form as a browser would. The token in the form and the one in the cookie
    // have the same value, and the redirect tells which step comes next.
    const body = new URLSearchParams({ dedov_username: 'anna.berg', dedov_password: PASSWORD, csrf_token: 't' });
    const init = { method: 'POST', body, headers: { Cookie: 'TOKEN_QUORVEL_WEBMAIL=t' } };
    return (await anna.fetch('/webmail/login/', init)).headers.get('Location');
  };
  await anna.call('Session.setupUserTwoFA', {});
  // The setup has begun but no code has been confirmed, so the password alone must still do.
  // Otherwise a user who breaks off here would be locked out.
  expect(await nextStep()).toBe('/webmail/');
  const { code } = await side(server, 'code', { user: 'anna.berg' });
  await anna.call('Session.submitUserTwoFA', { token: code, primaryEMailAddress: '' });
  expect(await nextStep()).toBe('/webmail/login/2fa');
});
