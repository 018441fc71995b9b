import { TestClient } from '../tests/client.ts';

const RUNS = 9;

/** What the browser loads before the frame shows, and the time from the address to a frame that can be used. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    const shown: number[] = [];
    const filled: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      await page.reload();
      shown.push(await timeOf(page, '.modules'));
      filled.push(await timeOf(page, '.modules > .module'));
    }
    const scripts = await page.evaluate(() =>
      [...document.querySelectorAll<HTMLScriptElement>('script[src]')].map((script) => script.src),
    );
    const sizes = await Promise.all(scripts.map(async (url) => gzipped(await (await fetch(url)).arrayBuffer())));
    return [
      { name: 'start: script before the frame shows, compressed', value: sum(sizes) / 1000, unit: 'kB' },
      { name: 'start: from the address to the frame, warm cache', value: median(shown), unit: 'ms' },
      { name: 'start: from the address to the first module', value: median(filled), unit: 'ms' },
    ];
  } finally {
    await client.stop();
  }
}

/** Milliseconds from the request of the page until something stands in it. */
async function timeOf(page: Awaited<ReturnType<TestClient['signIn']>>, selector: string): Promise<number> {
  const found = await page.waitForFunction((wanted) => document.querySelector(wanted) && performance.now(), selector, {
    polling: 'raf',
  });
  return Number(await found.jsonValue());
}

async function gzipped(script: ArrayBuffer): Promise<number> {
  const stream = new Blob([script]).stream().pipeThrough(new CompressionStream('gzip'));
  return (await new Response(stream).arrayBuffer()).byteLength;
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
