import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';

const RUNS = 9;
export const SEEN = { frame: '.modules', list: '.modules [role="option"]' };

const ALL_SEEN = 'All has been seen.';

interface Sight {
  /** Milliseconds from the page's request on. */
  time: number;
  /** The scripts that had come by then. */
  scripts: string[];
}

/** What the browser loads before the frame and the mails show, and how long both take from the address on. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    await watchStart(page);
    const runs: Record<string, Sight>[] = [];
    for (let run = 0; run < RUNS; run++) runs.push(await startAgain(page));
    const size = async (selector: string) => {
      const scripts = runs[0]?.[selector]?.scripts ?? [];
      const sizes = await Promise.all(scripts.map(packedSize));
      return sizes.reduce((total, one) => total + one, 0);
    };
    const time = (selector: string) => median(runs.map((seen) => seen[selector]?.time ?? 0));
    return [
      { name: 'start: script before the frame shows, packed by Brotli', value: await size(SEEN.frame), unit: 'kB' },
      { name: 'start: script before the mails show, packed by Brotli', value: await size(SEEN.list), unit: 'kB' },
      { name: 'start: from the address to the frame, warm cache', value: time(SEEN.frame), unit: 'ms' },
      { name: 'start: from the address to the mails', value: time(SEEN.list), unit: 'ms' },
    ];
  } finally {
    await client.stop();
  }
}

export const watchStart = (page: Page) =>
  page.addInitScript(watchForElements, { selectors: Object.values(SEEN), allSeen: ALL_SEEN });

/** Reloads a watched page, and returns when each of `SEEN` appeared. */
export async function startAgain(page: Page): Promise<Record<string, Sight>> {
  // asking the page whether it is ready would slow it down
  await Promise.all([page.waitForEvent('console', (said) => said.text() === ALL_SEEN), page.reload()]);
  return page.evaluate(() => (window as unknown as { seen: Record<string, Sight> }).seen);
}

/** Runs in the page, before anything of it: notes when elements come, and what had to be loaded for that. */
function watchForElements({ allSeen, selectors }: { allSeen: string; selectors: string[] }): void {
  const seen: Record<string, Sight> = {};
  Object.assign(window, { seen });
  const observer = new MutationObserver(() => {
    for (const selector of selectors) {
      if (selector in seen || !document.querySelector(selector)) continue;
      const names = performance.getEntriesByType('resource').map(({ name }) => name);
      seen[selector] = { time: performance.now(), scripts: names.filter((name) => /\/resource\/.*\.js$/.test(name)) };
    }
    if (Object.keys(seen).length < selectors.length) return;
    observer.disconnect();
    console.debug(allSeen);
  });
  observer.observe(document, { childList: true, subtree: true });
}

/** In kB, as a browser gets it over https. */
export async function packedSize(url: string): Promise<number> {
  const { headers } = await fetch(url, { method: 'HEAD', headers: { 'Accept-Encoding': 'br' } });
  return Number(headers.get('Content-Length')) / 1000;
}

export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
