import type { AppWindow } from './AppWindow.ts';
import { MenuActions, type ShellCommands } from './menus/MenuActions.ts';
import { type ChatState, newItems, shownStatus, statusItems } from './menus/sharedItems.ts';
import { SEPARATOR } from './platform/menus.ts';
import type { Image, Tray } from './platform/Platform.ts';
import type { Services } from './Services.ts';
import { tr } from './web/webmail/locale/translate.ts';

/** What a balloon is about, and what happens when it is clicked or has closed. */
export interface BalloonRecord {
  id: string;
  onClick?(id: string): void;
  onClose?(id: string): void;
}

const STATUSES_WITH_ICON = ['available', 'away', 'dnd', 'offline'];

/** The tray icon with its menu, on all systems but macOS. The menu actions that it inherits serve all three menus. */
export class AppTray extends MenuActions {
  readonly #tray: Tray | undefined;
  readonly #state: ChatState = { isLoggedIn: false, isImEnabled: true, status: '' };
  readonly #images = new Map<string, Image>();
  readonly #balloons = new Map<string, BalloonRecord>();

  constructor(services: Services, appWindow: AppWindow, commands: ShellCommands) {
    super(services, appWindow, commands);
    const { eventBus, ipc, logger, platform, utils } = services;
    if (utils.isMac()) return;
    this.#tray = platform.createTray();
    this.#tray.on('click', () => this.openAction());
    this.#tray.on('balloonClick', (id) => {
      void this.openAction();
      this.#balloons.get(id)?.onClick?.(id); // at once: the click also closes the balloon
    });
    this.#tray.on('balloonClose', (id) => {
      this.#balloons.get(id)?.onClose?.(id);
      this.#balloons.delete(id);
    });
    this.setBadge();
    this.setToolTip('');
    this.refreshMenu();

    const change = (state: Partial<ChatState>) => {
      logger.log(`AppTray: ${JSON.stringify(state)}`);
      Object.assign(this.#state, state);
      this.refreshMenu();
    };
    ipc.receiveInMain('setMenuForUserIsLoggedIn', (_sender, isLoggedIn) => change({ isLoggedIn }));
    ipc.receiveInMain('menu.setImEnabled', (_sender, isImEnabled) => change({ isImEnabled }));
    ipc.receiveInMain('menu.setCurrentImStatus', (_sender, reported) => {
      const status = shownStatus(reported);
      if (!STATUSES_WITH_ICON.includes(status)) this.setBadge();
      else this.#showImage(`im-${status}.${utils.isWindows() ? 'ico' : 'png'}`);
      change({ status });
    });
    ipc.receiveInMain('menu.removeImStatus', () => this.setBadge());
    ipc.receiveInMain('tray.setBadge', () => this.setBadge());
    ipc.receiveInMain('tray.setToolTip', (_sender, text) => this.setToolTip(text));
    ipc.answerInMain('tray.showBalloon', (sender, text, title, id) =>
      this.showBalloon(text, title, {
        id,
        onClick: () => ipc.sendTo(sender, 'balloonClicked', id),
        onClose: () => ipc.sendTo(sender, 'balloonClosed', id),
      }),
    );
    ipc.receiveInMain('tray.closeBalloon', (_sender, id) => this.#tray?.closeBalloon(id));
    // after the application menu, which loads the language
    eventBus.on('settings/langChange', () => queueMicrotask(() => this.refreshMenu()));
  }

  refreshMenu(): void {
    const { isLoggedIn } = this.#state;
    this.#tray?.setMenu([
      {
        label: tr('Open %1', 'menu', { t_args: [this.services.manifest.productName] }),
        click: () => this.openAction(),
      },
      SEPARATOR,
      ...newItems(this, isLoggedIn),
      ...statusItems(this, this.#state),
      { label: tr('Settings', 'menu'), enabled: isLoggedIn, click: () => this.switchModuleAction('settings') },
      SEPARATOR,
      { label: tr('Quit', 'menu'), click: () => this.quitAction() },
    ]);
  }

  /** Shows the plain icon. */
  setBadge(): void {
    this.#showImage(this.services.utils.isWindows() ? 'systray.ico' : 'badge-32.png');
  }

  setToolTip(text: string): void {
    const { productName } = this.services.manifest;
    this.#tray?.setToolTip(text ? `${productName} - ${text}` : productName);
  }

  /** False where the system has no balloons. */
  async showBalloon(text: string, title: string, record: BalloonRecord): Promise<boolean> {
    const { logger, utils } = this.services;
    logger.log('AppTray.showBalloon');
    const { id } = record;
    this.#balloons.set(id, record);
    const isShown = await this.#tray?.showBalloon({ icon: utils.getImagePath('icon.png'), id, title, text });
    if (!isShown) this.#balloons.delete(id);
    return isShown === true;
  }

  #showImage(name: string): void {
    const { platform, utils } = this.services;
    if (!this.#tray) return;
    const image = this.#images.get(name) ?? platform.loadImage(utils.getImagePath(name));
    if (image) this.#images.set(name, image);
    this.#tray.setImage(image);
  }
}
