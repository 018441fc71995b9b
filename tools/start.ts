import { spawn } from 'node:child_process';
import build from './build.ts';
import { runServer } from './server.ts';

/** Builds everything, starts the local server with the client, and opens the browser where there is a desktop. */
export default async function start(args: string[]): Promise<void> {
  console.log('Building…');
  await build(['--web']);
  let isOpened = args.includes('--no-open');
  await runServer(
    args.filter((arg) => arg !== '--no-open'),
    (text) => {
      const address = /https?:\/\/\S+/.exec(text)?.[0];
      if (!address || isOpened) return;
      isOpened = true;
      openBrowser(address);
    },
  );
}

function openBrowser(address: string): void {
  const opener = { darwin: 'open', win32: 'explorer' }[process.platform as string] ?? 'xdg-open';
  const hasDesktop = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  if (!hasDesktop || process.env.CI) return;
  const child = spawn(opener, [address], { stdio: 'ignore', detached: true });
  child.on('error', () => undefined); // the address is on the screen all the same
  child.unref();
}
