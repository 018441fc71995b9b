/*
 * Checks when the first list of a window may use the answer to the request sent ahead of it, by
 * counting the Mails.get calls that reach the server. One read means the answer was used, and two
 * mean the list asked for itself.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { apiEvents } from '../../api/api.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { MailModel } from './MailModel.ts';
import type { MailProxy } from './MailProxy.ts';
import { MailStore } from './MailStore.ts';
import { MailUser } from './testMails.ts';

let anna: MailUser;
let folder: Folder;
let mails: MailStore;

beforeAll(async () => {
  anna = await MailUser.start();
  folder = await anna.folderOf(3);
});
afterAll(() => anna.server.stop());
// A rehearsal leaves the ascending request remembered, even after a test that asked for another
// order. The mark comes last, so that reads counts only what the test itself sends.
beforeEach(async () => {
  await start();
  mails.destroy();
  await anna.mark();
});
afterEach(() => mails.destroy());

/** What a window does first; `meanwhile` happens while the folders are still on their way. */
async function start(meanwhile = () => {}, direction: 'Asc' | 'Desc' = 'Asc'): Promise<void> {
  // The request ahead must go out before the store exists, since setFolder is what makes the first
  // list ask.
  (MailModel.proxy as MailProxy).requestAhead();
  meanwhile();
  mails = new MailStore();
  await mails.setFolder(folder, { property: 'subject', direction });
}
const reads = async () => (await anna.sent('Mails.get')).length;

test('the first list takes the answer to what was asked before it, and only that list does', async () => {
  await start();
  expect([mails.getCount(), await reads()]).toEqual([3, 1]);
  await mails.reload();
  expect(await reads()).toBe(2);
});

test.each<[string, Parameters<typeof start>]>([
  ['another order', [undefined, 'Desc']],
  ['after the feed has begun to tell changes', [() => void apiEvents.ask('beforepoll')]],
])('%s: the list asks for itself', async (_, how) => {
  await start(...how);
  expect([mails.getCount(), await reads()]).toEqual([3, 2]);
});

test('a request that failed is sent again, and nobody is told', async () => {
  // The fault meets the request ahead, so the second read is the list's own.
  await anna.fault({ kind: 'lost', match: { method: 'Mails.get' } });
  await start();
  expect([mails.getCount(), await reads()]).toEqual([3, 2]);
  expect(anna.told).toEqual([]);
});
