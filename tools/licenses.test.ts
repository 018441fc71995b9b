/*
 * Bundles a small made-up page with Vite and checks which packages end up in the written license
 * list. A plugin supplies the page's two sources from memory, while the packages and the icon
 * sheet come from disk, so the test needs the project's root as its working folder.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build, type Plugin } from 'vite';
import { expect, onTestFinished, test } from 'vitest';
import { ShippedPackages } from './licenses.ts';

const SOURCES: Readonly<Record<string, string>> = {
  [resolve('page.js')]: `
    import './page.css';
    import { html } from 'lit-html';
    import { zipSync } from 'fflate'; // never used, so it isn't shipped
    globalThis.shown = html;`,
  [resolve('page.css')]: `
    @import '@fontsource-variable/inter';
    @import './app/web/ui/icons/icons.css';`,
};
const sources: Plugin = {
  name: 'sources',
  enforce: 'pre',
  // For ids outside the table this gives undefined, and Vite goes on to its other resolvers.
  resolveId: (id) => [resolve(id)].find((path) => path in SOURCES),
  load: (id) => SOURCES[id],
};

test('a build holds the licenses of exactly the packages whose code, fonts and icons it ships', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'licenses-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const shipped = new ShippedPackages();
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    plugins: [sources, shipped.plugin],
    build: { write: false, rolldownOptions: { input: resolve('page.js') } },
  });
  shipped.add('node_modules/x11/lib'); // copied beside the bundle
  shipped.writeLicenses(`${folder}/licenses.txt`);

  // A line of 80 hyphens parts the sections, and the first line of each names its package.
  const sections = readFileSync(`${folder}/licenses.txt`, 'utf8').split(/\n-{80}\n\n/);
  expect(sections.map((text) => text.split('\n')[0])).toEqual([
    '@fontsource-variable/inter',
    'lit-html',
    'lucide-static',
    'x11',
  ]);
  for (const text of sections) expect(text).toMatch(/copyright/i);
});
