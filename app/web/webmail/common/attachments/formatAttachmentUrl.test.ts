/*
 * Checks the address built for an uploaded file: which name it carries, how that is escaped, and
 * that there is none without an id or a name.
 */
import { expect, test } from 'vitest';
import { formatAttachmentUrl } from './formatAttachmentUrl.ts';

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
  // `path &&` keeps the expected value undefined for the last two rows. A bare `+` in a query may
  // be read as a blank, hence `%2B`.
  const url = path && `/webmail/api/download/tmp/a1/${path}?target-user=ann%2Bx%40x.org`;
  expect(formatAttachmentUrl(file, 'ann+x@x.org', forceName)).toBe(url);
});
