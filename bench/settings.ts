import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';

const RUNS = 9;
const PAGES = ['mailOptions', 'outOfOfficeOptions', 'delegation', 'languageTimeOptions', 'quotaInfo', 'syncFolders'];
const FOLDERS = 2000;
const CHANGES = 200;

/** How fast the settings open and change their page, and whether that leaves memory behind. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    const openings: number[] = [];
    for (let run = 0; run <= RUNS; run++) {
      await page.goto(`${client.origin}/webmail/#mail`);
      await page.reload();
      await page.getByRole('option').first().waitFor();
      await page.waitForTimeout(500); // as a user would, who doesn't click at once
      openings.push(await page.evaluate(timeToEmailPage));
    }

    // the older look asks the server at every visit
    await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
    await page.reload();
    await page.locator('.settingsModule').waitFor();
    const visits = new Map(PAGES.map((id): [string, number[]] => [id, []]));
    for (let run = 0; run <= RUNS; run++) {
      for (const id of [...PAGES].reverse()) visits.get(id)?.push(await page.evaluate(timeFromAnswer, id));
    }
    const before = await memoryOf(page);
    for (let n = 1; n <= CHANGES; n++) await page.evaluate(timeFromAnswer, PAGES[n % PAGES.length]);
    const after = await memoryOf(page);

    await page.route('**/jsonrpc/**', (route) => {
      const { id, method } = route.request().postDataJSON();
      if (method !== 'Integration.getASyncFolderList') return route.fallback();
      const list = Array.from({ length: FOLDERS }, (_, n) => ({
        id: `f${n}`,
        parentId: `f${n >> 3}`,
        name: `Folder ${n}`,
      }));
      return route.fulfill({ contentType: 'application/json-rpc', json: { jsonrpc: '2.0', id, result: { list } } });
    });
    const longLists: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      await page.evaluate(timeFromAnswer, 'quotaInfo');
      longLists.push(await page.evaluate(timeFromAnswer, 'syncFolders'));
    }

    return [
      { name: 'settings: from the click to the filled Email page', value: median(openings.slice(1)), unit: 'ms' },
      ...[...visits].map(([id, times]) => ({
        name: `settings: ${id} again, from its answer to the laid-out page`,
        value: median(times.slice(1)),
        unit: 'ms',
      })),
      { name: `settings: a sync list of ${FOLDERS} folders`, value: median(longLists), unit: 'ms' },
      {
        name: `settings: heap left by ${CHANGES} changes of page`,
        value: (after.heap - before.heap) / 1000,
        unit: 'kB',
      },
      { name: `settings: nodes left by ${CHANGES} changes of page`, value: after.nodes - before.nodes, unit: '' },
    ];
  } finally {
    await client.stop();
  }
}

/** Runs in the page. */
function timeToEmailPage(): Promise<number> {
  const start = performance.now();
  document.querySelector<HTMLElement>('[role=banner] [aria-label="Settings"]')?.click();
  return new Promise((done) => {
    const look = () => {
      const frame = document.querySelector<HTMLIFrameElement>('.mailOptions:not(.hasNoValues) iframe');
      if (frame?.contentDocument?.body?.textContent) done(performance.now() - start);
      else requestAnimationFrame(look);
    };
    look();
  });
}

/** Runs in the page: goes to a page, and measures from its last answer until its values are drawn and laid out. */
function timeFromAnswer(id: string): Promise<number> {
  performance.clearResourceTimings();
  location.assign(`#settings/${id}`);
  return new Promise((done) => {
    const channel = new MessageChannel(); // unlike a timer it isn't held back, and unlike a frame it doesn't wait
    channel.port1.onmessage = () => {
      const answers = performance.getEntriesByType('resource').filter(({ name }) => name.includes('jsonrpc'));
      const shown = document.querySelector<HTMLElement>('.settingspanel:not([hidden]) > .panelBody:not([inert])');
      const lists = [...(shown?.querySelectorAll('.syncFolderList') ?? [])];
      if (!shown || answers.length === 0 || !lists.every((list) => list.querySelector('.syncFolder'))) {
        channel.port2.postMessage(0);
        return;
      }
      shown.getBoundingClientRect();
      channel.port1.close();
      done(performance.now() - Math.max(...answers.map(({ duration, startTime }) => startTime + duration)));
    };
    addEventListener('hashchange', () => channel.port2.postMessage(0), { once: true });
  });
}

async function memoryOf(page: Page): Promise<{ heap: number; nodes: number }> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes } = await session.send('Memory.getDOMCounters');
  return { heap: usedSize, nodes };
}

function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
