import type { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { tr } from '../../locale/translate.ts';
import type { FrameConfig } from './FrameConfig.ts';
import { NavigationButton } from './NavigationButton.ts';
import './NavigationBar.css';
import { ProductLogo } from './ProductLogo.ts';
import { UserMenuButton } from './UserMenuButton.ts';

/**
 * The bar at the top: the logo, the quick search, warnings and the user's menu. In the older look also the buttons of
 * the modules.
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
    const { quickSearch, reminderInfo } = config;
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
    this.userMenu = this.add(new UserMenuButton());
  }

  /** It takes the place of the logo. */
  addQuotaWarning(warning: Component): void {
    warning.el.classList.add('quotaWarning');
    const place = this.items.indexOf(this.userMenu); // elsewhere while the window is narrow
    this.add(warning, place < 0 ? undefined : place);
  }

  /** Only the settings have their button here; the other modules' buttons are marked in their own bar. */
  pressButton(moduleId: string): void {
    this.#settings?.toggle(moduleId === this.#settings.itemId);
  }
}

declare global {
  interface ComponentAliases {
    navigationbar: NavigationBar;
  }
}
