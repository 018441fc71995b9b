/*
 * Loads the editor's page into a browser and measures it from outside, with keys pressed through
 * Playwright and the browser's own counters read over a DevTools session. Steps that need no keys
 * run in the page through `window.steps`. The order matters: `fill` and `setMode` leave the focus
 * in the editor for the keys, and the recolouring runs after the loop has ended in dark mode.
 */
import { chromium } from 'playwright';
import { needChromium } from '../tools/chromium.ts';
import { buildPage } from './helpers/measurePage.ts';
import type { Steps } from './pages/richtext.ts';

/**
 * Gives types to the functions handed to `page.evaluate`; they run in the page, where `steps` is a
 * global.
 */
declare const steps: Steps;

/** The editor beside a quote of 5,000 elements, with real keys; the recolouring; the string sanitizer. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const { code, style } = await buildPage('bench/pages/richtext.ts');
  const browser = await chromium.launch({ executablePath: needChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: 900, height: 800 } });
    page.on('pageerror', (error) => console.error(error.message));
    await page.setContent('<!doctype html><html data-look="newer" data-mode="light"><body></body></html>');
    await page.addStyleTag({ content: style });
    await page.addScriptTag({ type: 'module', content: code });
    await page.waitForFunction('window.steps');
    const tools = await page.context().newCDPSession(page);
    // The counters have to be switched on before `getMetrics` is asked for them.
    await tools.send('Performance.enable');
    const metric = async (name: string) =>
      (await tools.send('Performance.getMetrics')).metrics.find((one) => one.name === name)?.value ?? 0;
    /** The median of what a key adds to one of the browser's clocks, up to the next picture. */
    const perKey = async (key: string, clock: string) => {
      const times: number[] = [];
      for (let n = 0; n < 21; n++) {
        // The clocks add up seconds since they were switched on, so a key's share is the
        // difference, times 1000 for milliseconds. Of 21 sorted values, index 10 is the middle
        // one.
        const before = await metric(clock);
        await page.keyboard.press(key, { delay: 40 });
        await page.evaluate(() => new Promise(requestAnimationFrame));
        times.push(((await metric(clock)) - before) * 1000);
      }
      return times.sort((a, b) => a - b)[10];
    };
    const leftAfter = async (editors: number) => {
      await page.evaluate((count) => steps.makeAndDestroy(count), editors);
      // Garbage is collected before counting, so that the numbers show what is still held and not
      // what merely waits to be freed.
      for (let round = 0; round < 3; round++) await tools.send('HeapProfiler.collectGarbage');
      return { nodes: await metric('Nodes'), heap: await metric('JSHeapUsedSize') };
    };

    const results = [
      { name: 'editor: from setValue to a caret', value: await page.evaluate(() => steps.fill()), unit: 'ms' },
    ];
    const add = (name: string, value: number, unit = 'ms') => results.push({ name, value, unit });
    // `setMode` fills the editor anew, so the second mode doesn't start with the letters and lines
    // typed in the first.
    for (const mode of ['light', 'dark']) {
      await page.evaluate((chosen) => steps.setMode(chosen), mode);
      add(`editor, ${mode}: script per letter`, await perKey('a', 'ScriptDuration'));
      add(`editor, ${mode}: all work for Enter`, await perKey('Enter', 'TaskDuration'));
    }
    add('recolouring 5,000 elements', await page.evaluate(() => steps.recolor()));
    add('string sanitizer: 1 MB', await page.evaluate(() => steps.sanitize()));
    const before = await leftAfter(200); // the first ones fill the engine's own caches
    const after = await leftAfter(200);
    // The difference between the two rounds is what the second 200 editors left, without the
    // shared editor and its quote.
    add('200 editors made and destroyed: nodes left', after.nodes - before.nodes, '');
    add('200 editors made and destroyed: heap left', (after.heap - before.heap) / 1000, 'kB');
    return results;
  } finally {
    await browser.close();
  }
}
