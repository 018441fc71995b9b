/*
 * Measures the desktop program against a local server: its start, its return from the tray, the
 * cost of its forwarding and its peak memory. The program is started and quit several times, and
 * the last instance serves the remaining steps. Forwarding is timed from Node with the page's
 * cookies. For the memory, the page signs in again through a small proxy, which passes calls on
 * and serves big bodies itself, so that the transfer doesn't fill the server's memory. The peak is
 * read last, after both transfers.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import type { Page } from 'playwright';
import { OWN_HOST } from '../app/pages.ts';
import { TestClient } from '../tests/client.ts';
import { TestDesktop, until } from '../tests/desktop/TestDesktop.ts';
import { SHELL, TestProgram } from '../tests/desktop/TestProgram.ts';
import { needDesktopTools } from '../tools/desktop/journeyTools.ts';

const RUNS = 5;
const CALLS = 300;
const MEGABYTES = 500;
const BIG_FILE = '/webmail/big';
const ROWS = '.modules [role="option"]';

/** The desktop program: its start, its return from the tray, and what forwarding costs. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  // Without the tools there are no figures, and nothing has been started that would need stopping.
  if (!needDesktopTools()) return [];
  const [desktop, client] = await Promise.all([TestDesktop.start(), TestClient.start()]);
  const front = await startFront(client.origin);
  try {
    // The desktop program brings its own window, so just the server of this client is needed, and
    // the end stops only that.
    await client.browser.close();
    let program = await TestProgram.start(desktop);
    let page = await program.signIn(client.origin, 'big', client.password);
    await page.locator(ROWS).first().waitFor();
    const quit = async () => {
      await desktop.tray.choose('Quit');
      await program.ended();
    };

    const starts: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      await quit();
      // Wall-clock time, because `listShownAt` answers on that scale too. `performance.now()`
      // counts from a different origin in each process.
      const began = Date.now();
      program = await TestProgram.start(desktop);
      page = await program.page(/index\.html/);
      // Playwright joins late, so the page's own record says when the list was painted
      await page.locator(ROWS).first().waitFor();
      starts.push((await page.evaluate(listShownAt)) - began);
    }
    const added = await timeForwarding(desktop, page, client.origin);
    const fromTray = await timeShowing(desktop);

    // Leaves the signed-in page, so that the next sign-in can go to the proxy instead of the
    // server.
    await page.evaluate(() => location.replace('/login/login.html'));
    page = await program.signIn(front.origin, 'big', client.password);
    await page.locator(ROWS).first().waitFor();
    await page.evaluate(passBothWays, { address: BIG_FILE, megabytes: MEGABYTES });
    // `VmHWM` is the highest resident memory of the process so far, in kB; 204,800 becomes 200 MB
    // below. It covers the whole life of this instance, not the transfers alone.
    const peak = /VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${desktop.processes(SHELL)[0]}/status`, 'utf8'))?.[1];
    return [
      { name: 'desktop: from the start to the list of 6,000 mails', value: median(starts), unit: 'ms' },
      { name: 'desktop: from the tray to the window', value: fromTray, unit: 'ms' },
      { name: 'desktop: what forwarding adds to a call', value: added, unit: 'ms' },
      {
        name: `desktop: the shell's peak memory with ${MEGABYTES} MB each way`,
        value: Number(peak) / 1024,
        unit: 'MB',
      },
    ];
  } finally {
    front.close();
    await Promise.all([desktop.stop(), client.stopServer()]);
  }
}

/** Runs in the page: the last large paint is the list or the mail beside it. */
function listShownAt(): Promise<number> {
  return new Promise((done) => {
    // `startTime` counts from the page's time origin, so adding that gives a time comparable with
    // `Date.now()` in Node.
    const observer = new PerformanceObserver((list) =>
      done(performance.timeOrigin + (list.getEntries().at(-1)?.startTime ?? 0)),
    );
    const observe = () => observer.observe({ type: 'largest-contentful-paint', buffered: true });
    // Lets two frames begin before observing. `buffered` then also delivers paints from before the
    // observer existed.
    requestAnimationFrame(() => requestAnimationFrame(observe));
  });
}

