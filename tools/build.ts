import { build as viteBuild } from 'vite';
import { copyClientFiles } from './clientFiles.ts';
import { buildDesktop } from './desktop/build.ts';
import { ShippedPackages } from './licenses.ts';
import { packFiles } from './packFiles.ts';
import { buildPages, PAGES_BUILD } from './pages.ts';
import { START_SCRIPT_LIMIT, startScriptSize } from './startSize.ts';

/**
 * Makes `dist/client` and `dist/pages`, which any server can serve, `dist/server`, the local server in one file, and
 * `dist/desktop`, the desktop program. Each holds the licenses of its packages. `--web` leaves the last one out.
 */
export default async function build(args: string[] = []): Promise<void> {
  // the process that loads this file may have set another value, which changes how packages are built
  process.env.NODE_ENV = 'production';
  const shipped = new ShippedPackages();
  await viteBuild({ configFile: 'vite.config.ts', logLevel: 'warn', plugins: [shipped.plugin] });
  copyClientFiles('dist/client');
  shipped.writeLicenses('dist/client/resource/licenses.txt');
  await buildPages();
  await buildServer(); // beside the packing its reads would wait so long that the bundler warns
  await Promise.all([packFiles('dist/client'), packFiles(PAGES_BUILD)]);
  if (!args.includes('--web')) await buildDesktop();
  const size = startScriptSize('dist/client');
  const told = `${size.toFixed(1)} kB of script before the mail list, packed by Brotli`;
  if (size > START_SCRIPT_LIMIT)
    throw new Error(`${told}: the limit is ${START_SCRIPT_LIMIT}. Load more on first use.`);
  console.log(told);
}

export async function buildServer(): Promise<void> {
  const shipped = new ShippedPackages();
  await viteBuild({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    plugins: [shipped.plugin],
    ssr: { noExternal: true },
    build: {
      ssr: 'server/main.ts',
      outDir: 'dist/server',
      target: 'node20',
      minify: false,
      rolldownOptions: { output: { entryFileNames: 'main.js' } },
    },
  });
  shipped.writeLicenses('dist/server/licenses.txt');
}
