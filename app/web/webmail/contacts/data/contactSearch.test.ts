/*
 * Checks how the quick search matches names across differing spacing, separators and extreme
 * length.
 */
import { expect, test } from 'vitest';
import { matcherFor } from './contactSearch.ts';

// The dot in the last query becomes a blank, so its two words match separately.
test.each([
  ['李小明', { firstName: '小明', surName: '李' }],
  ['王芳', { commonName: '王\u3000芳' }],
  ['ジョン・スミス', { firstName: 'ジョン', surName: 'スミス' }],
])('"%s" finds %j', (text, contact) => expect(matcherFor(text)({ id: '', ...contact })).toBe(true));

test('a name with more words than a function takes arguments is found, too', () => {
  expect(matcherFor('李')({ id: '', commonName: '李 '.repeat(150_000) })).toBe(true);
});
