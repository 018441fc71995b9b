import { expect, test } from 'vitest';
import { useAnna } from '../items/testItems.ts';
import { SpamWhitelistHelper } from './SpamWhitelistHelper.ts';

const anna = useAnna();
const { addSpamRules, saveSettings } = SpamWhitelistHelper;
const SETTINGS = { isEnabled: false, whiteListContacts: true, autoupdateWhiteList: false, whiteList: ['Ann@x.org'] };
const stored = async () => (await anna.elsewhere('Session.getSpamSettings', {})).settings;

test('overlapping calls keep all addresses, each once and as it was first written', async () => {
  await anna.user.fault({ kind: 'delay', ms: 100, match: { method: 'Session.setSpamSettings' } });
  await Promise.all([
    saveSettings(SETTINGS),
    addSpamRules(['b@x.org', 'ann@X.org']),
    addSpamRules(['c@x.org', 'B@x.org']),
  ]);
  expect(await stored()).toEqual({ ...SETTINGS, whiteList: ['Ann@x.org', 'b@x.org', 'c@x.org'] });
});

test.each([true, false])('a reply adds its recipients only if that is switched on: %s', async (autoupdateWhiteList) => {
  await saveSettings({ ...SETTINGS, autoupdateWhiteList });
  expect(await addSpamRules(['b@x.org'], { autoWhiteList: true })).toBe(autoupdateWhiteList);
  expect((await stored()).whiteList.includes('b@x.org')).toBe(autoupdateWhiteList);
});

test.each(['Session.getSpamSettings', 'Session.setSpamSettings'])('a failure of %s changes nothing', async (method) => {
  await saveSettings(SETTINGS);
  await anna.user.fault({ kind: 'error', code: 2001, match: { method } });
  expect([await addSpamRules(['b@x.org']), await stored(), anna.user.told]).toEqual([false, SETTINGS, [2001]]);
});
