/*
 * Checks the two address tests at their limits: 127 characters before the @, 67 after it, and the
 * stricter domain in lists.
 */
import { expect, test } from 'vitest';
import { isShortMail, isShortMailList } from './mailCheck.ts';

test.each([
  ['ann@localhost', true],
  ["o'neil+x.y_z@mail-1.x.org", true],
  [`${'a'.repeat(127)}@${'b'.repeat(67)}`, true],
  [`${'a'.repeat(128)}@x.org`, false],
  [`a@${'b'.repeat(68)}`, false],
  [' ann@x.org', false],
  ['ann@x.org\n', false],
  ['a..b@x.org', false],
  ['.a@x.org', false],
  ['a@x.', false],
  ['a@b@x.org', false],
  ['ann', false],
  ['@x.org', false],
  ['änn@x.org', false],
])('%s is one address: %s', (text, isMail) => expect(isShortMail(text)).toBe(isMail));

// "ann@localhost" passes alone but not here, where a domain needs a dot. A trailing comma or an
// empty text leaves an empty part, which is no address.
test.each([
  ['ann@x.org', true],
  ['ann@x.org, bob@x.org ;eve@x.org', true],
  ['ann@localhost', false],
  ['ann@x.org bob@x.org', false],
  ['ann@x.org, bob', false],
  ['ann, bob@x.org', false],
  ['ann@x.org,', false],
  ['', false],
])('%s is a list of addresses: %s', (text, isList) => expect(isShortMailList(text)).toBe(isList));
