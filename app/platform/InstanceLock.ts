import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { lstatSync, mkdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

const TAKEN = 'taken';
/** The longest path of a socket that all systems allow. */
const LONGEST_PATH = 100;
const LONGEST_MESSAGE = 4_000_000;
/** A start that has been at the lock for longer has died there. Milliseconds. */
const STALE_TURN = 10_000;

/** Makes the program a single instance: the first start listens on a socket, and later ones send it their arguments. */
export class InstanceLock {
  /** The instance is ending: a program that starts now waits, and then becomes the instance. */
  isRefusing = false;

  readonly #address: string;
  readonly #turn: string;
  readonly #received: (argv: string[]) => void;
  #server: Server | undefined;

  /** `folder`: only the user may have access to it. */
  constructor(folder: string, received: (argv: string[]) => void) {
    this.#address = addressFor(folder);
    this.#turn = join(folder, 'instance.turn');
    this.#received = received;
  }

  /** False when a running instance has taken the arguments. */
  async request(argv: readonly string[]): Promise<boolean> {
    for (;;) {
      const socket = (await this.#connect()) ?? (await this.#inTurn(() => this.#connectOrListen()));
      if (!socket) return true;
      if (await handOver(socket, argv)) return false;
      await pause(100);
    }
  }

  release(): void {
    this.#server?.close();
  }

  async #connect(): Promise<Socket | undefined> {
    const socket = connect(this.#address);
    try {
      await once(socket, 'connect');
      return socket;
    } catch {
      return undefined;
    }
  }

  async #connectOrListen(): Promise<Socket | undefined> {
    const socket = await this.#connect();
    if (socket) return socket;
    if (process.platform !== 'win32') rmSync(this.#address, { force: true }); // left by an instance that was killed
    this.#server = createServer((client) => this.#serve(client)).listen(this.#address);
    await once(this.#server, 'listening');
    return undefined;
  }

  /** Of several starts at once, one could remove the socket that another has just made. */
  async #inTurn<T>(work: () => Promise<T>): Promise<T> {
    while (!tryToMake(this.#turn)) {
      const since = statSync(this.#turn, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
      if (Math.abs(Date.now() - since) > STALE_TURN) rmSync(this.#turn, { recursive: true, force: true });
      else await pause(10);
    }
    try {
      return await work();
    } finally {
      rmSync(this.#turn, { recursive: true, force: true });
    }
  }

  #serve(client: Socket): void {
    let text = '';
    client.on('error', () => client.destroy());
    client.setEncoding('utf8').on('data', (more: string) => {
      text += more;
      if (text.length > LONGEST_MESSAGE || this.isRefusing) client.destroy();
      else if (text.endsWith('\n')) {
        client.end(TAKEN);
        const argv = parseArguments(text);
        if (argv) this.#received(argv);
      }
    });
  }
}

function handOver(socket: Socket, argv: readonly string[]): Promise<boolean> {
  return new Promise((done) => {
    socket.on('error', () => done(false)).on('close', () => done(false));
    socket.on('data', () => {
      socket.destroy();
      done(true);
    });
    socket.write(`${JSON.stringify(argv)}\n`);
  });
}

function parseArguments(text: string): string[] | undefined {
  try {
    const argv: unknown = JSON.parse(text);
    return Array.isArray(argv) && argv.every((one) => typeof one === 'string') ? argv : undefined;
  } catch {
    return undefined;
  }
}

/** False when the folder is there already. */
function tryToMake(folder: string): boolean {
  try {
    mkdirSync(folder, { mode: 0o700 });
    return true;
  } catch (error) {
    if (error instanceof Error && 'code' in error && error.code === 'EEXIST') return false;
    throw error;
  }
}

function addressFor(folder: string): string {
  const name = `quorvel-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const isShort = Buffer.byteLength(join(folder, 'instance', 'socket')) <= LONGEST_PATH;
  const own = isShort ? join(folder, 'instance') : join(process.env.XDG_RUNTIME_DIR ?? tmpdir(), name);
  tryToMake(own);
  const { mode, uid } = lstatSync(own);
  if (uid !== process.getuid?.() || mode & 0o077) throw new Error(`Other users can reach the folder ${own}.`);
  return join(own, 'socket');
}
