/*
 * Checks the helpers that deal with an attachment's address, type and name, above all with names
 * that a sender has chosen. The functions depend on their arguments alone, so the tests need no
 * preparation and can run in any order.
 */
import { expect, test } from 'vitest';
import { decodeAttachmentUrl, downloadUrlData, isContactCard, linkOf, withMode } from './attachmentAddress.ts';
import { attachmentIcon } from './attachmentIcons.ts';
import { mediaType } from './mediaType.ts';

/**
 * Builds an encoded word from the UTF-8 bytes of a name.
 */
const word = (name: string) => `=?UTF-8?B?${Buffer.from(name).toString('base64')}?=`;

// Slashes in a decoded name are escaped, so `../../x` stays one part of the path, and only a name
// of nothing but one or two dots becomes `_`. In the last row `=23` and `=3F` decode to `#` and
// `?`, which must be escaped again or they would end the path.
test.each([
  ['/a/1/plan.pdf?x=1', '/a/1/plan.pdf?x=1'],
  [`/a/1/${word('Été.txt')}?x=1`, '/a/1/%C3%89t%C3%A9.txt?x=1'],
  // the encoded form holds a "/" itself
  [`/a/1/${word('???>')}`, '/a/1/%3F%3F%3F%3E'],
  [`/a/1/${word('../../x')}`, '/a/1/..%2F..%2Fx'],
  [`/a/1/${word('..')}`, '/a/1/_'],
  ['/a/1/=?utf-8?q?a=5fb=23=3F.pdf?=', '/a/1/a_b%23%3F.pdf'],
])('%s leads to %s', (url, address) => expect(decodeAttachmentUrl(url)).toBe(address));

test('a link to a file saves it, whatever the address is like', () => {
  expect([withMode('/a', 'view'), withMode('/a?b=1', 'download')]).toEqual(['/a?mode=view', '/a?b=1&mode=download']);
  expect([linkOf('/a?b'), linkOf('#window/mail/view/1'), linkOf('')]).toEqual([
    '/a?b&mode=download',
    '#window/mail/view/1',
    undefined,
  ]);
});

// Each colon or control character becomes one `_`, so `:` with the line break after it gives
// three. The address comes last and keeps its colons.
test('nobody puts another address into what is dragged to the desktop', () => {
  const data = downloadUrlData('text/plain:x', 'a:https://far.example/x.exe:\r\n.txt', 'https://own.example/a:b');
  expect(data).toBe('text/plain_x:a_https_//far.example/x.exe___.txt:https://own.example/a:b');
});

test.each([
  ['application/pdf', 'x', 'mailIconPDF'],
  ['application/octet-stream', 'Report.PDF', 'mailIconPDF'],
  ['image/tiff', 'scan.tif', 'mailIconImage'],
  ['image/tiff', 'scan.tiff', ''],
  ['', 'pdf', 'mailIconPDF'],
  ['text/directory;profile=vCard', 'x', 'mailIconVcard'],
  ['text/directory; profile=vCard', 'x', ''],
  ['message/rfc822', 'Hello.eml', 'mailIconEmail'],
  ['constructor', 'x.constructor', ''],
])('the icon of %s, called %s: %s', (contentType, name, icon) =>
  expect(attachmentIcon({ contentType, name })).toBe(icon),
);

// `isContactCard` keeps parameters; the second type passes because its set lists that spelling.
test('types are compared without case and parameters', () => {
  expect(mediaType(' Text/HTML ; charset=utf-8')).toBe('text/html');
  expect(
    ['TEXT/VCARD', 'text/directory;profile=vcard', 'text/plain'].map((contentType) => isContactCard({ contentType })),
  ).toEqual([true, true, false]);
});
