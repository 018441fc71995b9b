/*
 * Weighs two library scripts after gzip, then times the administration's page: its start, a dialog
 * and a large grid. The functions at the end are sent to the browser as source text, so they can
 * use only their arguments and the page's globals, not this module's constants. The dialog has to
 * be open before `timeDialog` runs, because each of its rounds begins by hiding the top of the
 * stack.
 */
import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import type { Lib } from '../app/web/weblib/int/lib/namespace.ts';
import { button, gridRows, openAdmin } from '../tests/admin.ts';
import { TestClient } from '../tests/client.ts';

/**
 * Odd, so the median is one measured value: 11 >> 1 is 5, the sixth of the sorted times.
 */
const RUNS = 11;
const LIBRARY = `${process.env.QUORVEL_BUILD ?? 'dist'}/pages/weblib/int/lib`;

declare const dedov: { lib: Lib };
/** When the page drew its first row. */
declare const firstRow: Promise<number>;

/** The size of the widget library, and its speed on the administration's page. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  // Each file is packed by itself, and the two lengths are added.
  const packed = ['tLib.js', 'wrapper.js'].map((file) => gzipSync(readFileSync(`${LIBRARY}/${file}`)).length);
  const results = [{ name: 'library: scripts, packed', value: (packed[0] + packed[1]) / 1000, unit: 'kB' }];
  const add = (name: string, times: number[]) => {
    // Without the comparison function, numbers would be sorted as text, 100 before 20.
    results.push({ name, value: times.sort((a, b) => a - b)[times.length >> 1], unit: 'ms' });
  };
  const client = await TestClient.start();
  try {
    const page = await openAdmin(client);
    // Runs at every later navigation before the page's own scripts, so the first row can't be
    // missed.
    await page.addInitScript(watchFirstRow);
    const starts: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      await page.goto(`${client.origin}/admin/`);
      // `evaluate` waits for the promise, so a run ends only when a row is there. The value counts
      // from the start of the navigation.
      starts.push(await page.evaluate(() => firstRow));
    }
    add('library: /admin/ to its first rows, warm cache', starts);
    await button(page, 'Edit policies…').click();
    await gridRows(page.getByRole('dialog')).first().waitFor();
    add('library: showing a cached dialog', await page.evaluate(timeDialog, RUNS));
    add('library: first drawing of 25,000 rows', await page.evaluate(timeRows, RUNS));
    return results;
  } finally {
    await client.stop();
  }
}

// --- these run in the page

function watchFirstRow(): void {
  const firstRow = new Promise((seen) => {
    // The callback runs after the DOM has changed but before the paint. Later calls of `seen` have
    // no effect, since a promise settles once.
    const observer = new MutationObserver(() => document.querySelector('.listRow') && seen(performance.now()));
    observer.observe(document, { childList: true, subtree: true });
  });
  Object.assign(window, { firstRow });
}

async function timeDialog(runs: number): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    dedov.lib._t_windowManager._t_stack[0].t_hide();
    // Keeps what hiding sets off, if it ends within 100 ms, out of the measured time.
    await new Promise((done) => setTimeout(done, 100));
    const start = performance.now();
    dedov.lib.t_ui.t_showDialog({ t_sourceName: 'accessPolicyDialog', t_params: {} });
    // Asking for a box forces the layout at once, so its cost is counted; painting isn't.
    document.body.getBoundingClientRect();
    times.push(performance.now() - start);
  }
  dedov.lib._t_windowManager._t_stack[0].t_hide();
  return times;
}

async function timeRows(runs: number): Promise<number[]> {
  const rows = Array.from({ length: 25_000 }, (_, n) => ({ name: `Row ${n}`, size: n, place: 'Somewhere' }));
  const t_items = Object.keys(rows[0]).map((t_columnId) => ({ t_columnId }));
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    // A new grid under its own name in each run, so that no run profits from rows drawn before.
    const grid = new dedov.lib.T_Grid(`rows${run}`, { t_columns: { t_items } });
    grid.t_show();
    await new Promise((done) => setTimeout(done, 100));
    const start = performance.now();
    grid.t_setData(rows);
    document.body.getBoundingClientRect();
    times.push(performance.now() - start);
  }
  return times;
}
