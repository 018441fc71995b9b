/*
 * Builds the desktop program and starts it as a child process on a data folder of its own. The
 * arguments are checked first and a running instance is looked for, since the build replaces files
 * that it uses. Then the server is chosen or started and its address is written into the settings,
 * and only after that does the program start, with QUORVEL_DATA naming the same folder. This
 * process waits for its end and passes on its exit code.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { AccountStore } from '../app/AccountStore.ts';
import { Config } from '../app/Config.ts';
import { Logger } from '../app/Logger.ts';
import { parseServer } from '../app/origin/serverAddress.ts';
import { whyNoWindows } from '../app/platform/findChromium.ts';
import { InstanceLock } from '../app/platform/InstanceLock.ts';
import build from './build.ts';
import { DESKTOP_BUILD } from './desktop/build.ts';

/** Apart from that of an installed program. */
const DATA_FOLDER = '.cache/desktop';

/** Builds, and opens the desktop program on the local server, or with `--server ADDRESS` on a real one. */
export default async function desktop(args: string[]): Promise<void> {
  const { values } = parseArgs({ args, options: { server: { type: 'string' }, dev: { type: 'boolean' } } });
  const real = values.server === undefined ? undefined : parseServer(values.server);
  const obstacle = values.server !== undefined && !real ? `"${values.server}" is no server address.` : whyNoWindows();
  if (obstacle) {
    console.error(obstacle);
    process.exit(1);
  }
  if (await isRunning()) {
    console.log('Quorvel is running already, and shows its window. Quit it there before you start it anew.');
    return;
  }
  console.log('Building…');
  await build();
  const server = real ?? (await startLocalServer());
  fillIn(server, !real);

  const env = { ...process.env, QUORVEL_DATA: resolve(DATA_FOLDER) };
  const program = spawn(process.execPath, [`${DESKTOP_BUILD}/main.js`, ...(values.dev ? ['--dev'] : [])], {
    env,
    stdio: ['ignore', values.dev ? 'inherit' : 'ignore', values.dev ? 'inherit' : 'ignore'],
  });
  console.log(`Quorvel is running; its log is ${join(DATA_FOLDER, 'log.txt')}.`);
  // Ctrl+C reaches the program too, which may still have a draft to save
  process.on('SIGINT', () => undefined);
  process.on('SIGTERM', () => program.kill('SIGTERM'));
  const [code] = await once(program, 'exit');
  process.exit(code ?? 1);
}

/** A running program is asked to show its window. Its build and its account must stay as they are. */
async function isRunning(): Promise<boolean> {
  mkdirSync(DATA_FOLDER, { recursive: true, mode: 0o700 });
  const lock = new InstanceLock(resolve(DATA_FOLDER), () => undefined);
  const isFirst = await lock.request([]);
  // Requested only to learn whether another instance holds it, and released at once because the
  // program started later needs it itself.
  lock.release();
  return !isFirst;
}

/** It ends with this process. */
async function startLocalServer(): Promise<URL> {
  // Outside Windows the server gets a process group of its own, so Ctrl+C in the terminal doesn't
  // stop it while the program may still be saving.
  const server = spawn(process.execPath, ['dist/server/main.js', '--client', 'dist/client'], {
    stdio: ['ignore', 'pipe', 'inherit'],
    detached: process.platform !== 'win32',
  });
  process.on('exit', () => server.kill());
  // A plain hang-up would end the process without its exit handlers, and so leave the server
  // running.
  process.on('SIGHUP', () => process.exit(1));
  let said = '';
  // Leaving the loop must not close the pipe, as the server may go on writing to it.
  for await (const text of server.stdout.iterator({ destroyOnReturn: false })) {
    process.stdout.write(text);
    said += text;
    if (/password: .*\n/.test(said)) return new URL(/http:\/\/[^/\s]+/.exec(said)?.[0] ?? '');
  }
  throw new Error('The local server has not started.');
}

function fillIn(server: URL, isLocal: boolean): void {
  const logger = new Logger(DATA_FOLDER);
  logger.enableConsoleOutput(false);
  const accounts = new AccountStore(new Config(join(DATA_FOLDER, 'accounts.json'), logger));
  const config = new Config(join(DATA_FOLDER, 'config.json'), logger);
  // What is stored for another origin is dropped before the new address is set.
  if (accounts.getServerUrl()?.origin !== server.origin) accounts.forget();
  accounts.setServerUrl(server);
  if (isLocal) config.set('updateServer', server.origin);
  else config.remove('updateServer');
}
