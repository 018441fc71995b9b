import { expect, test } from 'vitest';
import { type SortedFolder, SortProvider } from './SortProvider.ts';

const folder = (id: string, role = ''): SortedFolder => ({
  id,
  isDraftFolder: () => role === 'drafts',
  isSentItems: () => role === 'sent',
});

/** A window that starts with these settings, and what it has saved since. */
function start(stored: Record<string, unknown> = {}) {
  const saved: [key: string, value: unknown][] = [];
  const provider = new SortProvider({
    get: (key: string) => stored[key] ?? null,
    set: (key: string, value: unknown) => void (stored[key] = value),
    save: ([key]: readonly string[]) => void saved.push([key, stored[key]]),
  } as ConstructorParameters<typeof SortProvider>[0]); // only these three are used
  return { provider, saved };
}

test.each([
  [folder('a'), undefined, { property: 'receiveDate', direction: 'Desc', columnList: ['to'], address: 'from' }],
  [
    folder('a', 'drafts'),
    undefined,
    { property: 'modifiedDate', direction: 'Desc', columnList: ['from'], address: 'to' },
  ],
  [folder('a', 'sent'), undefined, { property: 'sendDate', direction: 'Desc', columnList: ['from'], address: 'to' }],
  [folder('a', 'sent'), 'FNote', { property: 'createDate', direction: 'Desc' }],
  [folder('a'), 'FContact', { property: 'surName', direction: 'Asc' }],
] as const)('each kind of folder has its usual order', (one, type, sort) => {
  expect(start().provider.getSort(one, type)).toEqual(sort);
});

test('only what differs from the usual order is kept, and a change leaves the rest alone', () => {
  const { provider, saved } = start();
  const inbox = folder('inbox');
  provider.setSort(inbox, { address: 'to' });
  provider.setSort(inbox, { property: 'size', direction: 'Asc' });
  provider.setSort(inbox, { columnList: [] });
  const entry = { id: 'inbox', columnName: 'size', direction: 'Asc', columnList: [], address: 'to' };
  expect(saved.at(-1)).toEqual(['webmail.mailFoldersSort', [entry]]);
  provider.setSort(inbox, { property: 'receiveDate', direction: 'Desc', address: 'from', columnList: ['to'] });
  expect(saved.at(-1)).toEqual(['webmail.mailFoldersSort', []]);
});

test('what is given away is a copy', () => {
  const { provider } = start();
  for (const sort of [provider.getSort(folder('a')), provider.getDefaultSort()]) {
    sort.property = 'size';
    sort.columnList?.push('from');
  }
  expect(provider.getSort(folder('a'))).toMatchObject({ property: 'receiveDate', columnList: ['to'] });
});

test('stored entries: the last one of a folder counts, and what it lacks is the usual', () => {
  const { provider } = start({
    'webmail.mailFoldersSort': [
      { id: 'a', columnName: 'size', direction: 'Desc' },
      { id: 'a', columnName: 'subject', direction: 'Asc' },
      null,
      { id: 7 },
    ],
  });
  const sort = { property: 'subject', direction: 'Asc', columnList: ['to'], address: 'from' };
  expect([provider.getSort(folder('a')), provider.getFirstDirection()]).toEqual([sort, 'Asc']);
});

test('quick filters belong to their folder, and are saved when they have changed', () => {
  const { provider, saved } = start({ 'webmail.mailFoldersFilters': [{ id: 'a', columnList: ['isSeen'] }] });
  expect([provider.getFilters(folder('a')), provider.getFilters(folder('b'))]).toEqual([['isSeen'], []]);
  provider.setFilters(folder('a'), ['isSeen']);
  provider.setFilters(folder('b'), []);
  expect(saved).toEqual([]);
  provider.setFilters(folder('a'), []);
  expect(saved).toEqual([['webmail.mailFoldersFilters', [{ id: 'a', columnList: [] }]]]);
});
