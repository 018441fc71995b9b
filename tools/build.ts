import { cpSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { build as viteBuild } from 'vite';
import { themeFiles } from '../app/web/webmail/styles/themes.ts';
import { START_SCRIPT_LIMIT, startScriptSize } from './startSize.ts';

/** Makes `dist/client`, which any server can serve, and `dist/server`, the local server in one file. */
export default async function build(): Promise<void> {
  process.env.NODE_ENV = 'production'; // whoever has loaded this file may have set another, and packages mind it
  await viteBuild({ configFile: 'vite.config.ts', logLevel: 'warn' });
  const translations = 'app/web/webmail/translations';
  if (existsSync(translations)) cpSync(translations, 'dist/client/translations', { recursive: true });
  mkdirSync('dist/client/resource/themes', { recursive: true });
  for (const [name, css] of themeFiles()) writeFileSync(`dist/client/resource/themes/${name}`, css);
  const icons = 'app/web/webmail/styles/brand/icons';
  cpSync(icons, 'dist/client/resource', { recursive: true });
  cpSync(`${icons}/qvi.ico`, 'dist/client/favicon.ico'); // notifications and other pages ask for it here
  cpSync('app/web/webmail/sounds', 'dist/client/resource', { recursive: true });
  writeFileSync('dist/client/resource/licenses.txt', licenses());
  await buildServer();
  const size = startScriptSize('dist/client');
  const told = `${size.toFixed(1)} kB of script before the mail list, packed`;
  if (size > START_SCRIPT_LIMIT)
    throw new Error(`${told}: the limit is ${START_SCRIPT_LIMIT}. Load more on first use.`);
  console.log(told);
}

/** The packages whose code, letters and icons are in the build ask to be named in it. */
function licenses(): string {
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  const texts = Object.keys(dependencies).map(
    (name) => `${name}\n\n${readFileSync(`node_modules/${name}/LICENSE`, 'utf8').trim()}\n`,
  );
  return texts.join(`\n${'-'.repeat(80)}\n\n`);
}

export async function buildServer(): Promise<void> {
  await viteBuild({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    ssr: { noExternal: true },
    build: {
      ssr: 'server/main.ts',
      outDir: 'dist/server',
      target: 'node20',
      minify: false,
      rolldownOptions: { output: { entryFileNames: 'main.js' } },
    },
  });
}
