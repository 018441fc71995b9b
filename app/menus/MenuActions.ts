import type { AppWindow } from '../AppWindow.ts';
import type { ToWindow } from '../channels.ts';
import type { ShellWindow } from '../platform/Platform.ts';
import type { Services } from '../Services.ts';

/** What the menus start outside the main window. */
export interface ShellCommands {
  showAbout(): void;
  checkForUpdate(): void;
  quit(): void;
}

/** What the items of the application menu, the tray and the dock do. */
export class MenuActions {
  protected readonly services: Services;
  readonly #appWindow: AppWindow;
  readonly #commands: ShellCommands;

  constructor(services: Services, appWindow: AppWindow, commands: ShellCommands) {
    this.services = services;
    this.#appWindow = appWindow;
    this.#commands = commands;
  }

  async openAction(): Promise<void> {
    this.#log('openAction');
    await this.#appWindow.show();
  }

  async switchModuleAction(module: string): Promise<void> {
    this.#log('switchModuleAction', module);
    await this.#appWindow.show();
    this.#appWindow.sendEvent('switchModule', module);
  }

  /** A mail gets a window of its own. */
  async newItemAction(kind: string): Promise<void> {
    this.#log('newItemAction', kind);
    if (kind !== 'mail') await this.#appWindow.show();
    this.#appWindow.sendEvent('newItem', kind);
  }

  messageAction(command: string, window: ShellWindow): void {
    this.#log('messageAction', command);
    if (command !== 'btnPrint' && !window.isVisible) void window.show();
    void this.services.ipc.sendTo(window, 'messageAction', command);
  }

  setImStatus(...[status]: ToWindow['setImStatus']): void {
    this.#log('setImStatus', status);
    this.#appWindow.sendEvent('setImStatus', status);
  }

  /** Without a server only this program's side of the session can be closed. */
  logoutAction(closesSessionOnly: boolean): void {
    this.#log('logoutAction', String(closesSessionOnly));
    void this.#appWindow.navigateToInAppCode('logout', closesSessionOnly);
  }

  sendSuggestionAction(): void {
    this.#log('sendSuggestionAction');
    void this.#appWindow.navigateToInAppCode('showFeedback');
  }

  checkForUpdateAction(): void {
    this.#log('checkForUpdateAction');
    this.#commands.checkForUpdate();
  }

  openDevToolsAction(window: ShellWindow): void {
    this.#log('openDevToolsAction');
    this.#appWindow.toggleDevTools(window);
  }

  aboutAction(): void {
    this.#log('aboutAction');
    this.#commands.showAbout();
  }

  quitAction(): void {
    this.#log('quitAction');
    this.#commands.quit();
  }

  /** The standard "Close": the main window hides, another one is asked about unsaved work. */
  async closeAction(window: ShellWindow): Promise<void> {
    if (window === this.#appWindow.window) await this.#appWindow.requestClose();
    else if (await this.services.windows.mayClose(window)) await window.destroy();
  }

  /** The main window and all others. */
  get allWindows(): ShellWindow[] {
    return [this.#appWindow.window ?? [], this.services.windows.all].flat();
  }

  #log(action: string, argument = ''): void {
    this.services.logger.log(`AppTray.${action}${argument && `: ${argument}`}`);
  }
}
