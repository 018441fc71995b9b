/*
 * Signs in to a test client and measures the webmail's settings in one browser page, stage after
 * stage: opening the Email page from the mail list, going back to pages under the older look, many
 * changes of page between two memory readings, and a long sync list. The order matters. The look
 * chosen for the second stage stays on for the later ones, and the made-up folder list is put in
 * place only after the memory has been read.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { sinceLastAnswer } from './helpers/sinceLastAnswer.ts';

const RUNS = 9;
const PAGES = ['mailOptions', 'outOfOfficeOptions', 'delegation', 'languageTimeOptions', 'quotaInfo', 'syncFolders'];
const FOLDERS = 2000;
/** Whole rounds, so that the memory is measured twice on the same page. */
const CHANGES = 204;

/** How fast the settings open and change their page, and whether that leaves memory behind. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    const openings: number[] = [];
    // Because of `<=` this makes ten runs; `openings.slice(1)` leaves the first out as a warm-up,
    // and the median is taken of nine.
    for (let run = 0; run <= RUNS; run++) {
      await page.goto(`${client.origin}/webmail/#mail`);
      // Going to an address that differs only in its hash keeps the document, so it takes a reload
      // to start the client afresh.
      await page.reload();
      await page.getByRole('option').first().waitFor();
      await page.waitForTimeout(500); // a user doesn't click at once either
      openings.push(await page.evaluate(timeToEmailPage));
    }

    // the older look asks the server at every visit
    await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
    await page.reload();
    await page.locator('.settingsModule').waitFor();
    const visits = new Map(PAGES.map((id): [string, number[]] => [id, []]));
    // Opens each page once, untimed. Going backwards ends on `mailOptions`, while the timed rounds
    // start with `syncFolders`, so the hash changes at every visit. `visit` waits for that change
    // and would hang without it.
    for (const id of [...PAGES].reverse()) {
      await page.evaluate((hash) => location.assign(hash), `#settings/${id}`);
      await page.waitForTimeout(500);
    }
    for (let run = 0; run < RUNS; run++) {
      for (const id of [...PAGES].reverse()) visits.get(id)?.push(await timeFromAnswer(page, id));
    }
    let visited = 0;
    const memoryAfterChanges = async () => {
      // Counting up first starts at index 1, as the page already stands on index 0. 204 changes
      // are 34 rounds of six pages, so both calls end on `mailOptions`.
      for (let n = 0; n < CHANGES; n++) await timeFromAnswer(page, PAGES[++visited % PAGES.length]);
      return memoryOf(page);
    };
    const before = await memoryAfterChanges(); // by then the engine has compiled what runs often
    const after = await memoryAfterChanges();

    await page.route('**/jsonrpc/**', (route) => {
      const { id, method } = route.request().postDataJSON();
      if (method !== 'Integration.getASyncFolderList') return route.fallback();
      // The shift by three puts eight folders under one parent: `f8` to `f15` lie in `f1`, and
      // `f17` lies in `f2`.
      const list = Array.from({ length: FOLDERS }, (_, n) => ({
        id: `f${n}`,
        parentId: `f${n >> 3}`,
        name: `Folder ${n}`,
      }));
      return route.fulfill({ contentType: 'application/json-rpc', json: { jsonrpc: '2.0', id, result: { list } } });
    });
    const longLists: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      // Leaves the sync list, untimed, so that the next visit is a change of page again.
      await timeFromAnswer(page, 'quotaInfo');
      longLists.push(await timeFromAnswer(page, 'syncFolders'));
    }

    return [
      { name: 'settings: from the click to the filled Email page', value: median(openings.slice(1)), unit: 'ms' },
      ...[...visits].map(([id, times]) => ({
        name: `settings: ${id} again, from its answer to the laid-out page`,
        value: median(times),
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
  document.querySelector<HTMLElement>('button[aria-label="Settings"]')?.click();
  return new Promise((done) => {
    const look = () => {
      const frame = document.querySelector<HTMLIFrameElement>('.mailOptions:not(.hasNoValues) iframe');
      if (frame?.contentDocument?.body?.textContent) done(performance.now() - start);
      else requestAnimationFrame(look);
    };
    look();
  });
}

async function timeFromAnswer(page: Page, id: string): Promise<number> {
  return sinceLastAnswer(page, await page.evaluate(visit, id));
}

/** Runs in the page: goes to a page, and gives the moment at which its values are drawn and laid out. */
async function visit(id: string): Promise<number> {
  const isDrawn = () => {
    const shown = document.querySelector('.settingspanel:not([hidden]) > .panelBody:not([inert])');
    const lists = [...(shown?.querySelectorAll('.syncFolderList') ?? [])];
    // `every` holds for no lists at all, so a page without a sync list counts as drawn once its
    // panel shows. A sync list must have at least two folders.
    return shown !== null && lists.every((list) => list.querySelectorAll('.syncFolder').length > 1);
  };
  performance.clearResourceTimings();
  location.assign(`#settings/${id}`);
  // The event comes in a later task, so a listener added after the assignment still hears it.
  await new Promise((done) => addEventListener('hashchange', done, { once: true }));
  await new Promise<void>((done) => {
    const observer = new MutationObserver(() => {
      if (!isDrawn()) return;
      observer.disconnect();
      done();
    });
    // Attributes are watched too, since `hidden` and `inert` can be all that changes when a panel
    // shows.
    observer.observe(document.body, { attributes: true, childList: true, subtree: true });
  });
  // Asking for a box forces the pending layout, which puts its cost before the moment returned.
  document.body.getBoundingClientRect();
  return performance.now();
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
