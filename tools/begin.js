// The only file that runs before anything is installed, so it is plain JavaScript and needs nothing but Node.js.
// It installs what the lock file names, then hands over to the command of that name in this folder.
// Beside those of package.json there are `texts` (checks all texts and serves translators), and `icons`, `pageIcons`,
// `pictures`, `sounds` and `screenshots`, which make their files anew.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const home = fileURLToPath(new URL('..', import.meta.url));
process.chdir(home);

if (Number(process.versions.node.split('.')[0]) < 20) {
  console.error(`Node.js 20 or later is needed; this is ${process.version}.`);
  process.exit(1);
}

// a copy of the lock file that was installed last tells whether the folder is up to date
const lock = readFileSync('package-lock.json', 'utf8');
const mark = join('node_modules', '.installed-lock.json');
if (!existsSync(mark) || readFileSync(mark, 'utf8') !== lock) {
  console.log('Installing the packages…');
  const npm = spawnSync('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (npm.status !== 0) {
    console.error('The packages could not be installed. Is the npm registry reachable?');
    process.exit(1);
  }
  writeFileSync(mark, lock);
}

const [command = 'start', ...args] = process.argv.slice(2);
const { runnerImport } = await import('vite');
const { module } = await runnerImport(`./tools/${command}.ts`, { configFile: false, logLevel: 'error' });
await module.default(args); // the loader has closed by now, so commands use no `import()`
