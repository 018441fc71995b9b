/*
 * Checks when `OstrelApi` reports the assistant as active, which origin it accepts, and how it
 * treats repeated and late answers. The server and the user's setting are faked, so each case
 * combines the administrator's, the account's and the user's word freely. The loads must have
 * finished before the state is read, except where the test is about an answer still on its way.
 */
import { expect, test, vi } from 'vitest';
import { CallFailure } from '../../api/calls/CallFailure.ts';
import { OstrelApi } from './OstrelApi.ts';

const down = new CallFailure('Server.getOstrelSettings', { code: -1 }, false, {}, undefined, {});

function assistant(setting: unknown, user: unknown, own: unknown = null) {
  // A missing result makes the call reject, which stands for a server that can't be reached.
  const answer = (result: unknown) => vi.fn(async () => (result ? { result } : Promise.reject(down)));
  const server = { getOstrelSettings: answer(setting), getOstrelUserEnabled: answer(user) };
  const services = { server, settings: { get: () => own } };
  return { api: new OstrelApi(services as unknown as ConstructorParameters<typeof OstrelApi>[0]), server };
}

const on = { setting: { ostrelEnabled: true } };
const known = { known: true, enabled: true };

// A user's setting of null counts as not switched off; only false and 0 do that. The
// administrator's switch must be exactly true, so the text 'true' isn't enough, and it may come
// with or without the `setting` wrapper.
test.each([
  [on, known, null, true],
  [on, known, false, false],
  [on, known, 0, false],
  [on, { known: false, enabled: true }, null, false],
  [{ ostrelEnabled: true }, known, 1, true],
  [{ setting: { ostrelEnabled: 'true' } }, known, null, false],
  [undefined, known, null, false],
])("with %j, %j and the user's %j it is there: %s", async (setting, user, own, isActive) => {
  const { api } = assistant(setting, user, own);
  await Promise.all([api.loadOstrelSettings(), api.loadUserEnabled()]);
  expect(api.isOstrelActiveForUser()).toBe(isActive);
});

// At least one label must stand before the domain, and nothing may follow it. A port, a path, a
// user name or capitals are therefore refused, and the default origin stays.
test.each([
  ['https://eu-1.app.ostrel.example', true],
  ['https://ostrel.example', false],
  ['https://evilostrel.example', false],
  ['https://eu.ostrel.example.evil.example', false],
  ['https://evil.example/.ostrel.example', false],
  ['https://x@eu.ostrel.example', false],
  ['https://eu.ostrel.example:444', false],
  ['https://eu.ostrel.example/', false],
  ['https://EU.ostrel.example', false],
  ['http://eu.ostrel.example', false],
  [['https://eu.ostrel.example'], false],
])('the origin %j, which would get the token, is taken: %s', async (webOrigin, isTaken) => {
  const { api } = assistant({ setting: { ostrelEnabled: true, webOrigin } }, known);
  await api.loadOstrelSettings();
  expect(api.origin).toBe(isTaken ? webOrigin : 'https://app.ostrel.example');
});

test('one request serves all who ask; what is not final is asked again', async () => {
  const { api, server } = assistant(on, { known: false, enabled: false });
  await Promise.all([api.loadOstrelSettings(), api.loadOstrelSettings()]);
  // These calls run in turn, because concurrent ones would share a request. The user isn't known
  // yet, so the first answer isn't kept and the second call asks again.
  await api.loadUserEnabled();
  await api.loadUserEnabled();
  expect([server.getOstrelSettings, server.getOstrelUserEnabled].map((call) => call.mock.calls.length)).toEqual([1, 2]);
});

test('an answer that comes after the logout changes nothing', async () => {
  const { api } = assistant(on, known);
  const answer = api.loadUserEnabled();
  // The logout drops the pending promise before its answer is handled. The answer no longer
  // matches it, so it gives false although the server said enabled.
  api.clearAuthOnLogout();
  expect([await answer, api.isOstrelProvisionedForUser()]).toEqual([false, false]);
});
