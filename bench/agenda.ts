/*
 * Times printing, the agenda and the merging of invitations, each on a page signed in as another
 * user. `instrument` wraps the page's requests and `window.open` and collects the times in the
 * global `probe`, which the functions outside the page read. An init script takes effect only at
 * the next load, so each page must be reloaded before `probe` exists. Reading comes after
 * `probe.settled()`, when the awaited answers have been noted.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { folderId } from '../tests/mailbox.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { timeScrolling } from './helpers/timeScrolling.ts';

const RUNS = 7;
const ROWS = 5000;
const UPDATES = 500;

/** What the page gets from `instrument`. */
declare const probe: {
  /** For each answer, from its arrival to the end of its script, and to its paint. */
  answers: { method: string; script: number; painted: number }[];
  /**
   * Matching requests that are sent but not yet noted in `answers`.
   */
  running: number;
  /** From the opening of each print window to its dialog. */
  prints: number[];
  /**
   * Ends after three pauses of 20 ms in a row with nothing running; a request seen at a check
   * starts the count again.
   */
  settled(): Promise<void>;
};

/** What the agenda, the list of invitations and printing cost in the running client. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const results: { name: string; value: number; unit: string }[] = [];
  const add = (name: string, times: number[]) => {
    results.push({ name, value: times.sort((a, b) => a - b)[times.length >> 1], unit: 'ms' });
  };
  const client = await TestClient.start();
  try {
    const page = await client.signIn('big', '#calendar');
    await page.addInitScript(instrument);
    await page.reload();
    await page.locator('.calEvent').first().waitFor();
    add('print: a week of 200, from the click to the dialog', await printTimes(page));

    await switchTo(page, 'Agenda');
    const trips = async () => {
      for (let trip = 0; trip < 10; trip++) await page.evaluate(travel);
    };
    results.push({
      name: 'agenda: heap left by the second ten trips through a year',
      value: await heapGrowth(page, trips),
      unit: 'kB',
    });

    await client.side('state', { user: 'empty', reminders: 'dismissed' });
    await create(client, 'empty', ROWS, {});
    const full = await client.signIn('empty', '#calendar');
    await full.addInitScript(instrument);
    add(`agenda: ${ROWS} rows, from the answer to their paint`, await agendaTimes(full));
    add(
      'agenda: script per frame of scrolling',
      await full.evaluate(timeScrolling, { selector: '.agendaPanel > .rowView', step: 60 }),
    );

    const attendees = [{ emailAddress: 'anna.berg@north.example', role: 'RoleRequiredAttendee', isNotified: true }];
    await create(client, 'clara.novak', UPDATES, { attendees });
    const anna = await client.signIn('anna.berg');
    await anna.addInitScript(instrument);
    add(`invitations: script to merge and pair ${UPDATES} updates`, await inboxTimes(anna));
    return results;
  } finally {
    await client.stop();
  }
}

/** Spread over the coming three weeks, which the agenda's first request covers. */
function create(client: TestClient, user: string, count: number, more: object): Promise<unknown> {
  // The UTC day and an hour without a zone, such as 20300105T100000. Hours run from 10 to 18, so
  // they need no padding.
  const stamp = (day: number, hour: number) =>
    `${new Date(Date.now() + day * 86_400_000).toISOString().slice(0, 10).replaceAll('-', '')}T${hour}0000`;
  const events = Array.from({ length: count }, (_, index) => {
    // Event 30 falls on day 2 + 9 = 11 at 10 + 6 = 16 o'clock. As 21 and 8 share no divisor, all
    // 168 slots are used before one repeats; 5000 events put about 30 in each.
    const [day, hour] = [2 + (index % 21), 10 + (index % 8)];
    const times = { start: stamp(day, hour), end: stamp(day, hour + 1), reminder: { isSet: false } };
    return { folderId: folderId('calendar', user), summary: `Event ${index}`, ...times, ...more };
  });
  return client.as(user, 'Events.create', { events });
}

async function switchTo(page: Page, view: string): Promise<void> {
  await page.locator('.calSwitcher button').click();
  await page.getByRole('menuitem', { name: view }).click();
  await page.evaluate(() => probe.settled());
}

