/*
 * Measures the composer in a running client, with a long mail delivered first as the one to reply
 * to. `openAndClose` runs in the page and times the way from the key to the caret, while the
 * DevTools session supplies the figures that a page can't read for itself: script time, nodes and
 * heap. The first opening is reported apart from the later ones, and the saves are measured last,
 * in a composer that stays open.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { composer } from '../tests/composer.ts';
import { folder, folderId, list } from '../tests/mailbox.ts';

const RUNS = 11;
const COMPOSERS = 200;
/** Five elements each. */
const PARAGRAPH =
  '<p>The <b>bench</b> on the <i>quay</i> is made of <span style="color: #862d00">larch</span>.<br></p>';

/** What writing costs in the running client: a reply to a long mail, its saves, and what closed composers leave behind. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    // A paragraph has a `p`, `b`, `i`, `span` and `br`, so 1,000 of them make the 5,000 elements.
    const displayableParts = [{ contentType: 'ctTextHtml', content: PARAGRAPH.repeat(1000) }];
    const mail = { from: { address: 'ben.ortiz@north.example' }, subject: 'Long', displayableParts };
    await client.side('deliver', { to: 'anna.berg', folder: folderId('nothing'), mail, seen: true });
    const page = await client.signIn();
    const tools = await page.context().newCDPSession(page);
    await tools.send('Performance.enable');
    const metric = async (name: string) =>
      (await tools.send('Performance.getMetrics')).metrics.find((one) => one.name === name)?.value ?? 0;
    await folder(page, 'Empty').click();
    await list(page).getByRole('option').filter({ hasText: 'Long' }).click();
    await page.locator('.letter').getByText('larch').first().waitFor();

    // Kept out of `replies`, because this opening also loads the composer's code.
    const first = await page.evaluate(openAndClose, 'e');
    const replies: number[] = [];
    for (let run = 0; run < RUNS; run++) replies.push(await page.evaluate(openAndClose, 'e'));

    const leftAfter = async () => {
      for (let run = 0; run < COMPOSERS; run++) await page.evaluate(openAndClose, 'm');
      // Collects garbage before reading, so that the figures show what is still held and not what
      // merely awaits collection.
      for (let round = 0; round < 3; round++) await tools.send('HeapProfiler.collectGarbage');
      return { nodes: await metric('Nodes'), heap: await metric('JSHeapUsedSize') };
    };
    const before = await leftAfter(); // the first ones fill the engine's own caches
    const after = await leftAfter();

    await list(page).press('Control+e');
    await composer(page).waitFor();
    const saves: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      // Typed before the counter is read, so the script of the key press itself stays mostly
      // outside the figure.
      await page.keyboard.type('a');
      const start = await metric('ScriptDuration');
      await save(page);
      // `ScriptDuration` is a running total in seconds, so the difference is taken and scaled:
      // from 1.250 to 1.262 is 12 ms.
      saves.push(((await metric('ScriptDuration')) - start) * 1000);
    }
    return [
      { name: 'composer: from the first Reply to the caret, with its code', value: first, unit: 'ms' },
      { name: 'composer: from Reply to the caret, 5,000 elements', value: median(replies), unit: 'ms' },
      { name: 'composer: script of a save of that reply', value: median(saves), unit: 'ms' },
      { name: '200 composers opened and closed: nodes left', value: after.nodes - before.nodes, unit: '' },
      { name: '200 composers opened and closed: heap left', value: (after.heap - before.heap) / 1000, unit: 'kB' },
    ];
  } finally {
    await client.stop();
  }
}

/** Takes the autosave's path, and shows a status message on top of it. */
async function save(page: Page): Promise<void> {
  // The wait has to begin before the key is pressed, or a quick answer could pass unnoticed.
  const answered = page.waitForResponse((response) =>
    /"Mails\.(create|set)"/.test(response.request().postData() ?? ''),
  );
  await page.keyboard.press('Control+s');
  await (await answered).finished();
  // Gives the page a frame to react to the answer before the caller reads the script time.
  await page.evaluate(() => new Promise(requestAnimationFrame));
}

/** Runs in the page: opens the composer by Ctrl and a letter, and gives the time until it is laid out with the caret. */
async function openAndClose(key: string): Promise<number> {
  // Skips an editor that is hidden itself or lies inside something hidden, so a composer that is
  // merely hidden counts as closed.
  const shown = () => document.querySelector<HTMLElement>('.emailEditor:not([hidden], [hidden] *)');
  const turn = () => new Promise((later) => setTimeout(later));
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  const init = { key, ctrlKey: true, bubbles: true, cancelable: true };
  document.querySelector('.mailListView')?.dispatchEvent(new KeyboardEvent('keydown', init));
  // Goes on while there is no editor, as well as while the focus is elsewhere. A caret inside the
  // iframe makes the iframe the active element of this document, which ends the wait.
  while (!shown()?.contains(document.activeElement)) await turn();
  // Asking for a box forces the layout of the letter, which thereby falls within the measured
  // time.
  shown()?.querySelector('iframe')?.contentDocument?.body.getBoundingClientRect();
  const time = performance.now() - start;
  shown()?.querySelector<HTMLElement>('.cancel > button')?.click();
  // Closing comes after the time is taken, and is awaited so that the next call doesn't find this
  // editor.
  while (shown()) await turn();
  return time;
}

function median(values: readonly number[]): number {
  // Sorts a copy, so the caller's order stays. Eleven values give index 5.
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];
}
