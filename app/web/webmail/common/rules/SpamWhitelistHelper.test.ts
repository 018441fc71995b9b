import { expect, test } from 'vitest';
import { useAnna } from '../items/testItems.ts';
import { SpamWhitelistHelper } from './SpamWhitelistHelper.ts';

const anna = useAnna();
const { addSpamRules, saveSettings } = SpamWhitelistHelper;
const SETTINGS = { isEnabled: false, whiteListContacts: true, autoupdateWhiteList: false, whiteList: ['Ann@x.org'] };
/** Whatever the list holds before. */
const start = (settings = SETTINGS) => anna.elsewhere('Session.setSpamSettings', { settings });
const stored = async () => (await anna.elsewhere('Session.getSpamSettings', {})).settings;

test('overlapping calls keep all addresses, each once and as it was first written', async () => {
  await start({ ...SETTINGS, whiteList: [] });
  await anna.user.fault({ kind: 'delay', ms: 100, match: { method: 'Session.setSpamSettings' } });
  await Promise.all([
    saveSettings(SETTINGS, []),
    addSpamRules(['b@x.org', 'ann@X.org']),
    addSpamRules(['c@x.org', 'B@x.org']),
  ]);
  expect(await stored()).toEqual({ ...SETTINGS, whiteList: ['Ann@x.org', 'b@x.org', 'c@x.org'] });
});

test('an edited list keeps what has been added and removed elsewhere meanwhile', async () => {
  const known = ['a@x.org', 'b@x.org', 'c@x.org'];
  await start({ ...SETTINGS, whiteList: ['a@x.org', 'b@x.org', 'reply@x.org'] });
  expect(await saveSettings({ ...SETTINGS, whiteList: ['b@x.org', 'c@x.org', 'new@x.org'] }, known)).toBe(true);
  expect((await stored()).whiteList).toEqual(['b@x.org', 'new@x.org', 'reply@x.org']);
});

test.each([true, false])('a reply adds its recipients only if that is switched on: %s', async (autoupdateWhiteList) => {
  await start({ ...SETTINGS, autoupdateWhiteList });
  expect(await addSpamRules(['b@x.org'], { autoWhiteList: true })).toBe(autoupdateWhiteList);
  expect((await stored()).whiteList.includes('b@x.org')).toBe(autoupdateWhiteList);
});

test.each(['Session.getSpamSettings', 'Session.setSpamSettings'])('a failure of %s changes nothing', async (method) => {
  await start();
  await anna.user.fault({ kind: 'error', code: 2001, match: { method } });
  expect([await addSpamRules(['b@x.org']), await stored(), anna.user.told]).toEqual([false, SETTINGS, [2001]]);
});
