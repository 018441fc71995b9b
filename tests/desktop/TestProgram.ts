/*
 * Starts the desktop program on a test desktop and joins Playwright to its Chromium over the
 * debugging port, which Chromium chooses itself and writes into its profile. From then on a test
 * reaches pages by their address, while windows, keys and processes stay the desktop's part. The
 * helpers after the class read the program's files and use its menus.
 */
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import { PATIENCE } from '../client.ts';
import { type TestDesktop, until } from './TestDesktop.ts';

export const BUILT_PROGRAM = resolve(process.env.QUORVEL_BUILD ?? 'dist', 'desktop');
/** The command line of the shell's process. */
export const SHELL = /^\S*node\0.*(?:desktop|current)\/main\.js/;

/** The desktop program on a test desktop, with Playwright joined to its windows. */
export class TestProgram {
  private constructor(
    readonly desktop: TestDesktop,
    readonly browser: Browser,
  ) {}

  static async start(
    desktop: TestDesktop,
    command = [process.execPath, `${BUILT_PROGRAM}/main.js`],
  ): Promise<TestProgram> {
    const portFile = join(dataFolderOf(desktop), 'profile', 'DevToolsActivePort');
    // A file left by an earlier start would give a port where nobody listens any more.
    rmSync(portFile, { force: true });
    desktop.spawn(command[0], ...command.slice(1), '--remote-debugging-port=0');
    // The number counts only with its line end, so a half-written file is read again: `43211\n…`
    // gives `43211`, and `432` alone gives nothing.
    const port = await until(
      'the debugging port',
      () => existsSync(portFile) && /^(\d+)\n/.exec(readFileSync(portFile, 'utf8'))?.[1],
    );
    await desktop.window(/./);
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
    const [context] = browser.contexts();
    context.setDefaultTimeout(PATIENCE);
    context.on('dialog', () => undefined); // the shell answers; without a listener Playwright would
    return new TestProgram(desktop, browser);
  }

  get pages(): Page[] {
    // Without a context the list is empty, so `page` goes on waiting instead of throwing.
    return this.browser.contexts()[0]?.pages() ?? [];
  }

  /** Waits for the window whose address matches. */
  page(address: RegExp): Promise<Page> {
    return until(`the page ${address}`, () => this.pages.find((page) => address.test(page.url())));
  }

  /** Fills the sign-in page, which stays the main window's page afterwards. */
  async signIn(server: string, user: string, password: string): Promise<Page> {
    const page = await this.page(/login\.html/);
    await page.getByRole('textbox', { name: 'Email' }).fill(user);
    await page.getByLabel('Password').fill(password);
    // `isVisible` doesn't wait, but the fields filled above show that the form is there.
    if (await page.getByRole('button', { name: 'Advanced' }).isVisible())
      await page.getByRole('button', { name: 'Advanced' }).click();
    await page.getByRole('textbox', { name: 'Server' }).fill(server);
    await page.getByRole('button', { name: 'Login' }).click();
    return page;
  }

  /** Waits until neither the shell nor its Chromium runs. */
  async ended(): Promise<void> {
    await until('the end of the program', () => this.desktop.processes(/main\.js|--user-data-dir/).length === 0);
  }
}

export const dataFolderOf = (desktop: TestDesktop): string => join(desktop.home, '.config', 'Quorvel');

export const logOf = (desktop: TestDesktop): string => readFileSync(join(dataFolderOf(desktop), 'log.txt'), 'utf8');

export async function chooseInMenu(page: Page, menu: string, item: string): Promise<void> {
  await page.getByRole('menubar').getByRole('menuitem', { name: menu, exact: true }).click();
  // The exact match is made on a text within the item, so anything else the item holds, such as a
  // shortcut, can't spoil it.
  await page
    .getByRole('menu', { name: menu })
    .getByRole('menuitem')
    .filter({ has: page.getByText(item, { exact: true }) })
    .click();
}
