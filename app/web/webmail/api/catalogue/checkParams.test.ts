import { expect, test } from 'vitest';
import { checkParams } from './checkParams.ts';
import type { MethodName } from './shape.ts';

test.each<[MethodName, unknown]>([
  ['Folders.get', {}],
  ['Mails.get', { folderIds: [] }],
  ['Mails.get', { folderIds: ['a'], query: { limit: 50, orderBy: [{ columnName: 'subject', direction: 'Asc' }] } }],
  ['Notes.set', { notes: [{ id: 'n', color: 'Magenta', position: null, newerMember: 1 }] }],
  ['Session.getSettings', { query: [['webmail', 'lang']] }],
  ['Server.getOstrelSettings', {}],
])('%s takes %j', (method, params) => {
  expect(checkParams(method, params)).toBeUndefined();
});

test.each<[MethodName, unknown, string]>([
  ['Folders.get', undefined, 'The parameters must be an object.'],
  ['Mails.getPageWithId', { folderIds: [], query: {} }, 'The parameter "id" is missing.'],
  ['Mails.remove', { ids: 'a' }, '"ids" must be a list.'],
  ['Mails.remove', { ids: ['a', 7] }, '"ids[1]" must be a text.'],
  ['Mails.get', { folderIds: [], query: { limit: 1.5 } }, '"query.limit" must be a whole number.'],
  ['Mails.set', { mails: [{}, { from: { address: false } }] }, '"mails[1].from.address" must be a text.'],
  ['Session.getSettings', { query: ['webmail.lang'] }, '"query[0]" must be a list.'],
  ['im.setPresence', { status: true, text: '' }, '"status" must be a text.'],
])('%s refuses %j', (method, params, fault) => {
  expect(checkParams(method, params)).toBe(fault);
});
