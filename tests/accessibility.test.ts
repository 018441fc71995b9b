/*
 * Takes a signed-in page through the tour of each module, in both looks, and fails if axe-core
 * reports anything serious on the way. The look is a stored user setting, so it is written before
 * the sign-in. A tour gets the page and two callbacks, which add their findings to one list.
 */
import { expect, test } from 'vitest';
import { findViolations, type Stop, type Tour } from './axe.ts';
import { useClient } from './journey.ts';
import { composerTour } from './tours/composer.ts';
import { notesTour, remindersTour, tasksTour } from './tours/items.ts';
import { mailTour } from './tours/mail.ts';
import { searchTour } from './tours/search.ts';
import { sessionTour } from './tours/session.ts';
import { settingsTour } from './tours/settings.ts';

/** One line a module. */
const TOURS: Record<string, Tour> = {
  mail: mailTour,
  composer: composerTour,
  notes: notesTour,
  reminders: remindersTour,
  search: searchTour,
  session: sessionTour,
  settings: settingsTour,
  tasks: tasksTour,
};

const client = await useClient();

const LOOKS = [
  ['newer', 3],
  ['older', 2],
] as const;

// Eight tours in two looks make sixteen tests.
test.each(Object.keys(TOURS).flatMap((name) => LOOKS.map(([look, version]) => [name, look, version] as const)))(
  'axe-core finds nothing serious in %s, %s look, light and dark',
  async (name, look, webmailVersion) => {
    await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
    const page = await client.signIn('anna.berg');
    // Nothing is asserted before the tour ends, so one run names all the places with findings.
    const found: string[] = [];
    const check: Stop['check'] = async (place, part = page.locator('html')) => {
      found.push(...(await findViolations(part)).map((finding) => `${place}, ${finding}`));
    };
    const checkAndClose: Stop['checkAndClose'] = async (place, part) => {
      await check(place, part);
      // Esc goes to whatever has the focus, so the part must have taken it by now.
      await page.keyboard.press('Escape');
      await part.waitFor({ state: 'hidden' });
    };
    await TOURS[name]({ page, client, look, check, checkAndClose });
    expect(found).toEqual([]);
  },
);
