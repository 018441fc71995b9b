/*
 * Checks, without a dialog, the functions that find where an error arose and shorten its address
 * and call stack. The page's address is passed in, so a web page and a local file can both be
 * tried from any test page. The tables pair an input with the exact result.
 */
import { expect, test } from 'vitest';
import { t_getErrorInfo } from './errorOrigin.ts';
import { t_formatUrl, t_reformatCallstack } from './errorSource.ts';

const WEB = new URL('https://mail.example:8443/webmail/');
/**
 * Has an empty host, so the directory `/opt/app` is cut from addresses instead.
 */
const FILE = new URL('file:///opt/app/index.html');

test.each<[name: string, members: object, place: string | undefined]>([
  ['a named function', { stack: 'Error: x\n    at Mail.open (https://h:1/a.js:3:7)' }, 'https://h:1/a.js 3 7'],
  ['an anonymous one', { stack: 'Error: x\n    at https://h/a.js:3:7\n    at b (b.js:9:9)' }, 'https://h/a.js 3 7'],
  ['an async one', { stack: 'Error: x\n    at async https://h/a.js:3:7' }, 'https://h/a.js 3 7'],
  ['a call of the engine', { stack: 'Error: x\n    at JSON.parse (<anonymous>)\n    at f (a.js:3:7)' }, 'a.js 3 7'],
  ['a long message', { stack: 'Error: x\nsee (b.js:1:1)\nmore\n    at f (a.js:3:7)' }, 'a.js 3 7'],
  ['no file near the top', { stack: 'Error\n    at a (native)\n    at b (native)\n    at f (a.js:3:7)' }, undefined],
  ['Firefox', { stack: 'f@b.js:1:1', fileName: 'a.js', lineNumber: 3, columnNumber: 7 }, 'a.js 3 7'],
  ['Safari', { stack: 'f@b.js:1:1', sourceURL: 'a.js', line: 3, colno: 7 }, 'a.js 3 7'],
])('the origin of an error: %s', (_name, members, place) => {
  // Replaces the real stack. A `lineNumber` or `line` member keeps the stack from being parsed, so
  // b.js is ignored for Firefox and Safari.
  const origin = t_getErrorInfo(Object.assign(new Error('x'), members));
  expect(origin && `${origin.t_fileName} ${origin.t_lineNumber} ${origin.t_columnNumber}`).toBe(place);
});

test.each<[message: string, url: string, line: number, shown: string | undefined, page?: URL]>([
  ['x', 'HTTPS://mail.example:8443/webmail/a.js?v=1', 1, '/webmail/a.js?v=1'],
  ['x', 'https://other.example/a.js', 1, 'other.example/a.js'],
  ['x', 'file:///opt/app/js/a.js', 1, '/js/a.js', FILE],
  ['x', 'chrome-extension://abc/a.js', 1, undefined],
  ['Script error.', '', 0, undefined],
  ['Script error.', '', 5, ''],
  ['uplListener is missing', '', 1, undefined],
  ['uplListener\nis missing', '', 1, ''],
  ['Uncaught Error: Error connecting to extension null', 'runtime', 1, undefined],
  ['Uncaught Error: Error connecting to extension null', 'a.js', 1, 'a.js'],
  ['ResizeObserver loop completed with undelivered notifications.', WEB.href, 0, undefined],
])('"%s" in "%s", line %i, is reported as from %j', (message, url, line, shown, page = WEB) => {
  expect(t_formatUrl(message, url, line, page)).toBe(shown);
});

test.each([
  ['at f (https://mail.example:8443/webmail/a.js?v=1.2:3:7)', 'at f (/webmail/a.js:3:7)', WEB],
  ['f([object Object],&quot;a&quot;)@http://h/web/lib2/a.js:3\\r\\ng', 'f(object,"a")@a.js:3\ng', WEB],
  ['at f (file:///opt/app/a.js:3:7)', 'at f (/a.js:3:7)', FILE],
])('the call stack %s is sent as %j', (stack, sent, page) => {
  expect(t_reformatCallstack(stack, page)).toBe(sent);
});
