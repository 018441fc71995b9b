import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { tr } from '../../locale/translate.ts';
import type { FrameConfig } from './FrameConfig.ts';
import { NavigationButton } from './NavigationButton.ts';
import './NavigationBar.css';
import { ProductLogo } from './ProductLogo.ts';
import { UserMenuButton } from './UserMenuButton.ts';
import { createUserMenu } from './userMenu.ts';

/**
 * The strip across the top: the logo, the quick search, what needs attention, and the user. In the older look the
 * buttons of the modules stand in it too.
 */
export class NavigationBar extends Container {
  static override readonly alias: string = 'navigationbar';
  static override readonly tag: string = 'header';
  static override readonly cls: string = 'navigationBar';
  static override readonly layout = 'row';

  readonly userMenu: UserMenuButton;
  readonly #settings: NavigationButton | undefined;

  constructor(config: FrameConfig, modules?: Container) {
    super({ itemId: 'navigationbar' });
    const { quickSearch, quotaWarning, reminderInfo } = config;
    this.add(new ProductLogo());
    const middle = this.add(new Container({ itemId: 'middlePartContainer', cls: 'middlePart', layout: 'row' }));
    if (quickSearch) middle.add(quickSearch);
    if (modules) middle.add(modules);
    if (reminderInfo) this.add(reminderInfo);
    if (environment.look === 'newer') {
      this.#settings = this.add(
        new NavigationButton({ itemId: 'settings', iconCls: 'settings', tooltip: tr('Settings', 'mail') }),
      );
    }
    if (quotaWarning) {
      quotaWarning.el.classList.add('quotaWarning'); // the logo gives way to it
      this.add(quotaWarning);
    }
    this.userMenu = this.add(new UserMenuButton(createUserMenu()));
  }

  /** The settings have their button here; that of another module is marked where it stands. */
  pressButton(moduleId: string): void {
    this.#settings?.toggle(moduleId === this.#settings.itemId);
  }
}

declare global {
  interface ComponentAliases {
    navigationbar: NavigationBar;
  }
}
