import type { MenuActions } from './menus/MenuActions.ts';
import { type AppMenuItem, type MenuState, menuTemplate } from './menus/templates.ts';
import { allItems, isEditRole, type Role } from './platform/menus.ts';
import type { ShellWindow } from './platform/Platform.ts';
import type { Services } from './Services.ts';

const ARTICLES: Readonly<Record<string, number>> = {
  mail: 1331,
  messages: 1902,
  calendar: 1575,
  contacts: 1309,
  tasks: 1290,
  notes: 1291,
  settings: 1196,
};
const GENERAL_ARTICLE = 1943;

/** The one menu of all windows. It changes with their reports; each window draws it, and reports the chosen item. */
export class AppMenu {
  template: readonly AppMenuItem[] = [];

  readonly #services: Services;
  readonly #actions: MenuActions;
  readonly #state: MenuState = {
    module: 'mail',
    window: 'AppWindow',
    isLoggedIn: false,
    isDisconnected: false,
    isImEnabled: true,
    selectedMails: 0,
  };
  /** As the page last said it; a lost connection only covers this. */
  #reportedLogin = { isLoggedIn: false, isDisconnected: false };
  #sent = '';

  constructor(services: Services, actions: MenuActions) {
    const { eventBus, ipc, logger, translation } = services;
    this.#services = services;
    this.#actions = actions;
    ipc.receiveInMain('setCurrentModule', (_sender, ...report) => this.#setCurrentModule(...report));
    ipc.receiveInMain('menu.setMenuByWindow', (_sender, ...report) => this.#setCurrentModule('', ...report));
    ipc.receiveInMain('setMenuForUserIsLoggedIn', (_sender, isLoggedIn) => this.#setLogin(isLoggedIn, false));
    ipc.receiveInMain('setMenuForUserIsJustLogged', () => this.#setLogin(false, true));
    ipc.receiveInMain('refreshMenu', () => this.refreshMenu());
    ipc.receiveInMain('menu.mailListSelectionChange', (_sender, ids) => {
      if (ids.length !== this.#state.selectedMails) this.#change({ selectedMails: ids.length });
    });
    ipc.receiveInMain('menu.setImEnabled', (_sender, isImEnabled) => {
      if (isImEnabled !== this.#state.isImEnabled) this.#change({ isImEnabled });
    });
    ipc.receiveInMain('menu.run', (sender, path) => {
      const root: AppMenuItem | undefined = { submenu: this.template };
      this.#run(
        sender,
        path.reduce<AppMenuItem | undefined>((menu, index) => menu?.submenu?.[index], root),
      );
    });
    ipc.receiveInMain('menu.shortcut', (sender, keys) =>
      this.#run(
        sender,
        allItems(this.template).find(({ accelerator }) => accelerator === keys),
      ),
    );
    this.refreshMenu();
    eventBus.on('settings/langChange', () => {
      logger.log('Menu: language change requested');
      translation.updateTranslation();
      logger.log(`Menu: the language is ${translation.t_language}`);
      this.refreshMenu();
    });
  }

  setReachable(isReachable: boolean): void {
    this.#change(isReachable ? this.#reportedLogin : { isLoggedIn: false, isDisconnected: true });
  }

  refreshMenu(): void {
    const { ipc, logger } = this.#services;
    logger.log(`AppMenu.refreshMenu: ${this.#state.window}`);
    this.template = menuTemplate({
      services: this.#services,
      actions: this.#actions,
      state: this.#state,
      openKnowledgeBase: () => this.#services.platform.programs.open(this.#getKnowledgeBaseLink()),
    });
    const shown = JSON.stringify(this.template);
    if (shown === this.#sent) return;
    this.#sent = shown;
    for (const window of this.#actions.allWindows) void ipc.sendTo(window, 'setMenu', this.template);
  }

  #setLogin(isLoggedIn: boolean, isDisconnected: boolean): void {
    this.#reportedLogin = { isLoggedIn, isDisconnected };
    this.#change(this.#reportedLogin);
  }

  /** A soft report comes from a window that may not be the active one, and never changes module and window at once. */
  #setCurrentModule(givenModule: string, givenWindow?: string, isSoft = false): void {
    const [module, window] = [givenModule || 'window', givenWindow || 'AppWindow'];
    const changes = [module !== this.#state.module, window !== this.#state.window].filter(Boolean).length;
    if (changes === 1 || (changes === 2 && !isSoft)) this.#change({ module, window });
  }

  #change(change: Partial<MenuState>): void {
    this.#services.logger.log(`AppMenu: ${JSON.stringify(change)}`);
    Object.assign(this.#state, change);
    this.refreshMenu();
  }

  #run(window: ShellWindow, item: AppMenuItem | undefined): void {
    if (!item || item.enabled === false || item.visible === false) return;
    if (item.role) void this.#runRole(item.role, window);
    else item.click?.(window);
  }

  async #runRole(role: Role, window: ShellWindow): Promise<unknown> {
    if (isEditRole(role)) return window.edit(role);
    await window.readGeometry();
    const toggle = (state: 'maximized' | 'fullscreen') => window.setState(window.state === state ? 'normal' : state);
    const all = this.#actions.allWindows;
    switch (role) {
      case 'close':
        return this.#actions.closeAction(window);
      case 'minimize':
        return window.setState('minimized');
      case 'zoom':
        return toggle('maximized');
      case 'toggleFullScreen':
        return toggle('fullscreen');
      case 'hide':
        return Promise.all(all.map((one) => one.hide()));
      case 'unhide':
      case 'front':
        return Promise.all(all.map((one) => one.show()));
      case 'hideOthers':
        return this.#services.logger.warn('AppMenu: the platform offers no way to hide other programs');
    }
  }

  #getKnowledgeBaseLink(): string {
    const { accounts, manifest } = this.#services;
    const { module } = this.#state;
    const article = Object.hasOwn(ARTICLES, module) ? ARTICLES[module] : GENERAL_ARTICLE;
    return new URL(`${manifest.knowledgeBase}/${article}`, accounts.getServerUrl() ?? manifest.homePage).href;
  }
}
