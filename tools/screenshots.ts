import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import build from './build.ts';

const FOLDER = 'docs';
const NOW = '2026-03-11T10:20:00+01:00';
const USER = 'anna.berg';

/** Takes the pictures of README.md, from the client that was built last. */
export default async function screenshots(): Promise<void> {
  if (!existsSync('dist/server/main.js') || !existsSync('dist/client/index.html')) await build(['--web']);
  mkdirSync(FOLDER, { recursive: true });
  // with fixed data and clocks, the pictures change only with the client
  const client = await TestClient.start('--now', NOW, '--time-zone', 'Europe/Oslo');
  try {
    const page = await signIn(client);
    await page.getByRole('option').filter({ hasText: 'Four small signs for the park' }).click();
    await take(page, 'mail');

    await page.goto(`${client.origin}/webmail/#calendar`);
    await page.getByRole('button', { name: 'Next', exact: true }).click();
    await page.locator('.calEvent:visible').filter({ hasText: 'Reading group' }).waitFor();
    await page.evaluate(() => {
      document.documentElement.dataset.mode = 'dark';
    });
    await take(page, 'calendar');
  } finally {
    await client.stop();
  }
}

async function signIn(client: TestClient): Promise<Page> {
  await client.side('state', { user: USER, reminders: 'dismissed', assistantUser: { provisioning: 'unknown' } });
  const page = await client.open('/webmail/login/', USER, { reducedMotion: 'reduce' });
  await page.clock.install({ time: new Date(NOW) });
  await client.fillIn(page, USER);
  await page.getByRole('button', { name: /% full/ }).waitFor(); // comes last
  return page;
}

/** As WebP, which is a tenth of a PNG. */
async function take(page: Page, name: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const capture = async () => (await session.send('Page.captureScreenshot', { format: 'webp', quality: 80 })).data;
  // names and photos load one after the other: the screen is complete when it no longer changes
  let [before, now] = ['', await capture()];
  for (let tries = 0; before !== now && tries < 20; tries++) {
    await page.waitForTimeout(500);
    [before, now] = [now, await capture()];
  }
  writeFileSync(`${FOLDER}/${name}.webp`, now, 'base64');
}
