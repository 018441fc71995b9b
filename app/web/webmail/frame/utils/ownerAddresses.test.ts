/*
 * Checks which mailbox is named as the owner in the addresses of items, photos and folders, and
 * how a login name is split. The owner is read from the item's id; where that gives none, the
 * logged-in user set by `setConstants` takes his place.
 */
import { beforeEach, expect, test } from 'vitest';
import { setConstants } from '../start/constants.ts';
import {
  getLoggedUserDomain,
  getPhotoUrl,
  getSourceUrl,
  getTargetUser,
  getTargetUserFromFolder,
  getUserName,
} from './ownerAddresses.ts';

const mail = 'tavrostorage://mail/north.example/bob/inbox/42';

// Set anew for each test, because the last one replaces the login name.
beforeEach(() =>
  setConstants({ userDetails: { emails: ['ann@north.example'], loginName: 'ann@north.example' } }, 'newer'),
);

// For public folders the leading dot becomes "#", which has to appear as "%23" inside an address.
test.each([
  ['an item', mail, 'bob%40north.example'],
  ['a public folder', 'tavrostorage://mail/north.example/.public/news/1', '%23public%40north.example'],
  ['no item: the user', 'tavrostorage://folder/north.example/bob/inbox', 'ann%40north.example'],
])('the owner of %s', (_, id, owner) => expect(getTargetUser(id)).toBe(owner));

test('the source of an occurrence is asked for with its whole id and its owner', () => {
  const id = 'tavrostorage://occurrence/north.example/bob/calendar/7#3';
  const url = new URL(getSourceUrl({ id }), 'https://north.example');
  expect(decodeURIComponent(url.pathname)).toBe(
    '/webmail/api/download/source/occurrence/north.example/bob/calendar/7#3',
  );
  // A bare "#" from the id would begin the fragment, and the query after it would be lost.
  expect(url.searchParams.get('target-user')).toBe('bob@north.example');
});

// A parameter that is already there counts in any case of letters and isn't added twice. The last
// two rows differ in the sign that joins it: "?" for the first parameter, "&" after another.
test.each([
  ['', ''],
  ['/photo/1?Target-User=x', '/photo/1?Target-User=x'],
  ['/photo/1', '/photo/1?target-user=bob%40north.example'],
  ['/photo/1?size=2', '/photo/1?size=2&target-user=bob%40north.example'],
])('the photo "%s" is found at "%s"', (url, complete) => expect(getPhotoUrl(mail, url)).toBe(complete));

test('what is done in a shared folder is done for its owner', () => {
  expect(getTargetUserFromFolder({ emailAddress: 'bob@north.example' })).toBe('bob@north.example');
  // An empty address counts like a missing one.
  expect(getTargetUserFromFolder({ emailAddress: '' })).toBe('ann@north.example');
});

test('a login name has a user and a domain', () => {
  expect([getUserName('ann@north.example'), getUserName('ann')]).toEqual(['ann', 'ann']);
  expect(getLoggedUserDomain()).toBe('north.example');
  setConstants({ userDetails: { loginName: 'ann' } }, 'newer');
  expect(getLoggedUserDomain()).toBe('');
});
