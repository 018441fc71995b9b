/*
 * Runs flag changes and a move into each fault of WRITE_FAULTS and checks that the list still ends
 * up equal to the server's. The faults are set once the list has loaded, one for each of the two
 * writing methods.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { side } from '../../../../../server/testClient.ts';
import { WRITE_FAULTS } from '../../../../../server/testFaults.ts';
import { MailStore } from './MailStore.ts';
import { mailWrites } from './MailWrites.ts';
import { MailUser } from './testMails.ts';

let anna: MailUser;
beforeAll(async () => {
  anna = await MailUser.start();
});
afterAll(() => anna.server.stop());

const row = ({ subject, isFlagged }: { subject?: string; isFlagged?: boolean }) => `${subject} ${isFlagged}`;

test.each(WRITE_FAULTS)('when flags and a move are %s, the list ends as the server has it', async (_, fault) => {
  const folder = await anna.folderOf(6);
  const mails = new MailStore();
  await mails.setFolder(folder, { property: 'subject', direction: 'Asc' });
  for (const method of ['Mails.set', 'Mails.move']) await anna.fault({ ...fault, match: { method } });

  for (const mail of mails.getRange(3, 4)) mail.changeFlag();
  await mails.moveToFolder(mails.getRange(0, 1), anna.folder('FSubDeletedItems').id);
  // The server is read only when no write is outstanding, or the expected list could be older than
  // the changes.
  await expect.poll(() => mailWrites.hasOperations()).toBe(false);

  const query = { start: 0, limit: -1, orderBy: [{ columnName: 'subject', direction: 'Asc' }] };
  const params = { folderIds: [folder.id], query };
  const { list } = await side(anna.server, 'as', { user: 'anna.berg', method: 'Mails.get', params });
  // Polled, because the store may still be catching up after the last write has ended.
  await expect
    .poll(() => mails.records.map((mail) => row({ subject: mail.get('subject'), isFlagged: mail.get('isFlagged') })))
    .toEqual(list.map(row));
  mails.destroy();
});
