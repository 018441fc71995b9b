/*
 * Checks what the user gets to see when server errors reach `MsgImpl`. The title and the lines are
 * read back from the box's own element, so normalizing, translating and shortening are tested
 * together. Each test has a new box under a fake clock, which lets the timed closing be tested
 * without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CallErrors } from '../../api/calls/types.ts';
import { appInterface } from '../start/AppInterface.ts';
import { MsgImpl } from './Msg.ts';

let box: MsgImpl;
beforeEach(() => {
  vi.useFakeTimers();
  box = new MsgImpl();
});
afterEach(() => {
  box.destroy();
  vi.useRealTimers();
});

const seen = () => ({
  title: box.header.title,
  lines: box.el.querySelector('.msgText')?.textContent?.split('\n'),
});

const error = (message: string, ...positionalParameters: string[]) => ({
  inputIndex: 0,
  code: 1000,
  message,
  messageParameters: { positionalParameters, plurality: 1 },
});
/**
 * The texts count from 1, so `errors(2)` followed by `errors(3)` repeats "Fault 1" and "Fault 2":
 * five items, but three lines.
 */
const errors = (count: number) => Array.from({ length: count }, (_, n) => error(`Fault ${n + 1}`));

// Up to four texts are listed in full. With five, the first two stay and the other 5 - 2 = 3 are
// counted in the last line.
test.each<[string, CallErrors, string[]]>([
  [
    'one call',
    { code: 1, message: 'No %1', data: { messageParameters: { positionalParameters: ['<b>'] } } },
    ['No <b>'],
  ],
  ['four items', errors(4), ['Fault 1', 'Fault 2', 'Fault 3', 'Fault 4']],
  ['items that say the same', [...errors(2), ...errors(3)], ['Fault 1', 'Fault 2', 'Fault 3']],
  ['five items', errors(5), ['Fault 1', 'Fault 2', 'There are another 3 error messages!']],
])('errors of %s are told', (_what, list, lines) => {
  box.serverErrors(list);
  expect(seen()).toEqual({ title: 'Server error', lines });
});

test.each([-1, -32002, -32003])('an outage (%i) is told for five seconds', (code) => {
  const answered = vi.fn();
  box.serverErrors({ code, message: 'Please check your Internet connection' }, answered);
  expect(seen()).toEqual({ title: 'Server is not responding', lines: ['Please check your Internet connection'] });
  vi.advanceTimersByTime(5000);
  expect([box.isVisible(), answered.mock.calls[0][0]]).toEqual([false, 'close']);
});

test('a host may show errors in its own way', () => {
  const before = appInterface.serverErrors;
  const shown = vi.fn();
  appInterface.serverErrors = shown;
  box.serverErrors(errors(1), undefined, undefined, 'Deleting');
  // `appInterface` is shared by the whole module, so the old hook is put back before the
  // assertion, which may throw.
  appInterface.serverErrors = before;
  expect([box.isVisible(), shown.mock.calls[0][0].args]).toEqual([
    false,
    [errors(1), undefined, undefined, 'Deleting'],
  ]);
});
