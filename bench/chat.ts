/*
 * Measures the chat in a running client by wrapping the page's WebSocket and timers before the
 * client's own scripts run. The wrapper files the cost of an answer under the method that asked
 * for it in the page's `probe`, and `timeOf` waits on the Node side until such a time is there.
 * `repeat` clears the method's entry, causes a change and reads the new time. The searches time
 * themselves in the page, and the last figure is the heap that is left after many changes of
 * conversation.
 */
import type { Page } from 'playwright';
import { contact, messages, setSettings, writeToAnna } from '../tests/chat.ts';
import { TestClient } from '../tests/client.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';

const RUNS = 11;
const ANNA = 'anna.berg';

/** What the page gets from `instrument`. */
declare const probe: {
  /** For each method, how long each of its answers and pushes took until the page was laid out. */
  times: Record<string, number[] | undefined>;
  laidOut(start: number): Promise<number>;
};

/** What 5,000 people and 2,000 messages cost in the running client. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const results: { name: string; value: number; unit: string }[] = [];
  const add = (name: string, times: number[]) => {
    // Sorts the caller's array in place. The shift halves the length and rounds down, so 11 times
    // give index 5.
    results.push({ name: `chat: ${name}`, value: times.sort((a, b) => a - b)[times.length >> 1], unit: 'ms' });
  };
  const client = await TestClient.start();
  try {
    const chats = [
      { partner: 'clara.novak', count: 2600 },
      { partner: 'luca.ferri', count: 100 },
    ];
    await client.side('state', { user: ANNA, users: 5000, chats });
    await setSettings(client, { im: { infoMessage: false, filter: 'online' } });
    const page = await client.signIn(ANNA, '#messages');
    // An init script runs at the next navigation, not in the page already open, so the wrapper is
    // there only from the first reload below.
    await page.addInitScript(instrument);

    const firstAnswers: number[] = [];
    for (let run = 0; run < 5; run++) {
      // Asked for before each reload, so that the delay is in place when the new page subscribes.
      await client.side('fault', { kind: 'delay', ms: 2500, match: { method: 'im.subscribePresence' } });
      await page.reload();
      firstAnswers.push(await timeOf(page, 'im.subscribePresence'));
    }
    add('5,000 people, from the first presence answer to rows', firstAnswers);
    const repeat = async (method: string, cause: (run: number) => Promise<unknown>, runs = RUNS) => {
      const times: number[] = [];
      for (let run = 0; run < runs; run++) {
        // The page keeps the first time for a method until it is deleted. Without this, `timeOf`
        // would return the previous run's time at once.
        await page.evaluate((name) => delete probe.times[name], method);
        await cause(run);
        times.push(await timeOf(page, method));
      }
      return times;
    };
    // Alternates between two states, offline in run 0 and away in run 1, so that each run differs
    // from the one before.
    const toggle = (run: number) =>
      client.side('state', { user: 'aisha.rahman', presence: run % 2 ? 'away' : 'offline' });
    add('one change of presence, which moves rows', await repeat('im.subscribePresence', toggle));
    add('a search of 5,000', await page.evaluate(timeSearches));

    const change = (run: number) => contact(page, run % 2 ? 'Luca' : 'Clara').click();
    add('100 messages, from answer to rows', await repeat('im.subscribeMessages', change));
    const toTop = () => page.getByRole('log').evaluate((log) => log.scrollTo(0, 0));
    // These 38 loads are not recorded. They make the history long before the eleven that count,
    // and the name below takes the number of messages loaded at that moment.
    await repeat('im.getMessages', toTop, 38);
    add(`a page of history, with ${await messages(page).count()} loaded`, await repeat('im.getMessages', toTop));
    await page.getByRole('log').evaluate((log) => log.scrollTo(0, log.scrollHeight));
    const write = () => writeToAnna(client, 'clara.novak', 'One more');
    add(`a new message, with ${await messages(page).count()} loaded`, await repeat('im.subscribeMessages', write));

    const value = await heapGrowth(page, () => page.evaluate(changeConversations, 500));
    return [...results, { name: 'chat: heap left by 500 changes of conversation', value, unit: 'kB' }];
  } finally {
    await client.stop();
  }
}

async function timeOf(page: Page, method: string): Promise<number> {
  // The wait ends at the first truthy value, so a missing entry keeps it going.
  return Number(await (await page.waitForFunction((name) => probe.times[name]?.[0], method)).jsonValue());
}

// --- these run in the page

/** Adds up the handler of a socket message and the short timers that it starts, without the waits between them. */
function instrument(): void {
  // Playwright sends the source of this function to the page, so it can't use imports or constants
  // of this module. The type of `probe` is fine, as types vanish before it runs.
  const own: typeof probe = {
    times: {},
    // the client draws in microtasks, which get their turns first
    async laidOut(start) {
      for (let turn = 0; turn < 50; turn++) await Promise.resolve();
      document.body.getBoundingClientRect();
      return performance.now() - start;
    },
  };
  const methods = new Map<number, string>();
  const later = window.setTimeout.bind(window);
  let current: { total: number } | undefined;
  const { send } = WebSocket.prototype;
  // Remembers which method belongs to an id, since an answer carries the id but not the method.
  WebSocket.prototype.send = function (text) {
    const { id, method } = JSON.parse(String(text));
    methods.set(id, method);
    send.call(this, text);
  };
  // Turns an assignment to `onmessage` into a listener that puts the measurement around the
  // client's handler.
  Object.defineProperty(WebSocket.prototype, 'onmessage', {
    set(this: WebSocket, handle: (event: MessageEvent) => void) {
      this.addEventListener('message', async (event) => {
        const method = methods.get(Number(/"id":(\d+)/.exec(event.data)?.[1])) ?? '';
        // `current` is set just while the handler runs synchronously. A timer started in that time
        // keeps this same object and adds its own cost to it later.
        const cost = (current = { total: 0 });
        const start = performance.now();
        handle(event);
        current = undefined;
        cost.total += await own.laidOut(start);
        // Waits 20 ms so that the short timers can add their share first, and uses the unwrapped
        // timer so as not to measure itself. With 6 ms in the handler and 3 ms in a timer, the
        // entry is 9.
        later(() => (own.times[method] ??= [cost.total]), 20);
      });
    },
  });
  Object.assign(window, {
    probe: own,
    setTimeout(run: () => void, ms = 0) {
      const cost = current;
      // Timers started outside a handler, or with more than 1 ms, pass through unmeasured. Both
      // ways return the real timer's id, so the client can still clear it.
      if (!cost || ms > 1) return later(run, ms);
      return later(async () => {
        const start = performance.now();
        run();
        cost.total += await own.laidOut(start);
      }, ms);
    },
  });
}

/**
 * Runs in the page and relies on the `probe` that `instrument` put on the window.
 */
async function timeSearches(): Promise<number[]> {
  const input = document.querySelector<HTMLInputElement>('.navigationQuickSearch input');
  const press = (key: string) => input?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  const times: number[] = [];
  for (const value of ['c', 'bjo', 'colleague12', 'eli', 'x', 'greta col', 'h', 'colleague', 'ada']) {
    // Lets the work of the previous search settle before the next one starts.
    await new Promise((done) => setTimeout(done, 50));
    Object.assign(input ?? {}, { value });
    input?.dispatchEvent(new Event('input'));
    const start = performance.now();
    press('Home'); // runs the search without its pause
    times.push(await probe.laidOut(start));
  }
  press('Escape');
  return times;
}

async function changeConversations(count: number): Promise<void> {
  for (let run = 0; run < count; run++) {
    const name = run % 2 ? 'Clara' : 'Luca';
    [...document.querySelectorAll<HTMLElement>('.threadRows [role=option]')]
      .find((row) => row.textContent.includes(name))
      ?.click();
    // Both conversations hold at least 100 messages, so this count can be reached for either.
    while (document.querySelectorAll('.message').length !== 100) await new Promise((done) => setTimeout(done, 2));
  }
}
