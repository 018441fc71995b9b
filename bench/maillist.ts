import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';

const RUNS = 15;

/** What a folder of 6,000 mails costs in the running client: opening it, leafing in it, and going from mail to mail. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn('big');
    await page.evaluate(timeAnswers);
    const folders = page.locator('.mailFolderPanel .listRow');
    const rows = page.locator('.mailListView .listRows:not(.samples) > .listRow');
    const opened: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      for (const name of ['Inbox', 'Building log']) {
        await folders
          .filter({ has: page.getByText(name, { exact: true }) })
          .first()
          .click();
        const time = await nextTime(page);
        if (name !== 'Inbox') opened.push(time);
      }
    }
    const leafed: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      await page.locator('.mailListPagingToolbar').getByRole('button', { name: 'Next page' }).click();
      leafed.push(await nextTime(page));
    }
    await rows.first().click();
    const steps = await page.evaluate(timeSteps);
    const reads = await page.evaluate(timeReads);
    return [
      { name: 'mail list: a folder of 6,000 mails, from answer to rows', value: median(opened), unit: 'ms' },
      { name: 'mail list: its next page, from answer to rows', value: median(leafed), unit: 'ms' },
      { name: 'mail list: from key to selected row', value: median(steps), unit: 'ms' },
      { name: 'mail list: from key to the text of a loaded mail', value: median(reads), unit: 'ms' },
    ];
  } finally {
    await client.stop();
  }
}

interface TimedWindow {
  /** From the arrival of each list answer until its rows are drawn and laid out. */
  times: number[];
}

/** The next time that is noted, taken out. */
export async function nextTime(page: Page): Promise<number> {
  await page.waitForFunction(() => (window as unknown as TimedWindow).times.length > 0);
  return page.evaluate(() => (window as unknown as TimedWindow).times.splice(0)[0]);
}

/** Runs in the page: its listeners run before and after those of the client. */
export function timeAnswers(): void {
  const times: number[] = [];
  Object.assign(window, { times });
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    if (typeof body === 'string' && /"method":"Mails\.get(PageWithId)?"/.test(body)) {
      let start = 0;
      this.addEventListener('readystatechange', () => {
        if (this.readyState === XMLHttpRequest.DONE) start = performance.now();
      });
      this.addEventListener('loadend', () => {
        document.querySelector('.mailListView .listRow')?.getBoundingClientRect();
        times.push(performance.now() - start);
      });
    }
    send.call(this, body);
  };
}

/** Runs in the page: goes down the list, one mail after another. */
async function timeSteps(): Promise<number[]> {
  const list = document.querySelector<HTMLElement>('.mailListView');
  const times: number[] = [];
  for (let step = 0; list && step < 40; step++) {
    const start = performance.now();
    list.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true }));
    list.getBoundingClientRect();
    times.push(performance.now() - start);
    await new Promise((done) => requestAnimationFrame(done));
  }
  return times;
}

/** Runs in the page: goes up the list, where each mail is loaded, and down again, which shows it from memory. */
async function timeReads(): Promise<number[]> {
  const list = document.querySelector<HTMLElement>('.mailListView');
  const press = (key: string) => list?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  const isShown = () => {
    const subject = list?.querySelector('[aria-selected="true"] .subject')?.textContent;
    return subject === document.querySelector('.header-subject')?.textContent;
  };
  const shown = async () => {
    while (!isShown()) await new Promise((done) => setTimeout(done));
  };
  const times: number[] = [];
  for (const key of ['ArrowUp', 'ArrowDown']) {
    for (let step = 0; step < 20; step++) {
      await new Promise((done) => setTimeout(done, 100)); // a user reads each mail for a moment
      const start = performance.now();
      press(key);
      await shown();
      document.querySelector('.letter')?.getBoundingClientRect();
      if (key === 'ArrowDown') times.push(performance.now() - start);
    }
  }
  return times;
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
