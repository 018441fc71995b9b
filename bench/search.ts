/*
 * Measures the search box of a signed-in client with a large mailbox. Once the contacts can be
 * found, two functions run in the page: one times the hints, the other the results after Enter.
 * Both write to the focused element, so the box must be filled first and nothing may take the
 * focus in between.
 */
import { TestClient } from '../tests/client.ts';
import { list } from '../tests/mailbox.ts';

const TEXTS = ['a', 'an', 'ben', 'm', 'mar', 'e', 'li', '12', 's', 'plan', 'the', 'k', 'ro', 'd', 'be'];

/** Hints and results of the search box, for 6,000 mails and 25,000 contacts. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    await client.side('state', { user: 'big', contacts: 25_000 });
    const page = await client.signIn('big');
    await list(page).getByRole('option').first().waitFor();
    await page.getByRole('search').getByRole('combobox').fill('a');
    // The group shows that contacts are found; with 25,000 of them this may take far longer than
    // the usual limit.
    await page.getByRole('group', { name: 'People' }).waitFor({ timeout: 120_000 });
    const median = (name: string, times: number[]) => ({
      name,
      value: times.sort((a, b) => a - b)[times.length >> 1],
      unit: 'ms',
    });
    return [
      median('search: script from the typed text to the hints', await page.evaluate(timeHints, TEXTS)),
      median('search: from the answer to its rows', await page.evaluate(timeResults, TEXTS)),
    ];
  } finally {
    await client.stop();
  }
}

// --- these run in the page

/** Times the input event and the timer that it starts, without the pause between them. */
async function timeHints(texts: string[]): Promise<number[]> {
  const input = document.activeElement as HTMLInputElement; // the box has just been filled
  // Kept before `window.setTimeout` is replaced, for the pauses and for putting it back.
  const { setTimeout } = window;
  const times: number[] = [];
  // The box already holds the first text, so it is left out once: 15 texts twice give 29 runs, and
  // neighbours differ.
  for (const text of [...texts, ...texts].slice(1)) {
    await new Promise((done) => setTimeout(done, 30));
    const timers: (() => void)[] = [];
    // Collects the callbacks instead of waiting for them. The returned numbers are -1, -2 and so
    // on, so clearing one can't stop a real timer.
    Object.assign(window, { setTimeout: (run: () => void) => -timers.push(run) });
    const start = performance.now();
    input.value = text;
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    // Put back before the callbacks run, so that timers which they start are real ones.
    Object.assign(window, { setTimeout });
    for (const run of timers) run();
    for (let turn = 0; turn < 10; turn++) await Promise.resolve();
    times.push(performance.now() - start);
    if (!document.querySelector('.hint')?.textContent?.includes(`"${text}"`)) throw new Error(`No hints for ${text}`);
  }
  return times;
}

async function timeResults(texts: string[]): Promise<number[]> {
  const input = document.activeElement as HTMLInputElement; // the box keeps the focus
  const { send } = XMLHttpRequest.prototype;
  let tell = (_time: number) => {};
  XMLHttpRequest.prototype.send = function (body) {
    if (typeof body === 'string' && body.includes('FULLTEXT')) {
      let start = 0;
      // The moment is overwritten at each change of state, so in the end it is that of the
      // complete answer.
      this.addEventListener('readystatechange', () => (start = performance.now()));
      // `loadend` comes after `load`, so the client's own handlers for the answer have had their
      // turn.
      this.addEventListener('loadend', async () => {
        for (let turn = 0; turn < 50; turn++) await Promise.resolve(); // the client draws in microtasks
        document.body.getBoundingClientRect();
        tell(performance.now() - start);
      });
    }
    send.call(this, body);
  };
  const times: number[] = [];
  for (const text of texts) {
    // `tell` is set before Enter is sent, or a request sent at once would report to the previous
    // text's promise.
    const drawn = new Promise<number>((done) => (tell = done));
    input.value = text;
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    times.push(await drawn);
    await new Promise((done) => setTimeout(done, 200));
  }
  return times;
}
