import type { MenuActions } from './menus/MenuActions.ts';
import { type ChatState, newItems, shownStatus, statusItems } from './menus/sharedItems.ts';
import type { Services } from './Services.ts';

/** The menu of the dock icon on macOS, and the list of recent documents on Windows. */
export class AppDock {
  readonly #services: Services;
  readonly #actions: MenuActions;
  readonly #state: ChatState = { isLoggedIn: false, isImEnabled: true, status: '' };

  constructor(services: Services, actions: MenuActions) {
    const { ipc, logger, platform, utils } = services;
    this.#services = services;
    this.#actions = actions;
    if (utils.isWindows()) ipc.receiveInMain('clearRecentDocuments', () => platform.clearRecentDocuments());
    if (!utils.isMac()) {
      logger.log('AppDock: skipped, this system has no dock');
      return;
    }
    ipc.receiveInMain('setMenuForUserIsLoggedIn', (_sender, isLoggedIn) => this.#change({ isLoggedIn }));
    ipc.receiveInMain('menu.setImEnabled', (_sender, isImEnabled) => this.#change({ isImEnabled }));
    ipc.receiveInMain('menu.setCurrentImStatus', (_sender, status) => this.#change({ status: shownStatus(status) }));
    this.#change({});
  }

  #change(change: Partial<ChatState>): void {
    const { logger, platform } = this.#services;
    const state = Object.assign(this.#state, change);
    logger.log(`AppDock: ${JSON.stringify(change)}`);
    platform.setDockMenu([...newItems(this.#actions, state.isLoggedIn), ...statusItems(this.#actions, state)]);
  }
}
