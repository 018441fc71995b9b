/*
 * Feeds errors to the reporter in a real browser page and reads the result from the form that its
 * dialog would send. A report appears in an iframe of the page, or in a window when the page is
 * too small, and an iframe plays that window too, so one set of helpers serves both. A test must
 * close what it opened, because the reporter drops further errors while a report is open and the
 * helpers take the first iframe they find.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebAssist } from './WebAssist.ts';

const hookBefore = window.onerror;
let reporter: WebAssist;

const dialog = () => document.querySelector('iframe')?.contentDocument ?? undefined;
/**
 * The values come back as strings, so a speed of -1 reads '-1'. Without a dialog the result is an
 * empty object.
 */
const sent = (page = dialog()) => Object.fromEntries(new FormData(page?.forms[0]));
const press = (id: string, page = dialog()) => page?.getElementById(id)?.click();
const fail = (message = 'x', error?: unknown) => reporter.t_onErrorHandler(message, 'a.js', 3, 1, error);

function setBody(width: number, height: number): void {
  vi.spyOn(document.body, 'clientWidth', 'get').mockReturnValue(width);
  vi.spyOn(document.body, 'clientHeight', 'get').mockReturnValue(height);
}

beforeEach(() => {
  // The smallest size that still gets the iframe; one pixel less in either direction gets a
  // window.
  setBody(460, 380);
  reporter = new WebAssist();
  reporter.t_init({ t_productName: 'Quorvel', t_module: 'Test' });
});
afterEach(() => {
  press('cancel');
  // `t_init` has put the reporter's handler here, and without this it would also catch errors
  // after the test.
  window.onerror = hookBefore;
  vi.restoreAllMocks();
});

test('one report shows at a time, and an external error stands before the call stack of the next', () => {
  fail('"><b>first');
  fail('second');
  // The scheme is neither http, https nor file, so the address is kept for the next report, even
  // while a dialog is open, and `reportsCount` doesn't rise.
  reporter.t_onErrorHandler('foreign', 'moz-extension://a/b.js', 1);
  expect(sent()).toMatchObject({ errorMessage: '"><b>first', customAppData: '{"reportsCount":1}' });
  expect(dialog()?.querySelector('#switchOffText')?.checkVisibility()).toBe(true);
  expect(dialog()?.querySelector('#switchOffContainer')?.checkVisibility()).toBe(false);
  press('cancel');
  expect(document.querySelector('#webAssist, #webAssistMask')).toBeNull();

  // A preset stack wins over the one of the error passed to the hook, and is used up by that call.
  reporter.t_callStack = 'preset';
  fail('third', new Error());
  expect(sent().callStack).toMatch(/^External error: moz-extension:\/\/a\/b.js \(RunTime \d+\)\r?\npreset$/);
  expect(dialog()?.querySelector<HTMLTextAreaElement>('#detailInfo')?.value).toMatch(
    /^Product name: Quorvel\n.*\npreset\nCustom data:{"reportsCount":2}$/s,
  );
});

test.each([
  ['with the error', 'anything', true, 'own.js'],
  ['with its message alone', 'Uncaught TypeError: broken', false, 'own.js'],
  ['with another message', 'unrelated', false, 'a.js'],
])('an exception that is raised again keeps its place when the hook is called %s', (_how, message, hasError, url) => {
  const caught = Object.assign(new TypeError('broken'), { stack: 'TypeError: broken\n    at own.js:7:1' });
  // Besides returning the new exception, this stores its origin in the reporter, which is all the
  // second case has to go by.
  const raised = reporter.buildException(caught);
  fail(message, hasError ? raised : undefined);
  expect(sent().url).toBe(url);
});

const unparsable = Object.assign(new SyntaxError('bad'), {
  stack: 'SyntaxError: bad\n    at JSON.parse (<anonymous>)\n    at own.js:7:1',
});

test.each([
  ['names the script of its call stack', unparsable, { url: 'own.js', line: '7' }],
  [
    'has no call stack, and still a message',
    new DOMException('denied', 'NotAllowedError'),
    { errorMessage: 'Uncaught NotAllowedError: denied', url: location.pathname + location.search },
  ],
])('an error that the browser lays to the page itself %s', (_what, error, expected) => {
  reporter.t_onErrorHandler('Uncaught ', `${location.href.split('#')[0]}#mailto:ben`, 1, 1, error);
  expect(sent()).toMatchObject(expected);
});

test('what the host fails to tell is unknown', () => {
  const failing = () => expect.fail();
  Object.assign(reporter, { t_getActiveDialog: failing, t_getBrowserSpeed: failing });
  reporter.t_setAppCallback(() => {
    // The object now contains itself, so `JSON.stringify` throws and the custom data become
    // "unknown". The callback's own failure after that doesn't stop the report.
    reporter.t_setCustomProperty('circle', reporter.t_customAppData);
    failing();
  });
  fail();
  expect(sent()).toMatchObject({ activeDialogId: 'unknown', browserSpeed: '-1', customAppData: 'unknown' });
});

test.each([
  [459, 380],
  [460, 379],
])('a page of %i by %i gets a window, and is ready again when that is blocked or closed', (width, height) => {
  setBody(width, height);
  const popup = document.documentElement.appendChild(document.createElement('iframe'));
  // The first call acts as a blocked window, the second hands out the iframe. The blocked report
  // isn't kept: only 'shown' appears.
  vi.spyOn(window, 'open').mockReturnValueOnce(null).mockReturnValueOnce(popup.contentWindow);
  fail('blocked');
  fail('shown');
  expect([sent().errorMessage, document.getElementById('webAssist'), reporter.t_isActive]).toEqual([
    'shown',
    null,
    true,
  ]);
  popup.remove();
  expect(reporter.t_isActive).toBe(false);
});

test.each([
  ['/report/', 0],
  ['https://far.example/report/', 1],
])('a window sends its form to %s, or has it fetched where no form may go (%i)', async (address, fetches) => {
  setBody(1, 1);
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
  const popup = document.documentElement.appendChild(document.createElement('iframe'));
  vi.spyOn(window, 'open').mockReturnValue(popup.contentWindow);
  fail();
  const form = popup.contentDocument?.forms[0] as HTMLFormElement;
  form.action = new URL(address, location.href).href;
  // Stays undefined if no submit event comes, so the case with 0 fetches can't pass just because
  // nothing was sent.
  let isFetched: boolean | undefined;
  popup.contentWindow?.addEventListener('submit', (event) => {
    // The event reaches the window after the elements below it, so this tells what the dialog has
    // decided.
    isFetched = event.defaultPrevented;
    event.preventDefault(); // the test stays here
  });
  press('send', popup.contentDocument ?? undefined);
  await vi.waitFor(() => expect(fetched).toHaveBeenCalledTimes(fetches));
  expect(isFetched).toBe(fetches === 1);
  popup.remove();
});

test('the switch-off takes the token of the moment, and ends reports at once', async () => {
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValue(Response.json({ result: {} }));
  let token = 'old';
  reporter.t_afterLoad({ t_isSwitchOffPossible: true, t_switchOffUrl: '/api/', t_token: () => token });
  token = 'new';
  const isStored = reporter.t_switchOff();
  // Runs before the answer is awaited: the hook is already replaced when `t_switchOff` makes its
  // request.
  window.onerror?.('x', 'a.js', 1);
  expect([reporter.t_isActive, await isStored]).toEqual([false, true]);
  expect(fetched.mock.calls).toMatchObject([['/api/', { headers: { 'X-Token': 'new' } }]]);
});
