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
  /** Keeps the place of the quick search beside the buttons of the modules. */
  readonly #searchPart: Container | undefined;
  readonly #settings: NavigationButton | undefined;

  constructor(config: FrameConfig, modules?: Container) {
    super({ itemId: 'navigationbar' });
    const { quickSearch, reminderInfo } = config;
    this.add(new ProductLogo());
    const middle = this.add(new Container({ itemId: 'middlePartContainer', cls: 'middlePart', layout: 'row' }));
    if (modules) this.#searchPart = middle.add(new Container({ cls: 'searchPart', layout: 'row' }));
    if (quickSearch) (this.#searchPart ?? middle).add(quickSearch);
    if (modules) middle.add(modules);
    if (reminderInfo) this.add(reminderInfo);
    if (environment.look === 'newer') {
      this.#settings = this.add(
        new NavigationButton({ itemId: 'settings', iconCls: 'settings', tooltip: tr('Settings', 'mail') }),
      );
    }
    this.userMenu = this.add(new UserMenuButton());
  }

  /** It comes late, so it takes its room from the search, and no button moves. */
  addQuotaWarning(warning: Component): void {
    warning.el.classList.add('quotaWarning');
    if (this.#searchPart) this.#searchPart.add(warning);
    else this.add(warning, this.items.findIndex(({ itemId }) => itemId === 'middlePartContainer') + 1);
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
