import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type BrowserType,
  chromium,
  firefox,
  type Page,
  webkit,
} from 'playwright';
import { side } from '../server/testClient.ts';
import { CHROMIUM_ARGS, needChromium } from '../tools/chromium.ts';

// another build can be named, so that a client under construction is tested without the common one
const BUILD = process.env.QUORVEL_BUILD ?? 'dist';

// `QUORVEL_SERVER_ARGS=--multi-server npm test -- tests` takes all journeys over several servers
const SERVER_ARGS = process.env.QUORVEL_SERVER_ARGS?.split(' ') ?? [];

// `webkit` or `firefox` for Playwright's own, or the file of a module that exports a `webkit` like it; otherwise Chromium
const BROWSER = process.env.QUORVEL_BROWSER;

/** How long a step may take, in milliseconds: enough for a very busy machine. */
export const PATIENCE = 30_000;

/**
 * The built client with a server of its own, as `npm start` serves it:
 *
 *     const client = await TestClient.start();
 *     const page = await client.signIn('anna.berg');
 *     await client.side('deliver', { to: 'anna.berg', mail: { subject: 'News' } });
 *     await client.stop();
 */
export class TestClient {
  /** Otherwise a user's reminders are dismissed before signing in: their pop-up would cover part of the screen. */
  keepsReminders = false;
  /** Otherwise Anna's invitations are dismissed before the first page opens: their count and notices come at any time. */
  keepsInvitations = false;
  /** Otherwise Anna signs in without the assistant: its reads of mails would meet the faults that are meant for others. */
  keepsAssistant = false;
  /** Otherwise pages open at the encrypted address, where the server has one (`tools/localCertificate.ts`). */
  staysPlain = false;

  readonly #contexts = new Map<string, BrowserContext>();
  readonly #server: ChildProcess;

  private constructor(
    readonly origin: string,
    readonly secureOrigin: string | undefined,
    readonly password: string,
    public browser: Browser,
    server: ChildProcess,
  ) {
    this.#server = server;
  }

  static async start(...args: string[]): Promise<TestClient> {
    const [[server, said], browser] = await Promise.all([startServer(args), sharedBrowser()]);
    const origin = /(http:\/\/[^/\s]+)\/webmail/.exec(said)?.[1] ?? '';
    const password = /password: (\S+)/.exec(said)?.[1] ?? '';
    return new TestClient(origin, /(https:\/\/[^/\s]+)\/webmail/.exec(said)?.[1], password, browser, server);
  }

  /** A page of a browser in which nobody has signed in; each `name` is a browser of its own. */
  async open(path = '/webmail/', name = '', options: BrowserContextOptions = {}): Promise<Page> {
    if (this.#contexts.size === 0 && !this.keepsInvitations) {
      await this.side('state', { user: 'anna.berg', invitations: 'dismissed' });
    }
    this.browser = await sharedBrowser(); // a new one after a crash, which would otherwise fail the rest of the file
    const context =
      this.#contexts.get(name) ??
      (await this.browser.newContext({
        viewport: { width: 1280, height: 800 },
        locale: 'en-US',
        ignoreHTTPSErrors: this.secureOrigin !== undefined,
        ...options,
      }));
    this.#contexts.set(name, context);
    context.setDefaultTimeout(PATIENCE);
    const page = await newWindow(context);
    await page.goto(((!this.staysPlain && this.secureOrigin) || this.origin) + path);
    return page;
  }

  /** Signs a user in and waits for the frame; the user's other windows open with `open('/webmail/', user)`. */
  async signIn(user = 'anna.berg', hash = '', options?: BrowserContextOptions): Promise<Page> {
    if (!this.keepsReminders) await this.side('state', { user, reminders: 'dismissed' });
    if (!this.keepsAssistant) await this.side('state', { user, assistantUser: { provisioning: 'unknown' } });
    const page = await this.open(`/webmail/login/${hash}`, user, options);
    await this.fillIn(page, user);
    await page.locator('.modules').waitFor();
    return page;
  }

