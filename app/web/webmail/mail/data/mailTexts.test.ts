import { expect, test } from 'vitest';
import {
  createEmailsString,
  formatAttachmentUrl,
  formatSubject,
  getNextColor,
  parseEmailAddresses,
} from './mailTexts.ts';

test.each([
  [{ id: 'a1', name: 'plan.pdf' }, undefined, 'plan.pdf'],
  [{ id: 'a1', name: 'plan.pdf' }, 'other.pdf', 'other.pdf'],
  [{ id: 'a1', name: 'a#b?/c.pdf' }, undefined, 'a%23b%3F%2Fc.pdf'],
  [{ id: 'a1', name: '../../x' }, undefined, '..%2F..%2Fx'],
  [{ id: 'a1', name: '..' }, undefined, '_'],
  [{ id: 'a1', name: '=?UTF-8?B?YS/DvC5wZGY=?=' }, undefined, 'a%2F%C3%BC.pdf'],
  [{ id: 'a1', name: '=?UTF-8?Q?a=2Fb=5f.pdf?=' }, undefined, 'a%2Fb_.pdf'],
  [{ id: 'a1' }, undefined, undefined],
  [{ name: 'plan.pdf' }, undefined, undefined],
])('the file %j (%s) lies at %s', (file, forceName, path) => {
  const url = path && `/webmail/api/download/tmp/a1/${path}?target-user=ann%2Bx%40x.org`;
  expect(formatAttachmentUrl(file, 'ann+x@x.org', forceName)).toBe(url);
});

test('addresses are read and written in one form', () => {
  const list = parseEmailAddresses('"Smith, J." <j@x.org>, bob@x.org, nobody');
  expect(list.map(({ name, address }) => [name, address])).toEqual([
    ['Smith, J.', 'j@x.org'],
    [undefined, 'bob@x.org'],
    [undefined, 'nobody'],
  ]);
  expect(createEmailsString(list.slice(0, 2))).toBe('"Smith, J." <j@x.org>, <bob@x.org>');
  expect(createEmailsString([])).toBe('');
});

test.each([
  ['Blue', 'Red'],
  ['Red', 'Yellow'],
  ['Yellow', 'Blue'],
  [undefined, 'Blue'],
])('after %s comes %s', (color, next) => expect(getNextColor(color)).toBe(next));

test('a blank subject is named', () => {
  expect([formatSubject(' Plan '), formatSubject('  ')]).toEqual(['Plan', '(No Subject)']);
});
