/*
 * Drives a `Handshake` through loading, sign-in, errors, recovery and logout on fake timers,
 * without a real frame. `enter` supplies a fake frame that logs each load, blank and posted
 * message in `done`, and a session whose token can be withdrawn. The tests play the application
 * through `say` and the frame's load events, let time pass with `seconds`, and compare the log.
 * The last test covers the user record that is sent along with the token.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { constants } from '../frame/start/constants.ts';
import { Handshake } from './Handshake.ts';
import { userRecord } from './userRecord.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The async variant lets promise callbacks run between timers, which `#sendAuth` needs when it
 * waits for a token.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);

/** A module that has just been entered; `done` lists what was done to its frame. */
function enter() {
  const done: string[] = [];
  const session = {
    hasToken: true,
    // Reads `hasToken` at each call, so a test can take the token away or give it back midway.
    getAuthInfo: () => (session.hasToken ? { token: 'secret', expiresAt: 1 } : null),
    ensureSessionToken: vi.fn(async () => null),
  };
  const refreshLabelsAfterChange = vi.fn();
  const frame = {
    load: () => done.push('load'),
    blank: () => done.push('blank'),
    post: (message: object) => done.push(String(Reflect.get(message, 'type')).replace('OSTREL_', '')),
  };
  const handshake = new Handshake(frame, { session, refreshLabelsAfterChange });
  const say = (type: string, more = {}) => handshake.receive({ type: `OSTREL_${type}`, ...more });
  // READY comes before the load event, an order that the handshake must accept. With a token at
  // hand AUTH is posted at once, so no waiting is needed here.
  const signIn = () => {
    say('READY');
    handshake.frameLoaded();
    say('AUTH_ACK', { success: true });
  };
  const count = (deed: string) => done.filter((one) => one === deed).length;
  handshake.reloadWithAuth();
  return { handshake, done, session, say, signIn, count, refreshLabelsAfterChange };
}
type Module = ReturnType<typeof enter>;

/**
 * The seventh retry, at 7 × 3 = 21 s, reloads the silent frame. The second load event then makes
 * the final text that of a page that loads but never answers.
 */
const loadsTwice = async ({ handshake }: Module) => {
  handshake.frameLoaded();
  await seconds(21);
  handshake.frameLoaded();
};

// `wait` counts from the end of `act`. Retries come every 3 s and the 16th gives up, hence 48 s,
// or 27 s after the 21 s of `loadsTwice`; a frame that never loads fails earlier, at its 30 s
// limit. READY sends one AUTH and the 15 retries one each, which makes 16.
test.each<[string, (module: Module) => unknown, wait: number, text: RegExp, loads: number, auths: number]>([
  ['never loads', () => undefined, 30, /taking too long/, 1, 0],
  ['stays silent', loadsTwice, 27, /not authorized/, 2, 0],
  ['stays silent and then no longer loads', ({ handshake }) => handshake.frameLoaded(), 48, /Unable to connect/, 2, 0],
  ['never acknowledges', ({ say }) => say('READY'), 48, /Unable to authenticate/, 1, 16],
  [
    'acknowledges with a text',
    ({ say }) => [say('READY'), say('AUTH_ACK', { success: 'no' })],
    48,
    /to authenticate/,
    1,
    16,
  ],
  ['fails to load', ({ handshake }) => handshake.frameFailed(), 0, /Unable to load/, 1, 0],
  ['reports an error', ({ say }) => say('ERROR', { message: 'Closed' }), 0, /^Closed$/, 1, 0],
  ['reports an error that is no text', ({ say }) => say('ERROR', { message: {} }), 0, /An error occurred/, 1, 0],
])('a frame that %s ends in its own text, and recovers', async (_, act, wait, text, loads, auths) => {
  const module = enter();
  const { count, handshake, signIn } = module;
  await act(module);
  if (wait > 0) {
    // One second earlier there must be no error yet, which pins the limit from both sides.
    await seconds(wait - 1);
    expect(handshake.error).toBeUndefined();
    await seconds(1);
  }
  expect([handshake.error, count('load'), count('AUTH')]).toEqual([expect.stringMatching(text), loads, auths]);
  // The first recovery reload comes 15 s after the error. Signing in then clears the error and
  // stops the timers, so ten more minutes add no load.
  await seconds(15);
  signIn();
  await seconds(600);
  expect([handshake.error, count('load')]).toEqual([undefined, loads + 1]);
});

