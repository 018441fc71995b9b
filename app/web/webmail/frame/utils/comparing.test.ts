/*
 * Pins down how loosely records are compared: the first one decides which members count, and inner
 * records are not looked into. Lists add length and order to that.
 */
import { expect, test } from 'vitest';
import { getKeyByValue, hasSomeProperty, isArrayEqual, isObjectEqual } from './comparing.ts';

test.each([
  ['the first record leads', { a: 1 }, { a: 1, b: 2 }, true],
  ['a member is missing', { a: 1 }, { b: 1 }, false],
  ['a member without value exists', { a: undefined }, { a: undefined }, true],
  ['types count', { a: 1 }, { a: '1' }, false],
  ['inner records only have to exist', { a: 1, b: { x: 1 } }, { a: 1, b: { x: 2 } }, true],
  ['but they do have to', { b: { x: 1 } }, {}, false],
  ['no second record', {}, undefined, false],
])('%s', (_, first, second, isEqual) => expect(isObjectEqual(first, second)).toBe(isEqual));

test('lists are equal when all entries are, place by place', () => {
  const work = { type: 'work', address: 'a@x.org' };
  const home = { type: 'home', address: 'b@x.org' };
  // The copies show that equal members are enough and the objects needn't be the same.
  expect(isArrayEqual([work, home], [{ ...work }, { ...home }])).toBe(true);
  expect(isArrayEqual([work, home], [home, work])).toBe(false);
  // The shared entry is equal, so only the length tells these lists apart.
  expect(isArrayEqual([work], [work, home])).toBe(false);
});

test('records are asked for a value or for any content', () => {
  expect(getKeyByValue({ Green: '01A42E', Blue: '354B99' }, '354B99')).toBe('Blue');
  expect(getKeyByValue({ Green: '01A42E' }, 'FFFFFF')).toBeUndefined();
  // A method alone is no content, but an inherited member counts, even with the value 0.
  expect([hasSomeProperty({}), hasSomeProperty({ run() {} }), hasSomeProperty(Object.create({ a: 0 }))]).toEqual([
    false,
    false,
    true,
  ]);
});
