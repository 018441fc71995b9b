/*
 * Makes one bundle of the shell's code and, in parallel, one of the web client with the scripts of
 * the shell's pages, then copies assets and the packages that stay outside the bundles beside
 * them. The HTML pages are written after their bundle, from the client's built index page and the
 * bundler's manifest, which tells the files that each script needs. One ShippedPackages object
 * gathers packages from both builds and from the copying, so the licenses can be written only
 * after all three.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, posix, resolve } from 'node:path';
import { type Plugin, build as viteBuild } from 'vite';
import { PAGES, type PageName } from '../../app/pages.ts';
import type { Manifest } from '../../app/utils/Manifest.ts';
import { copyClientFiles } from '../clientFiles.ts';
import { ShippedPackages } from '../licenses.ts';

export const DESKTOP_BUILD = 'dist/desktop';
const WEB = `${DESKTOP_BUILD}/web`;

/** The script of each of the shell's pages. */
const SCRIPTS: Record<PageName, string> = {
  start: 'app/desktop/startPage.ts',
  login: 'app/login/login.ts',
  code: 'app/login/secondStep.ts',
  setup: 'app/login/secondStep.ts',
  about: 'app/desktop/dialogs/dialogPage.ts',
  certificate: 'app/desktop/dialogs/dialogPage.ts',
  crash: 'app/desktop/dialogs/dialogPage.ts',
  update: 'app/desktop/dialogs/dialogPage.ts',
};

/**
 * The part of the bundler's manifest that is used here. Its keys are source paths relative to the
 * client's folder, and imports holds keys of other entries, not file names.
 */
type Chunks = Record<string, { file: string; css?: string[]; imports?: string[] }>;

/** Makes `dist/desktop`, which runs wherever it is copied to: `node main.js`. */
export async function buildDesktop(): Promise<void> {
  // Cleared once here, before both builds write below it. The shell's build keeps what it finds,
  // or it could delete the pages made at the same time.
  rmSync(DESKTOP_BUILD, { recursive: true, force: true });
  const shipped = new ShippedPackages();
  await Promise.all([buildShell(shipped.plugin), buildPages(shipped.plugin)]);
  cpSync('app/assets', `${DESKTOP_BUILD}/src/assets`, { recursive: true });
  for (const path of unbundledFiles()) {
    cpSync(`node_modules/${path}`, `${DESKTOP_BUILD}/node_modules/${path}`, { recursive: true });
    shipped.add(`node_modules/${path}`);
  }
  shipped.writeLicenses(`${DESKTOP_BUILD}/licenses.txt`);
  writeFileSync(
    `${DESKTOP_BUILD}/package.json`,
    JSON.stringify({ name: 'quorvel', type: 'module', ...manifest() }, null, 2),
  );
}

async function buildShell(plugin: Plugin): Promise<void> {
  await viteBuild({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    plugins: [plugin],
    ssr: { noExternal: true },
    build: {
      ssr: 'app/start.ts',
      outDir: DESKTOP_BUILD,
      emptyOutDir: false,
      target: 'node20',
      minify: false,
      rolldownOptions: { output: { entryFileNames: 'main.js' } },
    },
  });
}

/** The client is built once more, together with the shell's pages, so that both use the same services and widgets. */
async function buildPages(plugin: Plugin): Promise<void> {
  const folder = `${WEB}/webmail`;
  // Several pages share a script, so the set reduces the eight entries of the table to four
  // scripts.
  await viteBuild({
    configFile: 'vite.config.ts',
    logLevel: 'warn',
    plugins: [plugin],
    build: {
      outDir: resolve(folder),
      rolldownOptions: { input: [...new Set(Object.values(SCRIPTS))].map((file) => resolve(file)) },
    },
  });
  copyClientFiles(folder);
  const chunks: Chunks = JSON.parse(readFileSync(`${folder}/manifest.json`, 'utf8'));
  const clientPage = readFileSync(`${folder}/index.html`, 'utf8');
  for (const [name, path] of Object.entries(PAGES)) {
    // Gives the manifest's key: app/login/login.ts becomes ../../login/login.ts.
    const script = posix.relative('app/web/webmail', SCRIPTS[name as PageName]); // the table's own key
    mkdirSync(dirname(WEB + path), { recursive: true });
    writeFileSync(
      WEB + path,
      name === 'start' ? startPage(clientPage, chunks, script) : smallPage(clientPage, chunks, script, path),
    );
  }
}

