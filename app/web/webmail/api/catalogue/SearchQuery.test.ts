/*
 * Checks that chained calls build the plain query that travels, and that building doesn't touch
 * the object it began with.
 */
import { expect, test } from 'vitest';
import { SearchQuery } from './SearchQuery.ts';

test('builds the query as it travels', () => {
  const query = new SearchQuery({ limit: -1 }).eq('type', 'ResourceRoom').like('name', 'east').asc('name').desc('type');

  expect(JSON.parse(JSON.stringify(query))).toEqual({
    limit: -1,
    conditions: [
      { fieldName: 'type', comparator: 'Eq', value: 'ResourceRoom' },
      { fieldName: 'name', comparator: 'Like', value: 'east' },
    ],
    orderBy: [
      { columnName: 'name', direction: 'Asc' },
      { columnName: 'type', direction: 'Desc' },
    ],
  });
  // The members are only declared, so an empty query has no keys, not even undefined ones.
  expect(Object.keys(new SearchQuery())).toEqual([]);
});

test('leaves the lists of the query that it began with alone', () => {
  const shared = { conditions: [{ fieldName: 'isSeen', comparator: 'Eq' as const, value: false }] };
  new SearchQuery(shared).eq('from', 'ann');
  // The constructor takes over the same array; `condition` replaces it with a longer one instead
  // of pushing.
  expect(shared.conditions).toHaveLength(1);
});