async function printTimes(page: Page): Promise<number[]> {
  for (let run = 0; run < RUNS; run++) {
    await page.evaluate(() => probe.settled());
    // The wait for the popup begins before the click, or a quick window could be missed.
    const [sheet] = await Promise.all([page.waitForEvent('popup'), page.locator('.calPrint button').click()]);
    // `prints` keeps growing over the runs: run 0 waits for its first entry, run 1 for its second.
    await page.waitForFunction((count) => probe.prints.length > count, run);
    await sheet.close();
  }
  return page.evaluate(() => probe.prints);
}

/** Each time in a new page, whose store is empty. */
async function agendaTimes(page: Page): Promise<number[]> {
  const times: number[] = [];
  // This load brings in the probe. The view chosen next must outlast the reloads in the loop,
  // which waits for agenda rows without switching again.
  await page.reload();
  await switchTo(page, 'Agenda');
  for (let run = 0; run < RUNS; run++) {
    await page.reload();
    await page.locator('.agendaRow').first().waitFor();
    await page.evaluate(() => probe.settled());
    // Only the first such answer after the load counts; 0 stands for none.
    times.push(
      await page.evaluate(() => probe.answers.find(({ method }) => method === 'Occurrences.get')?.painted ?? 0),
    );
  }
  return times;
}

async function inboxTimes(page: Page): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    await page.reload();
    // Waits until the button's label carries a number of at least three digits.
    await page.getByRole('button', { name: /^Calendar, \d{3}/ }).waitFor();
    await page.evaluate(() => probe.settled());
    const answers = await page.evaluate(() => probe.answers);
    // Adds up the script time of all matching answers since the load, as the work may be spread
    // over several.
    times.push(answers.reduce((sum, { script }) => sum + script, 0));
  }
  return times;
}

// --- these run in the page

function instrument(): void {
  const own: typeof probe = {
    answers: [],
    running: 0,
    prints: [],
    async settled() {
      for (let quiet = 0; quiet < 3; quiet = own.running > 0 ? 0 : quiet + 1)
        await new Promise((done) => setTimeout(done, 20));
    },
  };
  Object.assign(window, { probe: own });
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    // Bodies that aren't text or name none of these methods are sent on unmeasured.
    const method = typeof body === 'string' && /"((?:Occurrences|Events)\.get\w*)"/.exec(body)?.[1];
    if (method) {
      let start = 0;
      own.running++;
      // Fires at each change of state; the last one, when the answer is complete, sets the value
      // that counts.
      this.addEventListener('readystatechange', () => (start = performance.now()));
      this.addEventListener('loadend', async () => {
        // the client draws in microtasks, which run before this goes on; the wait for the frame isn't measured
        for (let turn = 0; turn < 50; turn++) await Promise.resolve();
        const script = performance.now() - start;
        await new Promise(requestAnimationFrame);
        const frame = performance.now();
        await new Promise((done) => setTimeout(done));
        // With the script done at 40 ms, the frame beginning at 52 and the timer firing at 60,
        // this gives 40 + 60 - 52 = 48, without the 12 ms of waiting.
        own.answers.push({ method, script, painted: script + performance.now() - frame });
        // Counted down only after the answer is noted, so that `settled` can't end before its
        // figures are there.
        own.running--;
      });
    }
    send.call(this, body);
  };
  const { open } = window;
  window.open = (...args) => {
    const [start, opened] = [performance.now(), open(...args)];
    // Replaces the new window's print function, so no dialog opens to block the run; the call
    // itself marks the end of the measured time.
    if (opened) opened.print = () => own.prints.push(performance.now() - start);
    return opened;
  };
}

/** To the end of the list and back, until nothing more comes. */
async function travel(): Promise<void> {
  const list = document.querySelector('.agendaPanel > .rowView');
  if (!list) return;
  for (const direction of [1, 0]) {
    // Jumps again as long as the last jump brought answers. With 3 noted before a jump and 4
    // after, it goes on; with 4 and still 4, it ends.
    for (let before = -1; before !== probe.answers.length; await probe.settled()) {
      before = probe.answers.length;
      // The height is read anew each time, because loaded rows can make the list longer.
      list.scrollTop = direction * list.scrollHeight;
    }
  }
  // Emptied so that the probe's own notes don't pile up in the measured heap.
  probe.answers.length = 0;
}
