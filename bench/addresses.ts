/*
 * Measures in Chromium what a page's address fields cost with 25,000 contacts. The list is fetched
 * once from the local server as JSON, and a route then hands it to a bare page, into which the
 * built script and style are put. That script offers `window.measure`, whose figures become the
 * named results. The route has to be set before the page is opened.
 */
import { chromium } from 'playwright';
import { startServer } from '../server/start.ts';
import { side, TestClient } from '../server/testClient.ts';
import { needChromium } from '../tools/chromium.ts';
import { buildPage } from './helpers/measurePage.ts';
import type { AddressFigures } from './pages/addresses.ts';

const COUNT = 25_000;

/** How the address fields bear 25,000 contacts, as the local server lists them. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  // The server has stopped by the time this resolves, so it takes no processor time from the
  // measured page.
  const [answer, { code, style }] = await Promise.all([serverAnswer(), buildPage('bench/pages/addresses.ts')]);
  // The first flag gives the page a `gc()` function, the second stops the browser from rounding
  // its memory figures.
  const args = ['--js-flags=--expose-gc', '--enable-precise-memory-info'];
  const browser = await chromium.launch({ executablePath: needChromium(), args });
  try {
    const page = await browser.newPage({ viewport: { width: 900, height: 700 } });
    page.on('pageerror', (error) => console.error(error.message));
    // Requests to localhost end here, so nothing needs to listen there. A path ending in /contacts
    // gets the JSON, any other the empty page.
    await page.route('http://localhost/**', (route) =>
      route.fulfill({
        body: route.request().url().endsWith('/contacts')
          ? answer
          : '<!doctype html><html data-look="newer" data-mode="light"><body></body></html>',
        contentType: 'text/html; charset=utf-8',
        // only an isolated page has a clock that is finer than 0.1 ms
        headers: { 'Cross-Origin-Opener-Policy': 'same-origin', 'Cross-Origin-Embedder-Policy': 'require-corp' },
      }),
    );
    await page.goto('http://localhost/');
    await page.addStyleTag({ content: style });
    await page.addScriptTag({ type: 'module', content: code });
    // The string is evaluated in the page; the wait ends once the module has run and set the
    // function.
    await page.waitForFunction('window.measure');
    const figures: AddressFigures = await page.evaluate('window.measure()');
    const ms = (name: string, value: number) => ({ name: `addresses: ${name}`, value, unit: 'ms' });
    return [
      ms(`from the parsed answer to ${figures.records} records`, figures.ready),
      ms('the longest task meanwhile', figures.longestTask),
      { name: 'addresses: memory of cache, store and index', value: figures.bytes / 1e6, unit: 'MB' },
      ms('from the typed text to the rows, 95th percentile', figures.find),
      ms('from the typed key to the drawn suggestions, 95th percentile', figures.drawn),
      ms('a key in the address book, 95th percentile', figures.book),
      ms('one changed contact, median', figures.change),
    ];
  } finally {
    await browser.close();
  }
}

async function serverAnswer(): Promise<string> {
  const server = await startServer();
  try {
    await side(server, 'state', { user: 'empty', contacts: COUNT });
    const user = await TestClient.login(server, 'empty');
    // The limit equals the number of contacts created, so one call brings the whole list.
    const { list } = await user.call('Contacts.getFromCache', { folderIds: [], query: { limit: COUNT } });
    return JSON.stringify(list);
  } finally {
    await server.stop();
  }
}
