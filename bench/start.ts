import { TestClient } from '../tests/client.ts';

const RUNS = 9;
const SEEN = { frame: '.modules', module: '.modules > .module' };

/** What the browser loads before the frame shows, and the time from the address to a frame that can be used. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    await page.addInitScript(watchForElements, Object.values(SEEN));
    const times: Record<string, number>[] = [];
    for (let run = 0; run < RUNS; run++) {
      await page.reload();
      await page.locator(SEEN.module).waitFor();
      times.push(await page.evaluate(() => (window as unknown as { seen: Record<string, number> }).seen));
    }
    const scripts = await page.evaluate(() =>
      [...document.querySelectorAll<HTMLScriptElement>('script[src]')].map((script) => script.src),
    );
    const sizes = await Promise.all(scripts.map(async (url) => gzipped(await (await fetch(url)).arrayBuffer())));
    return [
      { name: 'start: script before the frame shows, compressed', value: sum(sizes) / 1000, unit: 'kB' },
      {
        name: 'start: from the address to the frame, warm cache',
        value: median(times.map((time) => time[SEEN.frame])),
        unit: 'ms',
      },
      {
        name: 'start: from the address to the first module',
        value: median(times.map((time) => time[SEEN.module])),
        unit: 'ms',
      },
    ];
  } finally {
    await client.stop();
  }
}

/** Runs in the page, before anything of it: notes when elements come, in milliseconds from the page's request on. */
function watchForElements(selectors: string[]): void {
  const seen: Record<string, number> = {};
  Object.assign(window, { seen });
  new MutationObserver(() => {
    for (const selector of selectors) {
      if (!(selector in seen) && document.querySelector(selector)) seen[selector] = performance.now();
    }
  }).observe(document, { childList: true, subtree: true });
}

async function gzipped(script: ArrayBuffer): Promise<number> {
  const stream = new Blob([script]).stream().pipeThrough(new CompressionStream('gzip'));
  return (await new Response(stream).arrayBuffer()).byteLength;
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
