/*
 * Combines two sources: a page built for the benchmark gives the times, and a full client with as
 * many contacts gives the heap left after switching folders. The client starts after the times are
 * taken, so it puts no load on them.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { folder } from '../tests/mailbox.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { measurePage } from './helpers/measurePage.ts';

/** What 25,000 contacts cost: in a page with the cache and the list alone, and for memory in the running client. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const times = await measurePage<Record<string, number[]>>('bench/pages/contacts.ts');
  const results = Object.entries(times).map(([name, runs]) => ({
    name: `25,000 contacts: ${name}`,
    value: runs.sort((a, b) => a - b)[runs.length >> 1],
    unit: 'ms',
  }));
  const client = await TestClient.start();
  try {
    await client.side('state', { user: 'anna.berg', contacts: 25_000 });
    const page = await client.signIn('anna.berg', '#contacts');
    // A round has two changes of folder, so 100 rounds make the 200 in the name below.
    const value = await heapGrowth(page, () => changeFolders(page, 100));
    return [...results, { name: '25,000 contacts: heap left by 200 folder changes', value, unit: 'kB' }];
  } finally {
    await client.stop();
  }
}

async function changeFolders(page: Page, rounds: number): Promise<void> {
  // This entry appears under all contacts but not under Partners, so its coming and going shows
  // that the list has really changed.
  const group = page.getByRole('option').filter({ hasText: 'Book club' });
  await group.waitFor();
  for (let round = 0; round < rounds; round++) {
    await folder(page, 'Partners').click();
    await group.waitFor({ state: 'hidden' });
    await folder(page, 'All contacts').click();
    await group.waitFor();
  }
  await page.waitForTimeout(3000); // the list prepares its search texts, once
}
