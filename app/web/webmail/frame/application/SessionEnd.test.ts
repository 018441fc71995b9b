/*
 * Checks where `SessionEnd` sends the page after a logout or an expired session, and that a new
 * login is asked for once at a time. The page is a plain object, so leaving and reloading are only
 * recorded.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import type { RequestOptions } from '../../api/calls/RequestInFlight.ts';
import { SessionEnd } from './SessionEnd.ts';

const reload = vi.fn();
const changeLocation = vi.fn();
const askForPassword = vi.fn();
// as much of a page as the end of a session uses
const page = {
  location: { href: 'http://x.org/webmail/', reload },
} as unknown as Window;
const request = {} as RequestOptions;
const answer = (decoded: object) => ({ decoded, stopErrorProcessing: vi.fn() }) as unknown as CallResponse;

let end: SessionEnd;
beforeEach(() => {
  vi.clearAllMocks();
  // The page is shared by the tests and leaving it clears this handler, so it is set anew each
  // time.
  page.onbeforeunload = () => 'unsaved';
  end = new SessionEnd({
    page,
    hooks: { changeLocation },
    askForPassword,
  });
});

// A relative address is resolved against the page's own. One that isn't http or https is dropped,
// and the page reloads instead.
test.each([
  [true, { result: {} }, undefined],
  [true, { result: { redirectUrl: '/bye' } }, 'http://x.org/bye'],
  [true, { result: { redirectUrl: 'javascript:alert(1)' } }, undefined],
  [false, { error: { code: -32001, data: { logoutURL: 'https://sso.org/out' } } }, 'https://sso.org/out'],
])('after a logout (%s) with %j the page goes to %s, without a question', (isLogout, decoded, address) => {
  end.callback(isLogout, answer(decoded), request);
  expect(changeLocation.mock.calls).toEqual(address ? [[page, address]] : []);
  expect(reload).toHaveBeenCalledTimes(address ? 0 : 1);
  expect(page.onbeforeunload).toBe(null);
});

test('however many requests meet the end, the user is asked once, and each of them waits', () => {
  const expired = () => answer({ error: { code: -32001 } });
  const taken = [end.callback(false, expired(), request), end.callback(false, expired(), request)];
  expect([taken, askForPassword.mock.calls.length]).toEqual([[true, true], 1]);
  // The second argument is the `done` callback. Until it is called, further expired requests are
  // taken over without another question; afterwards the next one asks again, which makes two.
  const [[, done]] = askForPassword.mock.calls;
  done();
  end.callback(false, expired(), request);
  expect(askForPassword).toHaveBeenCalledTimes(2);
});
