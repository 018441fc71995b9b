/*
 * Measures the calendar's event editor in a running client, with three events created beforehand:
 * a plain one, one with 100 guests and one with a long description. `openings` opens and closes
 * the editor within the page and serves both the times and the heap figure. `gridTimes` comes
 * last, because it replaces the availability answers and wraps the page's requests for good.
 * Client and page both use UTC, so that the events fall on the day and hours they were created
 * for.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { folderId } from '../tests/mailbox.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';

const USER = 'empty';

/** What opening the event editor costs in the running client. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const results: { name: string; value: number; unit: string }[] = [];
  const add = (name: string, times: number[]) => {
    results.push({ name: `event editor: ${name}`, value: times.sort((a, b) => a - b)[times.length >> 1], unit: 'ms' });
  };
  const client = await TestClient.start('--time-zone', 'UTC');
  try {
    await createEvents(client);
    const page = await client.signIn(USER, '#calendar', { timezoneId: 'UTC' });
    const firsts: number[] = [];
    // the first round fills the browser's cache
    for (let run = 0; run <= 5; run++) {
      // A fresh page has to load the editor's code again, so a round yields one first opening.
      await page.reload();
      await page.waitForTimeout(1500);
      firsts.push(...(await openings(page, 'Alone', 1)));
    }
    // Six rounds without the first leave five times, whose median is at index 2.
    add('the first opening', firsts.slice(1));
    add('from a double click to the caret', await openings(page, 'Alone', 15));
    add('the same with 100 guests', await openings(page, 'Crowd', 15));
    add('the same with 100,000 characters of broken links', await openings(page, 'Links', 7));
    const value = await heapGrowth(page, () => openings(page, 'Crowd', 300));
    add('100 rows of availability with 20 intervals each, from the answer to its paint', await gridTimes(page));
    return [...results, { name: 'event editor: heap left by 300 openings', value, unit: 'kB' }];
  } finally {
    await client.stop();
  }
}

async function createEvents(client: TestClient): Promise<void> {
  const today = new Date().toISOString().slice(0, 10).replaceAll('-', '');
  const event = (hour: number, summary: string, user: string, more: object = {}) => {
    // The hours go in without padding, so they need two digits. Hour 10 gives T100000+0000 to
    // T110000+0000.
    const times = { start: `${today}T${hour}0000+0000`, end: `${today}T${hour + 1}0000+0000` };
    return client.as(user, 'Events.create', {
      events: [{ folderId: folderId('calendar', user), summary, ...times, ...more }],
    });
  };
  await event(10, 'Alone', USER);
  await event(12, 'Crowd', USER, {
    attendees: Array.from({ length: 100 }, (_, n) => ({ emailAddress: `guest${n}@south.example` })),
  });
  // A repetition has 30 characters, with a line break in the middle of the link, and 3,333 of them
  // make 99,990.
  const description = 'https://south.example/a\n?id=1\n'.repeat(3333);
  // Another user creates this one and has the measured user as a guest, so that it is opened from
  // the guest's side.
  await event(14, 'Links', 'ben.ortiz', { description, attendees: [{ emailAddress: `${USER}@north.example` }] });
}

async function openings(page: Page, summary: string, count: number): Promise<number[]> {
  const box = page.locator('.calEvent', { hasText: summary });
  // The loop runs in the page, so no round trip to Node enters the times.
  return box.evaluate(async (element, count) => {
    const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const times: number[] = [];
    for (let run = 0; run < count; run++) {
      await painted();
      const start = performance.now();
      element.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
      // The editor counts as open when the focus is inside its window, not as soon as the window
      // exists.
      while (!document.activeElement?.closest('.calEditorWindow')) await new Promise((done) => setTimeout(done));
      await painted();
      times.push(performance.now() - start);
      // The pause comes after the time is taken. The 300 openings for the heap go without it.
      await new Promise((done) => setTimeout(done, count > 100 ? 0 : 100)); // rooms and availability arrive
      document.activeElement.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    }
    return times;
  }, count);
}

/** Pages through the days of the meeting with 100 guests. The wait for the next frame isn't measured. */
async function gridTimes(page: Page): Promise<number[]> {
  // Answers the availability calls here with made-up intervals, so the server's work plays no
  // part. Other calls go through.
  await page.route('**/api/jsonrpc/**', (route) => {
    const { id, method, params } = route.request().postDataJSON();
    if (method !== 'FreeBusy.get') return route.continue();
    // Keeps the day and the T of the requested start, nine characters, and puts a new time behind
    // them.
    const at = (hour: number, minute: number) =>
      `${params.start.slice(0, 9)}${String(hour).padStart(2, '0')}${minute}00+0000`;
    // Varies status and start by row. Row 25 has its fourth interval, n = 3, as Tentative from
    // 05:15 to 05:55. Starts lie between minutes 10 and 29, so they precede the end.
    const list = params.userAddresses.map((_: string, row: number) =>
      Array.from({ length: 20 }, (_, n) => ({
        status: ['Busy', 'Tentative', 'OutOfOffice'][(row + n) % 3],
        start: at(n + 2, 10 + (row % 20)),
        end: at(n + 2, 55),
      })),
    );
    return route.fulfill({ contentType: 'application/json-rpc', json: { jsonrpc: '2.0', id, result: { list } } });
  });
  await page.locator('.calEvent', { hasText: 'Crowd' }).dispatchEvent('dblclick');
  await page.getByRole('button', { name: 'Find meeting time…' }).click();
  await page.locator('.calFreeBusyTimeSection').first().waitFor({ state: 'attached' });
  const next = page.locator('.calFreeBusy').getByRole('button', { name: 'Next' });
  return next.evaluate(async (button: HTMLElement) => {
    const { send } = XMLHttpRequest.prototype;
    // Does nothing until a run puts its own `done` here, so an answer from before the loop is
    // ignored.
    let answered = (_start: number) => {};
    XMLHttpRequest.prototype.send = function (body) {
      let start = 0;
      if (String(body).includes('"FreeBusy.get"')) {
        // Set anew at each change of state, so the last one, when the answer is complete, is what
        // remains at `loadend`.
        this.addEventListener('readystatechange', () => (start = performance.now()));
        this.addEventListener('loadend', () => answered(start));
      }
      send.call(this, body);
    };
    const times: number[] = [];
    for (let run = 0; run < 15; run++) {
      const start = await new Promise<number>((done) => {
        answered = done;
        button.click();
      });
      // Gives chained promise callbacks their turns, so that drawing done in microtasks is
      // finished before the check.
      for (let turn = 0; turn < 50; turn++) await Promise.resolve();
      if (!document.querySelector('.calFreeBusyTimeSection')) throw new Error('The grid is not drawn.');
      const script = performance.now() - start;
      await new Promise(requestAnimationFrame);
      // Restarts the clock in the frame, which leaves out the wait for it. With 8 ms of script, 10
      // ms of waiting and 5 ms for the frame, the time is 13.
      const frame = performance.now();
      await new Promise((done) => setTimeout(done));
      times.push(script + performance.now() - frame);
    }
    return times;
  });
}