/** The same call in turns, straight to the server and through the shell, so that the machine's load meets both alike. */
async function timeForwarding(desktop: TestDesktop, page: Page, server: string): Promise<number> {
  // The browser process is found by an option on its command line, and the same line holds the
  // local address of the shell.
  const [chromium] = desktop.processes(/host-resolver-rules/);
  const shell = /127\.0\.0\.1:\d+/.exec(readFileSync(`/proc/${chromium}/cmdline`, 'utf8'))?.[0];
  const cookies = (await page.context().cookies()).map(({ name, value }) => `${name}=${value}`);
  const time = async (origin: string) => {
    const began = performance.now();
    // Both routes get the same host and cookies, whatever address they connect to, so that the
    // calls differ in their path alone.
    const headers = { Host: OWN_HOST, Cookie: cookies.join('; ') };
    const call = request(`${origin}/webmail/api/jsonrpc/`, { method: 'POST', headers });
    const [answer] = await once(call.end('{"id":1,"method":"Version.getProductVersion","params":{}}'), 'response');
    // Reads the body to its end, so the time covers the whole answer and not just its headers.
    await answer.toArray();
    if (answer.statusCode !== 200) throw new Error(`The call was answered with ${answer.statusCode}.`);
    return performance.now() - began;
  };
  const added: number[] = [];
  // Takes the difference within each pair. If the shell needs 5 ms and the server 3 ms, the pair
  // adds 2.
  for (let n = 0; n < CALLS; n++) added.push((await time(`http://${shell}`)) - (await time(server)));
  return median(added);
}

async function timeShowing(desktop: TestDesktop): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    await desktop.clickCloseButton(/Quorvel/);
    // The clock must not start while the old window is still listed, or the wait below would find
    // that one.
    await until('the window to hide', async () => (await desktop.windows()).length === 0);
    const began = performance.now();
    await desktop.tray.clickIcon();
    await desktop.window(/Quorvel/);
    times.push(performance.now() - began);
  }
  return median(times);
}

/** Runs in the page. */
async function passBothWays({ address, megabytes }: { address: string; megabytes: number }): Promise<void> {
  // The sink drops what it gets, so the page doesn't gather the download in memory.
  await (await fetch(address)).body?.pipeTo(new WritableStream());
  const piece = new Blob([new Uint8Array(1_000_000)]);
  // The blob repeats one piece of 1 MB, 500 times here, instead of filling 500 separate ones.
  await fetch(address, { method: 'POST', body: new Blob(Array(megabytes).fill(piece)) });
}

/** A proxy in front of the local server, which keeps all files in memory; it adds one address for endless files. */
async function startFront(origin: string): Promise<{ origin: string; close(): void }> {
  const server = createServer((incoming, response) => {
    const { headers, method, url } = incoming;
    if (url !== BIG_FILE) {
      const passed = request(origin + url, { method, headers }, (answer) =>
        answer.pipe(response.writeHead(answer.statusCode ?? 502, answer.headers)),
      );
      // Passes the request's body on as it comes. When the server can't be reached, the waiting
      // page loses its connection instead of hanging.
      incoming.pipe(passed.on('error', () => response.destroy()));
    } else if (method === 'POST') incoming.resume().on('end', () => response.end());
    else
      Readable.from(Array(MEGABYTES).fill(Buffer.alloc(1_000_000))).pipe(
        response.setHeader('Cache-Control', 'no-store'),
      );
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free port, which is known once the server listens.
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo; // it listens on a port, never on a pipe
  // `close()` alone would wait for connections that are still open, so these are cut too.
  return { origin: `http://127.0.0.1:${port}`, close: () => server.close().closeAllConnections() };
}

function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
