/*
 * Measures long lists of tasks and notes, and then many reminders, in a client that talks to the
 * test server. `instrument` is added as an init script and leaves `probe` on the window: it times
 * how list answers are drawn, collects the functions that run once a minute, and times single
 * actions. The functions at the end run in the page and depend on that probe, so each page is
 * reloaded after the script is added and before anything is timed.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { folder } from '../tests/mailbox.ts';
import { remindingTask } from '../tests/remindingTask.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { measurePage } from './helpers/measurePage.ts';
import { timeScrolling } from './helpers/timeScrolling.ts';

const RUNS = 11;

/** What the page gets from `instrument`. */
declare const probe: {
  /** From the arrival of the latest list answer until its rows are laid out. */
  painted: number;
  /** The functions that the client runs once a minute. */
  minutely: (() => void)[];
  /** How long something takes until the page is laid out again. */
  time(work: () => void): Promise<number>;
};

/** What 5,000 tasks, 2,000 notes and 500 reminders cost in the running client. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const results: { name: string; value: number; unit: string }[] = [];
  const add = (name: string, times: number[]) => {
    // Sorts the given array in place and takes its middle: index 5 of 11 times, index 7 of 15. For
    // an even count it is the upper of the two middle ones, index 50 of 100.
    results.push({ name, value: times.sort((a, b) => a - b)[times.length >> 1], unit: 'ms' });
  };
  add('tasks: a search of 5,000', await measurePage<number[]>('bench/pages/tasks.ts'));
  const client = await TestClient.start();
  try {
    const folders = [
      { parentId: '', name: 'No tasks here', type: 'FTask' },
      { parentId: '', name: 'No notes here', type: 'FNote' },
    ];
    await client.as('big', 'Folders.create', { folders });
    const page = await client.signIn('big');
    await page.addInitScript(instrument);
    // An init script runs only in documents loaded after it was added, and the `goto` calls here
    // that change just the hash load none.
    await page.reload();
    await page.goto(`${client.origin}/webmail/#notes`);
    add('notes: 2,000, from answer to rows', await openings(page, 'No notes here', RUNS));
    await page.goto(`${client.origin}/webmail/#tasks`);
    add('tasks: 5,000, from the last answer to rows', await openings(page, 'No tasks here', RUNS));
    add('tasks: completing one of 5,000', await page.evaluate(timeCompleting));
    add('tasks: moving one of 5,000', await page.evaluate(timeMoving));
    add(
      'tasks: script per frame, scrolled by wheel',
      await page.evaluate(timeScrolling, { selector: '.taskListView', step: 240 }),
    );
    await page.goto(`${client.origin}/webmail/#notes`);
    // Each of the 100 rounds goes to the empty folder and back, which makes the 200 changes in the
    // name.
    const growth = await heapGrowth(page, () => openings(page, 'No notes here', 100));
    results.push({ name: 'notes: heap left by 200 folder changes', value: growth, unit: 'kB' });
    await page.close();

    await client.as('anna.berg', 'Tasks.create', {
      tasks: Array.from({ length: 500 }, (_, n) => remindingTask(`Task ${n}`)),
    });
    client.keepsReminders = true;
    const anna = await client.signIn();
    await anna.addInitScript(instrument);
    await anna.reload();
    await anna.locator('.reminderPopup').waitFor();
    add('reminders: a check of 500, with the pop-up open', await anna.evaluate(timeChecks, 100));
    const left = await heapGrowth(anna, () => anna.evaluate(timeChecks, 1000));
    results.push({ name: 'reminders: heap left by 1,000 checks', value: left, unit: 'kB' });
    return results;
  } finally {
    await client.stop();
  }
}

/** Changes between an empty folder and the module's large one. */
async function openings(page: Page, empty: string, count: number): Promise<number[]> {
  const row = page.locator('.itemList:visible [role=option]').first();
  const large = page.getByRole('treeitem', { name: /^My (tasks|notes)/ });
  const times: number[] = [];
  await row.waitFor();
  for (let run = 0; run < count; run++) {
    await folder(page, empty).click();
    // Without this wait, the one after the next click could be met by a row of the list that is
    // just going away.
    await row.waitFor({ state: 'hidden' });
    await large.click();
    await row.waitFor();
    times.push(await page.evaluate(() => probe.painted));
  }
  return times;
}

// --- these run in the page

function instrument(): void {
  // the client draws in microtasks, which get their turns first
  const laidOut = async (start: number) => {
    // Each turn lets the microtasks queued before it run, so a chain of up to about fifty steps is
    // done before the layout is forced.
    for (let turn = 0; turn < 50; turn++) await Promise.resolve();
    document.body.getBoundingClientRect();
    return performance.now() - start;
  };
  const own: typeof probe = {
    painted: 0,
    minutely: [],
    async time(work) {
      // A timer's pause lets work that is already queued run before the clock starts.
      await new Promise((done) => setTimeout(done, 4));
      const start = performance.now();
      work();
      return laidOut(start);
    },
  };
  // Keeps the original under the same name. A method in an object literal doesn't bind its own
  // name, so the call inside the replacement reaches this constant and not itself.
  const { setInterval } = window;
  Object.assign(window, {
    probe: own,
    setInterval(run: () => void, ms: number) {
      // The function is noted and still scheduled as usual, so the client behaves as before.
      if (ms === 60_000) own.minutely.push(run);
      return setInterval(run, ms);
    },
  });
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    if (typeof body === 'string' && /"method":"(Tasks|Notes)\.get"/.test(body)) {
      let start = 0;
      // Each change of state overwrites `start`, so what stays is the moment of the last one, when
      // the answer is complete; `loadend` fires after it.
      this.addEventListener('readystatechange', () => (start = performance.now()));
      this.addEventListener('loadend', async () => (own.painted = await laidOut(start)));
    }
    send.call(this, body);
  };
}

async function timeCompleting(): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < 15; run++) {
    await new Promise((done) => setTimeout(done, 300));
    // Looked up anew in each run, so that a row which has lost `unChecked` isn't clicked again.
    const check = document.querySelector<HTMLElement>('.listRow .checkColumn.unChecked');
    times.push(await probe.time(() => check?.click()));
  }
  return times;
}

async function timeMoving(): Promise<number[]> {
  const key = { key: 'ArrowDown', altKey: true, bubbles: true, cancelable: true };
  const list = document.querySelector('.taskListView');
  list?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Home', bubbles: true }));
  const times: number[] = [];
  for (let run = 0; run < 15; run++) {
    await new Promise((done) => setTimeout(done, 300));
    // Each run needs an event of its own: one that was sent before would still count as cancelled
    // if a handler had called `preventDefault`.
    times.push(await probe.time(() => list?.dispatchEvent(new KeyboardEvent('keydown', key))));
  }
  return times;
}

async function timeChecks(count: number): Promise<number[]> {
  const times: number[] = [];
  // the reminders start theirs last, after the first check
  const check = probe.minutely[probe.minutely.length - 1];
  // Calls the check directly, one after the other, so that 1,000 checks don't take 1,000 minutes.
  for (let run = 0; run < count; run++) times.push(await probe.time(check));
  return times;
}
