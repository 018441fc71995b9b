/*
 * Checks how `mergeLists` repeats the user's changes on the list that the server has now. Entries
 * with an id, address or the like are followed by it, others by their type or their equal values.
 * The last test covers several former lists, as they arise from a save without an answer.
 */
import { expect, test } from 'vitest';
import { mergeLists } from './mergeLists.ts';

const member = (address: string, refId?: string) => ({ address, refId });
/**
 * The url changes with the id, so a file that has a new id is recognized by its name and size
 * alone.
 */
const file = (id: string, name = 'plan.pdf') => ({ id, url: `/files/${id}`, name, size: 7 });
/**
 * A postal address has nothing that identifies it, so its type decides which ones belong together.
 */
const postal = (street: string, locality: string, type = 'AddressWork') => ({ type, street, locality });

// The columns are name, before, own, present and result. In the second case the user has deleted
// file 1 and kept file 2. File 3 is like 1 and goes, file 4 is like 2 and stays.
test.each([
  [
    'a member who has a new id stays out',
    [member('ann', '1'), member('bob', '2')],
    [member('ann', '1')],
    [member('ann', '1'), member('bob', '3')],
    [member('ann', '1')],
  ],
  [
    'a file that has a new id stays out',
    [file('1'), file('2', 'b')],
    [file('2', 'b')],
    [file('3'), file('4', 'b')],
    [file('4', 'b')],
  ],
  [
    'of one address, each side changes its part',
    [postal('a', 'b')],
    [postal('m', 'b')],
    [postal('a', 'x')],
    [postal('m', 'x')],
  ],
  [
    'two versions of one street both stay',
    [postal('a', 'b')],
    [postal('m', 'b')],
    [postal('x', 'b')],
    [postal('m', 'b'), postal('x', 'b')],
  ],
  [
    'of the first address, one side has typed the street and the other the city',
    [],
    [{ type: 'AddressWork', locality: 'b' }],
    [{ type: 'AddressWork', street: 'a' }],
    [postal('a', 'b')],
  ],
  ['two new addresses both stay', [], [postal('m', 'b')], [postal('x', 'b')], [postal('m', 'b'), postal('x', 'b')]],
  [
    "a guest's answer outlives the change of his role",
    [{ emailAddress: 'ann', role: 'a', reply: '' }],
    [{ emailAddress: 'ann', role: 'm', reply: '' }],
    [{ emailAddress: 'ann', role: 'a', reply: 'yes' }],
    [{ emailAddress: 'ann', role: 'm', reply: 'yes' }],
  ],
])('%s', (_, before, own, present, expected) => {
  expect(mergeLists([before], own, present)).toEqual(expected);
});

test('an address that is changed again after a save without an answer stays one', () => {
  const [before, sent, own] = ['a', 'm', 'n'].map((street) => [postal(street, 'b')]);
  // The server may have a or m. Since m is in a former list, it doesn't count as somebody else's
  // news, and n replaces it instead of standing beside it.
  for (const present of [before, sent]) expect(mergeLists([before, sent], own, present)).toEqual(own);
  const second = [...before, ...sent];
  expect(mergeLists([before, second], [...before, ...own], second)).toEqual([...before, ...own]);
});
