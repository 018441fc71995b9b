/*
 * Starts twice on one temporary profile, rewriting the preferences in between as a user's choice
 * of languages would, and checks what the second start makes of them.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testShell.ts';
import { SYSTEM_LOCALE, writePreferences } from './chromiumProfile.ts';

test("a start keeps the user's languages behind the system's", () => {
  const profile = temporaryFolder();
  const file = join(profile, 'Default', 'Preferences');
  const options = { origin: 'http://own', port: 1, guardCookie: { name: '', value: '' }, debuggingPort: null };
  const start = () => {
    writePreferences(profile, { ...options, isDark: false, placements: {} });
    return JSON.parse(readFileSync(file, 'utf8'));
  };
  const own = start().intl.selected_languages;
  expect(own).toMatch(new RegExp(`^${SYSTEM_LOCALE}\\b`));
  const spellcheck = { dictionaries: ['xh', 'zu'] };
  // The system's entries stand in the middle, so the next start has to move them without doubling
  // them: "xh,en-US,en,zu" becomes "en-US,en,xh,zu".
  writeFileSync(file, JSON.stringify({ intl: { selected_languages: `xh,${own},zu` }, spellcheck }));
  expect(start()).toMatchObject({ intl: { selected_languages: `${own},xh,zu` }, spellcheck });
});
