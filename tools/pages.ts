// The sign-in pages (`webmail/login/`, `shared/sso_login/`) are in the client's build. What would split its start
// script is built here, such as the pages of sync folders in `integration/`. Behind the address of a file whose name
// never changes a page writes `?v=BUILD_HASH`, and the browser may cache it for good.

import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { globSync } from 'tinyglobby';
import { build as viteBuild } from 'vite';
import { integrationPages, reporterScript } from '../vite.config.ts';
import { buildHash, withBuildHash } from './buildHash.ts';
import { buildLibrary } from './libraryBuild.ts';
import { ShippedPackages } from './licenses.ts';

export const PAGES_BUILD = 'dist/pages';

/** Makes `dist/pages`: the pages around the client, which share no script with it. Each file lies at its address. */
export async function buildPages(): Promise<void> {
  rmSync(PAGES_BUILD, { recursive: true, force: true });
  mkdirSync(PAGES_BUILD, { recursive: true });
  const shipped = new ShippedPackages();
  await buildLibrary(PAGES_BUILD, shipped.plugin);
  for (const config of [integrationPages, reporterScript])
    await viteBuild({ ...config, plugins: [config.plugins, shipped.plugin] });
  shipped.writeLicenses(`${PAGES_BUILD}/licenses.txt`);
  for (const file of globSync(`${PAGES_BUILD}/**/*.{html,js,css}`))
    writeFileSync(file, withBuildHash(readFileSync(file, 'utf8')));
  writeFileSync(`${PAGES_BUILD}/build.txt`, buildHash()); // tells a server which files may be cached for good
}
