/*
 * Follows one phone call through the API in a single test: dialling from a registered line,
 * another user's refused hang-up, status requests that wait for a change, and a logout that ends
 * the call. The steps build on each other, so their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

let server: RunningServer;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.stop());

test('a call needs a login and a registered line, serves only its user, and reports each change', async () => {
  const [anna, ben] = await Promise.all(['anna.berg', 'ben.ortiz'].map((user) => TestClient.login(server, user)));
  const dial = (extensionId: string) => anna.call('CallManager.dial', { extensionId, phoneNumber: '555' });
  const set = (telephony: object) => side(server, 'state', { user: 'anna.berg', telephony });
  await expect(dial('home')).rejects.toMatchObject({ code: 1003 });

  const { callId = '' } = await dial('desk');
  await expect(ben.call('CallManager.hangup', { callId })).rejects.toMatchObject({ code: 1002 });
  await side(server, 'clock', { advance: 5000 });
  // Not awaited yet: the status given is already the current one, so the request stays open until
  // the state is changed below.
  const held = anna.call('CallManager.getCallStatus', { callId, lastStatus: 'OcsConnected' });
  expect(await anna.call('CallManager.getCallStatus', { callId, lastStatus: 'OcsPickUp' })).toEqual({
    status: 'OcsConnected',
  });
  await set({ hangUp: true, isLoggedIn: false });
  expect(await held).toEqual({ status: 'OcsUnknown' });

  const login = anna.call('CallManager.login', { userName: 'anna.berg', password: 'guessed' });
  await expect(login).rejects.toMatchObject({ code: 1000 });
  // The failed login leaves the line logged out, so the extension that worked above is now
  // refused.
  await expect(dial('desk')).rejects.toMatchObject({ code: 4105 });
});