/** The client's own page, in which the start-up script runs first and loads the client's script when all is ready. */
function startPage(clientPage: string, chunks: Chunks, script: string): string {
  // The client's script tag becomes a preload link, so the browser fetches the script without
  // running it. Since tagsOf gets the page as it was, files that it names already are not named
  // twice.
  return clientPage
    .replace(
      /<script type="module"[^>]*\bsrc="([^"]+)"><\/script>/,
      '<link rel="modulepreload" id="clientScript" href="$1">',
    )
    .replace('</head>', `${tagsOf(chunks, script, clientPage)}</head>`)
    .replace(/<body>.*<\/body>/s, '<body><div class="loadingBox"></div></body>');
}

function smallPage(clientPage: string, chunks: Chunks, script: string, path: string): string {
  // Taken from the client's page, so that the small pages name the same theme file.
  const theme = /resource\/themes\/[\w-]+\.css/.exec(clientPage)?.[0];
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>Quorvel</title>
    <link rel="icon" href="/webmail/resource/qvi.ico">
    <link rel="stylesheet" href="/webmail/${theme}">
    ${tagsOf(chunks, script)}
  </head>
  <body${path.startsWith('/login/') ? ' class="login"' : ''}></body>
</html>
`;
}

/** A script with the scripts and style sheets that it needs at once, as far as the page doesn't have them. */
function tagsOf(chunks: Chunks, script: string, page = ''): string {
  const seen = new Set<string>();
  // Depth first, so what a script imports comes before it. If a.js imports b.js and b.js has
  // b.css, the result is b.css, b.js, a.js. The set of seen keys ends circular imports.
  const filesOf = (key: string): string[] => {
    if (seen.has(key)) return [];
    seen.add(key);
    const { css = [], file, imports = [] } = chunks[key];
    return [...imports.flatMap(filesOf), ...css, file];
  };
  const files = [...new Set(filesOf(script))].filter((file) => !page.includes(file));
  // Only the page's own script is run by its tag; imported ones are merely preloaded and run when
  // it imports them.
  const tagOf = (file: string) =>
    file === chunks[script].file
      ? `<script type="module" src="/webmail/${file}"></script>`
      : `<link rel="${file.endsWith('.css') ? 'stylesheet' : 'modulepreload'}" href="/webmail/${file}">`;
  return files.map(tagOf).join('\n    ');
}

/** Packages that hold native code, or load their parts by name. They are those of the system that builds. */
function unbundledFiles(): string[] {
  const keyring = readdirSync('node_modules/@napi-rs').filter((name) => name.startsWith('keyring'));
  const tray = ['systray2', 'debug', 'ms', 'fs-extra', 'graceful-fs', 'jsonfile', 'universalify'];
  return [
    ...['lib', 'package.json', 'LICENSE'].map((part) => `x11/${part}`),
    ...keyring.map((name) => `@napi-rs/${name}`),
    ...(process.platform === 'win32' ? tray.filter((name) => existsSync(`node_modules/${name}`)) : []),
  ];
}

/** The maker of a build sets its addresses in the environment. */
function manifest(): Manifest {
  const { env } = process;
  // Gives an empty string where git is missing or fails, so a build outside a repository still
  // works.
  const git = (...args: string[]) => spawnSync('git', args, { encoding: 'utf8' }).stdout?.trim() ?? '';
  // The update key is given as the path of a file, whose content goes into the manifest; without
  // it the field is undefined and JSON leaves it out. The help address loses its last slash, so
  // /help/ becomes /help.
  return {
    productName: 'Quorvel',
    description: 'Mail, calendar, contacts, tasks, notes and chat',
    version: JSON.parse(readFileSync('package.json', 'utf8')).version,
    build: Number(env.QUORVEL_BUILD_NUMBER ?? 1),
    debug: env.QUORVEL_DEBUG === '1',
    buildInfo: { branch: git('branch', '--show-current'), revision: git('rev-parse', '--short', 'HEAD') },
    leastServerVersion: '1.0.0',
    updateServer: env.QUORVEL_UPDATE_SERVER ?? 'https://update.halvern.example',
    updateChannel: env.QUORVEL_UPDATE_CHANNEL ?? 'stable',
    updateKey: env.QUORVEL_UPDATE_KEY && readFileSync(env.QUORVEL_UPDATE_KEY, 'utf8'),
    homePage: `https://${env.VITE_HOME_PAGE ?? 'www.halvern.example'}`,
    knowledgeBase: (env.VITE_HELP_SITE ?? '/help/').replace(/\/$/, ''),
    reportAddress: env.VITE_REPORT_SERVICE ?? '/report/',
    microsoftGraph: env.VITE_MICROSOFT_GRAPH ?? 'https://graph.microsoft.com',
  };
}
