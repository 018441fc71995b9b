import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { timeScrolling } from './helpers/timeScrolling.ts';

const RUNS = 15;
/** The user `big` has 200 occurrences in each of so many weeks before and after today. */
const WEEKS = { before: 10, after: 40 };

/** What the page gets from `instrument`. */
declare const probe: {
  /** For each answer with occurrences, from its arrival until it is painted. */
  answers: number[];
  running: number;
  /** How long something takes until its frame is painted. */
  time(work: () => void): Promise<number>;
  /** Ends when no occurrences are on their way. */
  settled(): Promise<void>;
  step(name: 'Next' | 'Previous'): void;
};

/** What the calendar's grids cost in the running client, with 10,000 occurrences in the store. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const results: { name: string; value: number; unit: string }[] = [];
  const add = (name: string, times: number[]) => {
    results.push({ name: `calendar: ${name}`, value: times.sort((a, b) => a - b)[times.length >> 1], unit: 'ms' });
  };
  const client = await TestClient.start();
  try {
    const page = await client.signIn('big');
    await page.addInitScript(instrument);
    add('from the first click to a filled week', await openings(page, `${client.origin}/webmail/`));

    await page.evaluate(loadWeeks, WEEKS);
    const week = `a week of ${await page.locator('.calEvent').count()}`;
    add(`${week}, from a step to its paint`, await page.evaluate(timeSteps, RUNS));
    add(
      'script per frame of scrolling',
      await page.evaluate(timeScrolling, { selector: '.calScroller', step: 24, turnsAfter: 20 }),
    );
    add('script per move of a drag', await dragTimes(page));
    const growth = await heapGrowth(page, () => page.evaluate(stepWithoutRest, 500));
    results.push({ name: 'calendar: heap left by 500 steps', value: growth, unit: 'kB' });
    add(`${week}, read anew, from the answer to its paint`, await answerTimes(page));

    await page.getByRole('treeitem', { name: 'Trades' }).locator('.treeCheck').click();
    await page.locator('.calSwitcher').click();
    await page.getByText('Month', { exact: true }).click();
    await page.locator('.monthView .calEvent').first().waitFor();
    add('a month of 1,500, from a step to its paint', await page.evaluate(timeSteps, RUNS));
    add('a month of 1,500, read anew, from the answer to its paint', await answerTimes(page));
    return results;
  } finally {
    await client.stop();
  }
}

/** Each time in a page that has shown nothing but mail; the first fills the browser's cache. */
async function openings(page: Page, address: string): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run <= 7; run++) {
    await page.goto('about:blank');
    await page.goto(`${address}#mail`);
    await page.getByRole('option').first().waitFor();
    await page.waitForTimeout(1500);
    times.push(await page.getByRole('button', { name: /^Calendar/ }).evaluate(timeOpening));
  }
  return times.slice(1);
}

/** Unchecks a calendar and checks it again, so that the shown days are read anew. */
async function answerTimes(page: Page): Promise<number[]> {
  const times: number[] = [];
  const check = page.locator('.treeCheck:visible').first();
  for (let run = 0; run < 7; run++) {
    await check.click();
    await page.evaluate(() => probe.settled().then(() => probe.answers.splice(0)));
    await check.click();
    times.push(await page.evaluate(() => probe.settled().then(() => probe.answers[0])));
  }
  return times;
}

/** Every move reaches another row, which is the costly case. */
async function dragTimes(page: Page): Promise<number[]> {
  const { mouse } = page;
  await page.locator('.calPartDay').nth(10).hover();
  await mouse.down();
  const times = await page.evaluateHandle(() => {
    const taken: number[] = [];
    let start = 0;
    // these two run before and after the drag's own listener
    addEventListener('pointermove', () => (start = performance.now()), { capture: true });
    addEventListener('pointermove', () => taken.push(performance.now() - start));
    return taken;
  });
  for (let move = 0; move < 100; move++) await mouse.move(450 + (move % 20) * 40, 300 + (move % 12) * 24);
  await page.locator('.calDragElement').waitFor();
  await mouse.up();
  await page.evaluate(() => probe.settled());
  return times.jsonValue();
}

// --- these run in the page

function instrument(): void {
  const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));
  // a message that is sent within a frame arrives when that frame has been painted
  const afterPaint = () =>
    new Promise((done) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = done;
      port2.postMessage(0);
    });
  const own: typeof probe = {
    answers: [],
    running: 0,
    async time(work) {
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      work();
      await afterPaint();
      return performance.now() - start;
    },
    async settled() {
      for (let quiet = 0; quiet < 3; quiet = own.running > 0 ? 0 : quiet + 1) await pause(30);
    },
    step: (name) => document.querySelector<HTMLElement>(`.calToolbar button[aria-label="${name}"]`)?.click(),
  };
  Object.assign(window, { probe: own });
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    if (typeof body === 'string' && body.includes('"Occurrences.get"')) {
      let start = 0;
      own.running++;
      this.addEventListener('readystatechange', () => (start = performance.now()));
      this.addEventListener('loadend', async () => {
        // the client draws in microtasks, which run before this goes on; the wait for the frame isn't measured
        for (let turn = 0; turn < 50; turn++) await Promise.resolve();
        const script = performance.now() - start;
        own.answers.push(script + (await own.time(() => undefined)));
        own.running--;
      });
    }
    send.call(this, body);
  };
}

async function timeOpening(button: HTMLElement): Promise<number> {
  const start = performance.now();
  button.click();
  while (!document.querySelector('.calEvent')) await new Promise(requestAnimationFrame);
  await new Promise((done) => setTimeout(done));
  return performance.now() - start;
}

/** Walks through all the weeks and comes back to today. */
async function loadWeeks({ before, after }: typeof WEEKS): Promise<void> {
  for (const count of [-before, before + after, -after]) {
    for (let week = 0; week < Math.abs(count); week++) {
      probe.step(count < 0 ? 'Previous' : 'Next');
      await probe.settled();
    }
  }
}

async function timeSteps(count: number): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < 2 * count; run++) {
    await probe.settled();
    times.push(await probe.time(() => probe.step(run % 2 ? 'Previous' : 'Next')));
  }
  return times;
}

async function stepWithoutRest(count: number): Promise<void> {
  for (let run = 0; run < count; run++) {
    probe.step(run % 20 < 10 ? 'Next' : 'Previous');
    await new Promise((done) => setTimeout(done));
  }
}
