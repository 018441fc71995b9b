/*
 * Checks what the window holds after a write has failed, been delayed or had an unclear outcome.
 * Each test saves through the client's own code with a fault set on one method, then compares with
 * what the server gives to a separate call. The first half is about settings, the second about the
 * folders chosen for synchronisation.
 */
import { expect, test } from 'vitest';
import { WRITE_FAULTS } from '../../../../server/testFaults.ts';
import { attempt, Integration } from '../api/api.ts';
import { useAnna } from '../common/items/testItems.ts';
import { isSelectable, SyncChoices } from '../common/syncFolders/SyncChoices.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../frame/start/saveSettings.ts';

const anna = useAnna();
/**
 * One key of each kind, so that saving both takes two calls.
 */
const KEYS = ['webmail.pageSize', 'userDetails.replyToAddress'];
const held = () => KEYS.map((key) => settings.get(key));

/**
 * Asks the server directly, past the window's own copy, and answers in the order of `KEYS`.
 */
async function stored(): Promise<unknown[]> {
  const { settings: tree } = await anna.elsewhere('Session.getSettings', { query: [['webmail', 'pageSize']] });
  const { userDetails } = await anna.elsewhere('Session.whoAmI', {});
  return [tree.webmail.pageSize, userDetails.replyToAddress];
}

// a save of two kinds of keys is half done whenever one of its two calls fails
test.each(WRITE_FAULTS.filter(([name]) => name !== 'half done'))(
  'when one call of a save is %s, the window ends with what the server holds',
  async (name, fault) => {
    // A known start, from which the next save changes both keys.
    await saveSettings({ 'webmail.pageSize': 50, 'userDetails.replyToAddress': '' });
    // The fault hits one of the two calls; the other goes through.
    await anna.user.fault({ ...fault, match: { method: 'Session.setSettings' } });
    const isSaved = await saveSettings({ 'webmail.pageSize': 250, 'userDetails.replyToAddress': 'desk@north.example' });
    // A slow call still counts as saved. In every case the window must agree with the server, even
    // if just one key was stored.
    expect([isSaved, held()]).toEqual([name === 'slow', await stored()]);
  },
);

test('when the server can neither save nor say what it holds, the old values return and one error shows', async () => {
  await loadSettings(KEYS);
  const before = held();
  // With reading broken too, the window can't learn the server's state and has to fall back on its
  // earlier values.
  for (const method of ['Session.setSettings', 'Session.getSettings']) {
    await anna.user.fault({ kind: 'error', code: 2001, match: { method } });
  }
  expect(await saveSettings({ 'webmail.pageSize': 500 })).toBe(false);
  // Two calls failed, yet the user is told once.
  expect([held(), anna.user.told.length]).toEqual([before, 1]);
});

const selectionOf = async (method: string) =>
  (await anna.elsewhere(method, {})).list.map(({ synchronize }: { synchronize: boolean }) => synchronize);

test.each(WRITE_FAULTS)('when a write of folders to sync is %s, the next save mends it', async (name, fault) => {
  const list = new SyncChoices('CalDAV', {
    read: async () => (await attempt(Integration.getIPhoneSyncFolderList())).result?.list,
    write: (folders) => attempt(Integration.setIPhoneSyncFolderList({ folders })),
  });
  // Kept to show at the end that saving for one protocol leaves the other's choice alone.
  const otherProtocol = await selectionOf('Integration.getASyncFolderList');
  await list.reload();
  const rows = list.getRange().filter(isSelectable).slice(0, 3);
  // Flips up to three selectable folders, so there is something to save.
  for (const row of rows) list.check(row, !row.isChecked);
  await anna.user.fault({ ...fault, match: { method: 'Integration.setIPhoneSyncFolderList' } });
  // After any fault but slowness the list stays dirty, which is what lets the next save send it
  // again.
  expect([await list.save(), list.isDirty()]).toEqual([name === 'slow', name !== 'slow']);

  list.check(rows[0], !rows[0].isChecked); // back to what was read, which the server may no longer hold
  expect([await list.save(), list.isDirty()]).toEqual([true, false]);
  // The choice after the mended save must be the same once it has been read back from the server.
  const chosen = list.getRange().map(({ folder, isChecked }) => [folder?.id, isChecked]);
  await list.reload();
  expect(list.getRange().map(({ folder, isChecked }) => [folder?.id, isChecked])).toEqual(chosen);
  expect(await selectionOf('Integration.getASyncFolderList')).toEqual(otherProtocol);
});

test('the server leaves a folder alone that is not selectable, and tells the bounds of the reply in the present zone', async () => {
  const before = await selectionOf('Integration.getASyncFolderList');
  const { list } = await anna.elsewhere('Integration.getASyncFolderList', {});
  const inbox = list.find(({ subType }: { subType: string }) => subType === 'FSubInbox');
  // The call claims that the inbox is selectable and switches it off; the server must go by its
  // own knowledge.
  await anna.elsewhere('Integration.setASyncFolderList', {
    folders: [{ ...inbox, isSelectable: true, synchronize: false }],
  });
  expect(await selectionOf('Integration.getASyncFolderList')).toEqual(before);

  await saveSettings({ outOfOffice: { timeRangeStart: '20270701T090000+0200' }, 'webmail.timeZone': 'Asia/Tokyo' });
  await loadSettings(['outOfOffice']);
  // 09:00 at +0200 is 07:00 UTC, which is 16:00 at +0900 in Tokyo.
  expect(settings.get('outOfOffice')?.timeRangeStart).toBe('20270701T160000+0900');
});