  async fillIn(page: Page, user: string, password = this.password): Promise<void> {
    await page.locator('[name$=username]').fill(user);
    await page.locator('[name$=password]').fill(password);
    await page.locator('[name$=password]').press('Enter');
  }

  /** A command of the server's side interface: faults, mails that arrive, other people's deeds. */
  side(command: string, body?: object) {
    return side(this, command, body);
  }

  /** What a call of the API answers to a user. */
  as(user: string, method: string, params: object = {}) {
    return this.side('as', { user, method, params });
  }

  /** Everything as it was, in fresh browsers. */
  async reset(): Promise<void> {
    await this.#closeContexts();
    this.keepsReminders = this.keepsInvitations = this.keepsAssistant = false;
    this.staysPlain = false;
    await this.side('reset');
  }

  /** Ends the server alone, as a failure of the machine does. */
  async stopServer(): Promise<void> {
    if (this.#server.exitCode !== null) return;
    this.#server.kill();
    await once(this.#server, 'exit');
  }

  /** Ends windows and server, and leaves the browser to the next client of this process. */
  async leave(): Promise<void> {
    await Promise.all([this.#closeContexts(), this.stopServer()]);
  }

  async stop(): Promise<void> {
    await Promise.all([this.browser.close(), this.stopServer()]);
  }

  /** Those of a browser that has crashed are gone already. */
  async #closeContexts(): Promise<void> {
    await Promise.allSettled([...this.#contexts.values()].map((context) => context.close()));
    this.#contexts.clear();
  }
}

/** Sets the time of a signed-in page, which starts anew: the fake clock can't cancel the timers that were set before it. */
export async function setClock(page: Page, time: string): Promise<void> {
  await page.clock.setSystemTime(new Date(time));
  await page.reload();
  await page.locator('.modules').waitFor();
}

let launched: Promise<Browser> | undefined;

/** One browser for each process: its contexts keep the clients apart. */
async function sharedBrowser(): Promise<Browser> {
  if (launched && !(await launched).isConnected()) launched = undefined;
  launched ??= launch();
  return launched;
}

async function launch(): Promise<Browser> {
  if (!BROWSER) return chromium.launch({ executablePath: needChromium(), args: CHROMIUM_ARGS });
  if (BROWSER === 'firefox') return firefox.launch();
  if (BROWSER === 'webkit') return webkit.launch();
  const other: { webkit: BrowserType } = await import(pathToFileURL(resolve(BROWSER)).href);
  return other.webkit.launch();
}

/** A page in a window of its own: Chromium draws what lies behind another page of its window once a second only. */
async function newWindow(context: BrowserContext): Promise<Page> {
  const [first] = context.pages();
  const browser = context.browser();
  if (!first || !browser || BROWSER) return context.newPage();
  const { targetInfo } = await (await context.newCDPSession(first)).send('Target.getTargetInfo');
  const [page] = await Promise.all([
    context.waitForEvent('page'),
    (await browser.newBrowserCDPSession()).send('Target.createTarget', {
      url: 'about:blank',
      browserContextId: targetInfo.browserContextId,
      newWindow: true,
    }),
  ]);
  return page;
}

/** Ends when the server has said where it listens and who may sign in. */
function startServer(args: string[]): Promise<[server: ChildProcess, said: string]> {
  const server = spawn(
    process.execPath,
    [`${BUILD}/server/main.js`, '--port', '0', '--client', `${BUILD}/client`, ...SERVER_ARGS, ...args],
    {
      stdio: ['ignore', 'pipe', 'inherit'],
    },
  );
  const kill = () => server.kill();
  process.on('exit', kill); // also after a test that broke off
  server.on('exit', () => process.off('exit', kill));
  let said = '';
  return new Promise((started, failed) => {
    server.on('exit', () => failed(new Error(`The server has ended: ${said}`)));
    server.stdout.on('data', (text: Buffer) => {
      said += text;
      if (/password: .*\n/.test(said)) started([server, said]);
    });
  });
}
