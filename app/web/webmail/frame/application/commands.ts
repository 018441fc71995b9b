import { bind } from '../../../ui/bindings.ts';
import type { Button } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { Controller } from '../../../ui/Controller.ts';
import { tr } from '../../locale/translate.ts';
import { locator } from '../navigation/navigation.ts';
import { appInterface } from '../start/AppInterface.ts';
import { settings } from '../start/SettingsManager.ts';
import { folderColumns } from './FolderColumns.ts';
import { loadMask } from './LoadMask.ts';
import { locations, type SettingsPage } from './Locations.ts';
import type { MainView } from './ModuleDefinition.ts';
import { switchTheme } from './theme.ts';

/** Where people find help: a site with an article for each module. */
export const HELP_SITE: string = import.meta.env?.VITE_HELP_SITE ?? '/help/';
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
const USER_MENU: Readonly<Record<string, () => void>> = {
  settings: () => openSettings('mailOptions'),
  outOfOffice: () => openSettings('outOfOfficeOptions'),
  twoFASetup: () => openSettings('twoFASetup'),
  microsoftAccount: () => openSettings('microsoftAccount'),
  about: () => void appInterface.openAboutDialog({ defaultFn: showAbout }),
  help: openHelp,
  integration: openIntegration,
  logout,
  onlineStatus: () => appInterface.setMyStatus('available'),
  awayStatus: () => appInterface.setMyStatus('away'),
  dndStatus: () => appInterface.setMyStatus('dnd'),
  offlineStatus: () => appInterface.setMyStatus('invisible'),
};

/** Carries out the commands of the navigation bar, the user menu and the modules' buttons. */
export class NavigationCommands extends Controller {
  readonly #view: () => MainView | undefined;

  constructor(view: () => MainView | undefined) {
    super();
    this.#view = view;
    for (const [itemId, run] of Object.entries(USER_MENU)) {
      this.own(bind(`#userMenu menuitem#${itemId}`, 'click', run));
    }
    this.own(bind('navigationbar navigationbutton#settings', 'click', () => openSettings('mailOptions')));
    this.own(bind('#changeColor', 'select', (_picker, name) => switchTheme(String(name))));
    this.own(bind('#mainView navigationbutton', 'toggle', (button, pressed) => this.#go(button as Button, pressed)));
    this.own(
      bind('#btnCollapseFolderPanel', 'click', (button) => {
        if (button instanceof Component) folderColumns.toggle(moduleOf(button));
      }),
    );
  }

  #go(button: Button, pressed: unknown): void {
    const module = button.itemId;
    // the button of the module shown is pressed by the navigation itself
    if (pressed !== true || !module || module === currentModule() || button.toggleGroup === undefined) return;
    if (!locator.go({ module })) this.#view()?.pressButton(currentModule());
  }
}

const currentModule = () => locator.notification?.parts.module ?? locator.getLocation()[0] ?? '';

/** The id of the module view around a component. */
function moduleOf(component: Component): string {
  for (let at = component.owner; at; at = at.owner) {
    if (at.owner?.itemId === 'modules' && at.itemId) return at.itemId;
  }
  return currentModule();
}

function openSettings(page: SettingsPage): void {
  locations.openSettings(page, currentModule());
}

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
  const top = Math.floor(screen.availHeight / 11);
  const url = appInterface.getIntegrationPath('/integration/') + query;
  locations.openInNewWindow(url, undefined, undefined, { top, height: screen.availHeight - 2 * top });
}

function logout(): void {
  loadMask.show(tr('Logging out…', 'module'));
  if (!locations.logout()) loadMask.hide(); // unsaved work keeps the user here
}
