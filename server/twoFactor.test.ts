/*
 * Checks the second step of a login: the password alone gives a session that stays shut until a
 * one-time code is accepted. One test takes a user who is already enrolled, the other enrols one
 * and then uses up the attempts. Each has its own user, since wrong codes are counted on the
 * server they share.
 */
import { afterAll, expect, test } from 'vitest';
import { APPLICATION } from '../app/pages.ts';
import { PASSWORD } from './data/people.ts';
import { startServer } from './start.ts';
import { TestClient } from './testClient.ts';
import { codeAt } from './world/oneTimeCode.ts';

const now = Date.parse('2026-03-02T09:00:00Z');
/**
 * The clock runs on from this moment, for which the enrolment below computes its code.
 */
const server = await startServer({ now });
afterAll(() => server.stop());

const loginAsDesktop = (user: string) => TestClient.login(server, user, PASSWORD, APPLICATION);

async function currentCode(user: string): Promise<string> {
  const options = { method: 'POST', headers: { 'X-Test': '1' }, body: JSON.stringify({ user }) };
  return (await (await fetch(`${server.origin}/test/code`, options)).json()).code;
}

test("the desktop program's session opens nothing until the code is right", async () => {
  const oskar = await loginAsDesktop('code');
  const startRecord = async () =>
    (await fetch(`${server.origin}/webmail/bootstrap`, { headers: { Cookie: oskar.cookie } })).json();
  await expect(oskar.call('Session.whoAmI', {})).rejects.toMatchObject({ code: -32001 });
  expect(await startRecord()).toHaveProperty('error');
  expect(await oskar.call('Session.setupUserTwoFA', {})).not.toHaveProperty('secretKey');

  // A wrong code is a normal result with a count, not an error, so the call resolves.
  const wrong = await oskar.call('Session.authenticateUserTwoFA', { token: 'abcdef' });
  expect(wrong).toEqual({ status: 'TFAAInvalidTokenError', noOfAttempts: 1 });
  await expect(oskar.call('Session.whoAmI', {})).rejects.toMatchObject({ code: -32001 });

  await oskar.call('Session.authenticateUserTwoFA', { token: await currentCode('code') });
  expect(await startRecord()).toHaveProperty('userDetails.fullName', 'Oskar Lund');
});

test('the first code completes the enrolment, and three wrong ones make the user wait', async () => {
  const petra = await loginAsDesktop('enrol');
  const { secretKey = '' } = await petra.call('Session.setupUserTwoFA', {});
  await petra.call('Session.submitUserTwoFA', { token: codeAt(secretKey, now), primaryEMailAddress: '' });
  // Passes by not throwing: the enrolment code has opened this session as well.
  await petra.call('Session.whoAmI', {});
  expect(await petra.call('Session.recoverUserTwoFASecret', {})).toEqual({ status: 'TFARNoPrimaryEmailError' });

  const again = await loginAsDesktop('enrol');
  // Sent one after the other, so that all three failures are counted before the right code, which
  // is then turned away too.
  for (const token of ['a', 'b', 'c']) await again.call('Session.authenticateUserTwoFA', { token });
  const right = await again.call('Session.authenticateUserTwoFA', { token: await currentCode('enrol') });
  expect(right.status).toBe('TFAAMustWaitError');
});
