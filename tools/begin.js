// The only file that runs before anything is installed, so it is plain JavaScript and needs nothing but Node.js.
// It installs what the lock file names, then hands over to the command of that name in this folder.
// Beside those of package.json there are `texts` (checks all texts and serves translators), and `icons`, `pageIcons`,
// `pictures`, `sounds` and `screenshots`, which make their files anew.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const home = fileURLToPath(new URL('..', import.meta.url));
process.chdir(home);

if (Number(process.versions.node.split('.')[0]) < 20) {
  console.error(`Node.js 20 or later is needed; this is ${process.version}.`);
  process.exit(1);
}

if (!isInstalled()) {
  console.log('Installing the packages…');
  const npm = spawnSync('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (npm.status !== 0) {
    console.error('The packages could not be installed. Is the npm registry reachable?');
    process.exit(1);
  }
}

const [command = 'start', ...args] = process.argv.slice(2);
const { runnerImport } = await import('vite');
const { module } = await runnerImport(`./tools/${command}.ts`, { configFile: false, logLevel: 'error' });
await module.default(args); // the loader has closed by now, so commands use no `import()`

/** Whether the packages of the lock file are those that npm has noted as installed; optional ones are for some systems only. */
function isInstalled() {
  const note = join('node_modules', '.package-lock.json');
  if (!existsSync(note)) return false;
  const [wanted, installed] = ['package-lock.json', note].map(
    (file) => JSON.parse(readFileSync(file, 'utf8')).packages,
  );
  return Object.entries(wanted).every(
    ([path, { integrity, optional }]) =>
      path === '' || (path in installed ? installed[path].integrity === integrity : optional),
  );
}
