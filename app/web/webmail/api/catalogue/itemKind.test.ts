import { expect, test } from 'vitest';
import { folderTypeOf, itemTypeOf } from './itemKind.ts';

test.each([
  ['tavrostorage://mail/example.org/ann/1f/20', 'itMail', 'FMail'],
  ['tavrostorage://occurrence/example.org/ann/1f/20', 'itCalendar', 'FCalendar'],
  ['tavrostorage://event/example.org/mail/mail/20', 'itCalendar', 'FCalendar'], // a user and a folder named "mail"
  ['tavrostorage://folder/example.org/ann/mail', undefined, undefined],
  ['tavrostorage://attachment/example.org/mail/1f/20', undefined, undefined],
  ['', undefined, undefined],
  [undefined, undefined, undefined],
])('%s is %s', (id, itemType, folderType) => {
  expect([itemTypeOf(id), folderTypeOf(id)]).toEqual([itemType, folderType]);
});
