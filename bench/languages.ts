/*
 * Signs in once, then stores English and Russian by turns as the user's language and starts the
 * client again after each change. Each start yields the time until the list is seen and the number
 * of translation files that were requested. The times are reported as a difference of medians, so
 * that what both starts share drops out. The sizes of the tables are taken apart from this, for
 * each language that the server offers.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { median, packedSize, SEEN, startAgain, watchStart } from './start.ts';

const RUNS = 41;

/** What a start in another language costs beside one in English: tables, their size, and time with a warm cache. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    await watchStart(page);
    const times: Record<string, number[]> = { en: [], ru: [] };
    const tables: Record<string, number> = {};
    // by turns, so that a busy moment of the machine slows both
    for (let run = 0; run < RUNS; run++) {
      for (const lang of ['en', 'ru']) {
        await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { lang } } });
        times[lang].push((await startAgain(page))[SEEN.list].time);
        // Each round overwrites the count, so the last start in each language is the one reported.
        tables[lang] = await tablesOf(page);
      }
    }
    const { languages } = await client.as('anna.berg', 'Session.getAvailableLanguages');
    // A code that is listed twice is measured and counted once.
    const codes = new Set<string>(languages.map(({ shortCode }: { shortCode: string }) => shortCode));
    const sizes = await Promise.all(
      [...codes].map((code) => packedSize(`${client.origin}/webmail/translations/${code}.js`)),
    );
    return [
      { name: 'languages: tables for an English start', value: tables.en, unit: '' },
      { name: 'languages: tables for a Russian start', value: tables.ru, unit: '' },
      {
        name: `languages: the largest of ${codes.size} tables, packed by Brotli`,
        value: Math.max(...sizes),
        unit: 'kB',
      },
      {
        name: 'languages: from the address to the mails, Russian beyond English',
        value: median(times.ru) - median(times.en),
        unit: 'ms',
      },
    ];
  } finally {
    await client.stop();
  }
}

/**
 * Resource timing also lists files that came from the HTTP cache, so a warm cache doesn't hide a
 * table.
 */
const tablesOf = (page: Page) =>
  page.evaluate(
    () => performance.getEntriesByType('resource').filter(({ name }) => name.includes('/translations/')).length,
  );
