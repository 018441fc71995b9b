/*
 * Checks the order and the search of the store against the shared test roster. The tests start
 * conversations for one user, build a store on the roster and compare the logins of its rows in
 * order.
 */
import { expect, test } from 'vitest';
import { soon } from '../../common/people/testPeople.ts';
import { person, roster, useChat } from '../testChat.ts';
import { ChainedStore } from './ChainedStore.ts';

const anna = useChat();
const logins = (store: ChainedStore) => store.getRange().map(({ id }) => id.split('@')[0]);

test('recent conversations stand first whatever the filter, and people move as they write and come', async () => {
  await anna.start([
    { partner: 'tove.holm', count: 1, unread: 1, daysAgo: 3 },
    { partner: 'clara.novak', count: 1, unread: 1, daysAgo: 2 },
    { partner: 'samuel.okafor', count: 0 },
  ]);
  const store = roster().own(new ChainedStore(roster()));
  store.setFilterState('online');
  const online = ['aisha.rahman', 'ben.ortiz', 'freya.lindqvist', 'jonas.weber', 'luca.ferri'];
  // Clara wrote 2 days ago and Tove 3, so Clara leads. Samuel has no messages yet and stands among
  // the others by name.
  expect([logins(store), store.recentCount]).toEqual([['clara.novak', 'tove.holm', ...online, 'samuel.okafor'], 2]);

  await anna.receive('samuel.okafor', 'Hello');
  person('aisha.rahman').set('status', 'invisible');
  // The store gathers updates and follows them a moment later, so the new order has to be awaited.
  await soon(() => logins(store)).toEqual(['samuel.okafor', 'clara.novak', 'tove.holm', ...online.slice(1)]);
  // Ben comes after three recent people, hence index 3. Aisha is known but no longer listed, which
  // also gives undefined.
  expect([store.getById('BEN.Ortiz@north.example')?.index, store.getById('aisha.rahman@north.example')]).toEqual([
    3,
    undefined,
  ]);
});

test('a search finds everybody but the user, by the beginning of a name, a word or the address', async () => {
  await anna.start([{ partner: 'clara.novak', count: 1 }]);
  const store = roster().own(new ChainedStore(roster()));
  store.setFilterState('online');
  const found = (text: string) => {
    store.setSearchText(text);
    return logins(store);
  };
  // A trailing space and the middle of a word match nothing, and the user's own address finds
  // nobody.
  const cases = {
    NOVAK: ['clara.novak'],
    nová: ['clara.novak'],
    'clara nova': ['clara.novak'],
    'novák ': [],
    ovak: [],
    'tove.h': ['tove.holm'],
    'anna.berg@': [],
    elodie: ['lang-fr'],
    佐藤美咲: ['lang-ja'],
    'ｔｏｖｅ．ｈ': ['tove.holm'],
  };
  expect(Object.fromEntries(Object.keys(cases).map((text) => [text, found(text)]))).toEqual(cases);
});
