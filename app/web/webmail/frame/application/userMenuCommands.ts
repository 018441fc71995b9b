/*
 * Maps the item ids of the user menu to functions without arguments, so the menu needs to know
 * nothing of what an entry does. The entries hand their work to `appInterface` or `locations`;
 * settings and help also depend on the module that is open at the moment of the click.
 */
import { tr } from '../../locale/translate.ts';
import { appInterface } from '../start/AppInterface.ts';
import { settings } from '../start/SettingsManager.ts';
import { currentModule } from './commands.ts';
import { loadMask } from './LoadMask.ts';
import { locations } from './Locations.ts';
import type { SettingsPage } from './settingsPages.ts';

/** Where people find help: a site with an article for each module. */
export const HELP_SITE: string = import.meta.env?.VITE_HELP_SITE ?? '/help/';
/**
 * The keys are in lower case because `openHelp` lowers the module's name before it looks here. A
 * module without an entry leads to the start page of the help.
 */
const ARTICLES: Readonly<Record<string, number>> = {
  mail: 1331,
  calendar: 1575,
  contacts: 1309,
  tasks: 1290,
  notes: 1291,
  messages: 1902,
  settings: 1196,
};

/** The entries of the user menu by their item ids. */
export const userMenuCommands: Readonly<Record<string, () => void>> = {
  settings: () => openSettings('mailOptions'),
  outOfOffice: () => openSettings('outOfOfficeOptions'),
  twoFASetup: () => openSettings('twoFASetup'),
  microsoftAccount: () => openSettings('microsoftAccount'),
  about: () => void appInterface.openAboutDialog({ defaultFn: showAbout }),
  help: openHelp,
  integration: openIntegration,
  logout,
  // The ids differ from the values sent: online goes out as `available`, offline as `invisible`.
  onlineStatus: () => appInterface.setMyStatus('available'),
  awayStatus: () => appInterface.setMyStatus('away'),
  dndStatus: () => appInterface.setMyStatus('dnd'),
  offlineStatus: () => appInterface.setMyStatus('invisible'),
};

function openSettings(page: SettingsPage): void {
  locations.openSettings(page, currentModule());
}

/**
 * The dialog's code is loaded when it is first wanted, not with the menu.
 */
async function showAbout(): Promise<void> {
  const { About } = await import('../notices/about/About.ts');
  new About();
}

function openHelp(): void {
  const article = ARTICLES[currentModule().toLowerCase()];
  locations.openInNewWindow(article ? `${HELP_SITE}${article}/` : HELP_SITE);
}

function openIntegration(): void {
  const lang = settings.get('webmail.lang');
  const query = lang && lang !== 'default' ? `?lang=${encodeURIComponent(lang)}` : '';
  // On a screen with 1080 usable pixels `top` is 98 and the height 884, which leaves the same gap
  // above and below.
  const top = Math.floor(screen.availHeight / 11);
  const url = appInterface.getIntegrationPath('/integration/') + query;
  locations.openInNewWindow(url, undefined, undefined, { top, height: screen.availHeight - 2 * top });
}

function logout(): void {
  // The mask goes up first, so that it already covers the page while `locations.logout` runs.
  loadMask.show(tr('Logging out…', 'module'));
  if (!locations.logout()) loadMask.hide(); // unsaved work keeps the user here
}
