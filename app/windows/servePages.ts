import type { PageSetup } from '../channels.ts';
import { OWN_ORIGIN } from '../pages.ts';
import type { Services } from '../Services.ts';

/** Where a page's start values come from. They are read late: the crash dialog may need its own before all are there. */
export type LiveSetup = () => Pick<PageSetup, 'autoAway' | 'isOffline' | 'menu'>;

/** A number as people write it. Other characters could be orders to a telephone, or to the program that dials. */
const PHONE = /^tel:\+?(?:[-\d./() ]|%20)+(?:;ext=\d+)?$/i;

/**
 * The services for every page: the user and the program's data, a line in the log, an address in the system's browser
 * or telephone program.
 */
export function servePages(services: Services, live: LiveSetup): void {
  const { accounts, ipc, logger, manifest, platform, translation, utils, windows } = services;

  /** An address of the shell's origin opens at the same path on the server. */
  const openExternal = (address: string) => {
    if (!URL.canParse(address)) return;
    const url = new URL(address);
    const server = accounts.getServerUrl();
    if (url.origin === OWN_ORIGIN && !server) return;
    const target = url.origin === OWN_ORIGIN ? `${server?.origin}${url.pathname}${url.search}${url.hash}` : url.href;
    if (/^https?:$/.test(url.protocol) || PHONE.test(url.href)) platform.programs.open(target);
  };

  ipc.answerInMain('getPageSetup', (sender) => ({
    isMainWindow: ipc.isAppWindow(sender),
    productName: manifest.productName,
    version: utils.getAppVersion(),
    language: translation.shownLanguage,
    server: accounts.getServerUrl()?.origin ?? '',
    username: accounts.getUsername(),
    leastServerVersion: manifest.leastServerVersion,
    runanyway: accounts.getRunanyway(),
    downloadAddress: utils.getDownloadAddress(),
    ...live(),
  }));
  ipc.receiveInMain('log', (_sender, level, text) => logger[level](`Page: ${text.slice(0, 500).replace(/\s+/g, ' ')}`));
  ipc.receiveInMain('openExternal', (_sender, address) => openExternal(address));
  ipc.answerInMain('closeChildWindows', async () => (await windows.shutdown()) === 'finished');
  platform.on('foreignAddress', openExternal);
}
