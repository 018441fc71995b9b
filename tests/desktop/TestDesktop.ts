import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';
import { PATIENCE } from '../client.ts';
import { TrayHost } from './TrayHost.ts';

export interface NativeWindow {
  id: string;
  title: string;
  bounds: number[];
  /** Chromium names a window without tabs after its page. */
  isAppWindow: boolean;
}

/** Waits until `look` gives something. */
export async function until<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<Exclude<T, false>>> {
  for (const end = performance.now() + PATIENCE * 2; performance.now() < end; await pause(25)) {
    const found = await look();
    if (found) return found as NonNullable<Exclude<T, false>>; // just checked
  }
  throw new Error(`Waited in vain for ${what}.`);
}

/** A Linux desktop of its own: display, window manager, session bus, password store, tray and home folder. */
export class TestDesktop {
  readonly home = mkdtempSync(join(tmpdir(), 'desk-'));
  readonly env: NodeJS.ProcessEnv = {
    PATH: `${join(this.home, 'bin')}:${process.env.PATH}`,
    CHROMIUM_PATH: process.env.CHROMIUM_PATH,
    HOME: this.home,
    TMPDIR: join(this.home, 'tmp'),
    XDG_RUNTIME_DIR: join(this.home, 'run'),
    LANG: 'en_US.UTF-8',
    NO_AT_BRIDGE: '1',
  };
  tray!: TrayHost; // set by `start`

  static async start(): Promise<TestDesktop> {
    const desktop = new TestDesktop();
    process.once('exit', () => desktop.#kill()); // also after a test that broke off
    await desktop.#start();
    return desktop;
  }

  /** What the program has handed to the system's browser. */
  get openedOutside(): string[] {
    const file = join(this.home, 'opened');
    return existsSync(file) ? readFileSync(file, 'utf8').trim().split('\n') : [];
  }

  /** The ids of this desktop's processes whose command line matches. */
  processes(command: RegExp): number[] {
    return readdirSync('/proc').flatMap((id) => {
      try {
        // Chromium overwrites its environment, but names its profile
        const [line, env] = ['cmdline', 'environ'].map((name) => readFileSync(`/proc/${id}/${name}`, 'utf8'));
        const isOwn = env.includes(`HOME=${this.home}\0`) || line.includes(`=${this.home}/`);
        return /^\d+$/.test(id) && isOwn && command.test(line) ? Number(id) : [];
      } catch {
        return []; // no process, or it has just ended
      }
    });
  }

  spawn(file: string, ...args: string[]): ChildProcess {
    return spawn(file, args, { env: this.env, stdio: 'ignore' });
  }

  async run(file: string, ...args: string[]): Promise<string> {
    return (await promisify(execFile)(file, args, { env: this.env })).stdout;
  }

  /** Those that the window manager shows, minimised ones too. */
  async windows(): Promise<NativeWindow[]> {
    const list = await this.run('wmctrl', '-lGx').catch(() => ''); // fails when there are none, or one is closing
    return [...list.matchAll(/^(0x\w+) +\S+ +(-?\d+) +(-?\d+) +(\d+) +(\d+) +(\S+) +\S+ ?(.*)$/gm)].map(
      ([, id, ...rest]) => ({
        id,
        bounds: rest.slice(0, 4).map(Number),
        isAppWindow: /^quorvel\.localhost_.*\.Quorvel$/.test(rest[4]),
        title: rest[5],
      }),
    );
  }

  window(title: RegExp): Promise<NativeWindow> {
    return until(`the window ${title}`, async () => (await this.windows()).find((one) => title.test(one.title)));
  }

  async focus(title: RegExp): Promise<void> {
    const { id } = await this.window(title);
    await until(`the focus in ${title}`, async () => {
      await this.run('wmctrl', '-ia', id);
      return Number(await this.run('xdotool', 'getwindowfocus').catch(() => '')) === Number(id);
    });
  }

  /** As the user's keyboard does: Chromium's own shortcuts are in play too. */
  async press(...keys: string[]): Promise<void> {
    await this.run('xdotool', 'key', '--delay', '30', ...keys);
  }

  async clickCloseButton(title: RegExp): Promise<void> {
    await this.run('wmctrl', '-ic', (await this.window(title)).id);
  }

  async stop(): Promise<void> {
    this.tray.stop();
    await until('the end of all processes', () => this.#kill() === 0);
    rmSync(this.home, { recursive: true, force: true, maxRetries: 5 });
  }

  async #start(): Promise<void> {
    const { env, home } = this;
    for (const name of ['bin', 'tmp', 'run']) mkdirSync(join(home, name), { mode: 0o700 });
    writeFileSync(join(home, 'bin', 'xdg-open'), `#!/bin/sh\necho "$1" >> ${home}/opened\n`, { mode: 0o755 });
    // a bus that starts no services by itself: what the machine has installed plays no part
    const policy =
      '<policy context="default"><allow send_destination="*"/><allow receive_sender="*"/><allow own="*"/></policy>';
    writeFileSync(
      join(home, 'bus.conf'),
      `<busconfig><type>session</type><listen>unix:path=${home}/run/bus</listen>${policy}</busconfig>`,
    );
    const [display, bus] = await Promise.all([
      this.#firstLine('Xvfb', '-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp', '-noreset'),
      this.#firstLine('dbus-daemon', `--config-file=${home}/bus.conf`, '--print-address=3'),
    ]);
    Object.assign(env, { DISPLAY: `:${display}`, DBUS_SESSION_BUS_ADDRESS: bus });
    this.spawn('openbox');
    const keyring = spawn('gnome-keyring-daemon', ['--foreground', '--unlock', '--components=secrets'], {
      env,
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    keyring.stdin.end('test');
    this.tray = await TrayHost.start(bus);
    await until('the window manager', () => this.run('wmctrl', '-m').catch(() => false));
    await until('the password store', () => this.tray.isOnBus('org.freedesktop.secrets'));
  }

  /** Starts a program that says on descriptor 3 where it can be reached. */
  async #firstLine(file: string, ...args: string[]): Promise<string> {
    const child = spawn(file, args, { env: this.env, stdio: ['ignore', 'ignore', 'ignore', 'pipe'] });
    const [line] = await once(child.stdio[3] as Readable, 'data'); // the pipe asked for above
    return String(line).trim();
  }

  /** Gives the number of processes that were still there. The X server gets the time to remove its socket. */
  #kill(): number {
    const [all, server] = [this.processes(/./), this.processes(/^Xvfb/)];
    for (const id of all) {
      try {
        process.kill(id, server.includes(id) ? 'SIGTERM' : 'SIGKILL');
      } catch {
        // it has just ended
      }
    }
    return all.length;
  }
}
