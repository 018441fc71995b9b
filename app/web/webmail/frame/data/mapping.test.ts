/*
 * Checks how mappings rewrite plain objects: rules by path, single writes by a dotted path, and
 * whole lists of records. Rules change the object they are given, so the tests look at the item
 * itself afterwards.
 */
import { expect, test } from 'vitest';
import {
  applyFieldMapping,
  applyMappingOnRecords,
  type Mapping,
  type Plain,
  type Rules,
  setFieldValue,
} from './mapping.ts';

// In the third row `parent` becomes '', `parentId` copies it, and only then is `parent` removed.
test.each<[string, Rules, Plain, Plain]>([
  ['copies a member', { x: 'y' }, { y: 2 }, { y: 2, x: 2 }],
  ['removes what is copied from nothing', { x: 'y' }, { x: 1 }, {}],
  [
    'applies several rules of one member in their order',
    { 'parent#1': (value: unknown) => value ?? '', parentId: 'parent', 'parent#2': undefined, watermark: undefined },
    { watermark: 4 },
    { parentId: '' },
  ],
  [
    'reaches into objects',
    { 'body.parts': 'parts', 'body.old': undefined },
    { parts: [1], body: 'text' },
    { parts: [1], body: { parts: [1] } },
  ],
])('a mapping %s', (_, rules, item, result) => {
  applyFieldMapping(rules, item);
  expect(item).toEqual(result);
});

test('a path makes the objects on its way only for a value', () => {
  const item: Plain = {};
  setFieldValue(item, 'query.limit', undefined);
  // An absent value stops at the missing `query` instead of creating it.
  expect(item).toEqual({});
  setFieldValue(item, 'query.limit', 10);
  expect(item).toEqual({ query: { limit: 10 } });
  // The name is written as the item's own member, so the prototype shared by all objects stays
  // untouched.
  setFieldValue(item, '__proto__.polluted', true);
  expect(Reflect.get({}, 'polluted')).toBeUndefined();
});

test('a function gives several objects, one or none, and leaves the originals alone when asked', () => {
  const records: Plain[] = [{ n: 0 }, { n: 1 }, { n: 2 }];
  const repeat: Mapping = (item: Plain) => Array.from({ length: Number(item.n) }, () => ({ n: item.n }));
  // An empty list drops the record with 0, and the one with 2 appears twice.
  expect(applyMappingOnRecords(repeat, records)).toEqual([{ n: 1 }, { n: 2 }, { n: 2 }]);
  expect(applyMappingOnRecords({ n: undefined }, records, true)).toEqual([{}, {}, {}]);
  expect(records[2]).toEqual({ n: 2 });
  expect(applyMappingOnRecords(undefined, records)).toBe(records);
});