// Only the first error sets the recovery count to 0. Later ones find an error already showing, so
// the 20 rounds give the first load and 8 reloads, and the restart makes 10.
test('the recovery gives up after eight reloads, however many errors come; "Try Again" begins anew', async () => {
  const { count, handshake, say } = enter();
  for (let round = 0; round < 20; round++) {
    say('ERROR');
    await seconds(15);
  }
  expect(count('load')).toBe(1 + 8);
  handshake.restart();
  expect([handshake.error, count('load')]).toEqual([undefined, 10]);
});

// The second visit finds the frame not loaded yet and does nothing; the third finds it
// acknowledged and only sends the token again.
test('a further visit waits for a running load, and signs a running application in without a reload', async () => {
  const { done, handshake, signIn } = enter();
  handshake.reloadWithAuth();
  signIn();
  await seconds(100);
  handshake.reloadWithAuth();
  expect(done).toEqual(['load', 'AUTH', 'AUTH']);
});

// READY asks for a token once and the retry at 3 s once more; the retry at 6 s finds one and sends
// it.
test('without a token nothing is sent, and each retry asks for one once', async () => {
  const { count, say, session } = enter();
  session.hasToken = false;
  say('READY');
  await seconds(3);
  expect([count('AUTH'), session.ensureSessionToken.mock.calls.length]).toEqual([0, 2]);
  session.hasToken = true;
  await seconds(3);
  expect(count('AUTH')).toBe(1);
});

// The logout waits 500 ms for its acknowledgement, so one second is past that wait. A visit
// cancels the pending blanking, which would otherwise wipe the newly loaded application.
test.each<[string, (module: Module) => unknown, string[]]>([
  ['is blanked at its acknowledgement', ({ say }) => say('LOGOUT_ACK'), ['blank']],
  ['is blanked once, also when that comes late', ({ say }) => seconds(1).then(() => say('LOGOUT_ACK')), ['blank']],
  ['gets no token any more', ({ say }) => [say('READY'), say('AUTH_REQUIRED')], []],
  [
    'is loaded anew by a visit during the wait',
    ({ handshake }) => [handshake.reloadWithAuth(), vi.advanceTimersByTime(1000)],
    ['load'],
  ],
])('after the logout the application %s', async (_, act, expected) => {
  const module = enter();
  module.signIn();
  module.handshake.resetForLogout();
  await act(module);
  expect(module.done).toEqual(['load', 'AUTH', 'LOGOUT', ...expected]);
});

test('messages and members of the wrong type are ignored', () => {
  const { done, handshake, refreshLabelsAfterChange, say } = enter();
  for (const message of [null, 'OSTREL_READY', {}, { type: ['OSTREL_READY'] }]) handshake.receive(message);
  say('DRAFT_SENT', { messageId: { a: 1 }, fullMessageId: '<a>' });
  expect([done, refreshLabelsAfterChange.mock.calls]).toEqual([['load'], [[{ messageId: '', fullMessageId: '<a>' }]]]);
});

// The first word becomes the first name and the rest the last name; a blank name falls back to the
// login name.
test.each([
  [' Anna  Maria Berg ', 'Anna', 'Maria Berg'],
  ['  ', 'anna', ''],
])('the name %j is split for the application', (fullName, first_name, last_name) => {
  const record = userRecord({ ...constants, fullName, loginName: 'anna', userEmails: ['a@x.org'] });
  expect(record).toEqual({ email: 'a@x.org', first_name, last_name, user_id: 'a@x.org' });
});
