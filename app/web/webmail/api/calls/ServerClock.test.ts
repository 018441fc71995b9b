/*
 * Checks what lead over the computer's clock is kept after a single answer: each row starts from a
 * known lead, sends a call at one fake time and has it answered at another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeApi } from '../api.ts';
import { FakeServer } from './FakeServer.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const NOON = Date.parse('2026-03-11T12:00Z');
const DAY = 86_400;

// The clock a day ahead allows at most 0.999 - DAY, counted from the sending, and at least -DAY -
// 0.1, counted from the reading; the known 0 is above both, so it drops to the upper bound.
test.each<[string, known: number, sent: number, written: number, read: number, lead: number, headers?: object]>([
  // in seconds; `sent` and `read` are what the computer's clock shows, `written` is the server's time in the answer
  ['a right clock', 0, 0.9, 0, 1.1, 0],
  ['an answer that was held back on its way', 0, 0, 0, 30, 0],
  ['an answer that the server gave after half a minute', 0, 0, 30, 30.1, 0],
  ['an answer that came after a sleep', 0, 0, 1, DAY, 0],
  ['a clock that is ten minutes behind', 0, -600, 0, -599.9, 599.9],
  ['a clock that is a day ahead', 0, DAY, 0, DAY + 0.1, 0.999 - DAY],
  ['what is known and can still be true', 600.2, -600, 0, -599.9, 600.2],
  ['a clock that was a day ahead, and was put right before the answer', -DAY, DAY, 0, 0.1, -0.1],
  ['a clock that was a day behind, until the next answer', DAY, -DAY, 0, 0.1, DAY],
  ['an answer without a time', 5, -600, 0, -600, 5, { Date: '' }],
  ["a hotel's page", 5, -600, 0, -600, 5, { 'Content-Type': 'text/html', Server: 'hotel' }],
])('%s', (_, known, sent, written, read, lead, headers) => {
  const server = new FakeServer();
  const { ajax, Folders } = makeApi({ http: server, cookies: { cookie: '' } });
  const at = (seconds: number) => new Date(NOON + seconds * 1000);
  ajax.serverClock.lead = known * 1000;
  // The clock must be moved before the call and again before the answer, since both moments limit
  // the lead.
  vi.setSystemTime(at(sent));
  Folders.get({ quiet: true }).catch(() => undefined);
  vi.setSystemTime(at(read));
  // A row's own headers come last, so an empty Date replaces the written one.
  server.last.end({ headers: { Date: at(written).toUTCString(), ...headers }, responseText: '{"result":null}' });
  expect(ajax.serverClock.lead).toBe(Math.round(lead * 1000));
});
