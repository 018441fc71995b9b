/*
 * Builds the page's outer container and switches between the screens inside it. `_t_build` puts
 * the fixed items above a card container, mounts the page in the body and enters the layout in the
 * window manager. After that, `t_showScreen` brings one card to the front and winds up the screen
 * that was left.
 */
import type { ComponentConfig } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { lib } from '../namespace.ts';
import { type _T_BaseComponent, type BaseConfig, extendTables } from './BaseComponent.ts';
import { _T_BaseWidget } from './BaseWidget.ts';
import { makeTopLevel, showIndicator } from './topLevel.ts';

export interface LayoutConfig extends BaseConfig {
  /** What is always shown above the screens, such as the navigation. */
  t_items?: readonly _T_BaseComponent[];
}

/** The page's viewport: it covers the window, and shows one screen at a time beneath its items. */
export class T_Layout extends _T_BaseWidget<Container, LayoutConfig> {
  declare t_activeScreen: _T_BaseWidget | undefined;
  declare _t_items: readonly _T_BaseComponent[];
  declare _t_screens: Container;

  t_showScreen(screen: _T_BaseWidget): void {
    const left = this.t_activeScreen;
    if (screen === left) return;
    this.t_activeScreen = screen;
    // A screen joins the cards when it is first shown; on later calls `_t_screens` already owns
    // it, and it is only made active.
    if (screen.t_extWidget.owner !== this._t_screens) this._t_screens.add(screen.t_extWidget);
    this._t_screens.setActive(screen.t_extWidget);
    // The first screen replaces none, so there is nothing to unmask, save or notify.
    if (!left) return;
    lib._t_unmaskNestedWidgets(left);
    lib.t_saveSettings({ t_widget: left });
    // When this hook runs on the old screen, `t_activeScreen` already names the new one.
    left.t_onDeactivate?.();
  }

  /** It is always shown. */
  override t_show(): void {}

  override t_showLoading(message: string, show: boolean): void {
    showIndicator(this, message, show);
  }

  _t_getFocusableItems(): _T_BaseComponent[] {
    return this.t_activeScreen ? [...this._t_items, this.t_activeScreen] : [...this._t_items];
  }

  protected _t_build(settings: ComponentConfig, { t_items = [] }: LayoutConfig): Container {
    this._t_items = t_items;
    this._t_screens = new Container({ layout: 'cards', cls: 'fills screens' });
    this._t_screens.el.role = 'main';
    const page = new Container({ ...settings, items: [...t_items.map((item) => item.t_extWidget), this._t_screens] });
    makeTopLevel(this, page);
    lib._t_windowManager._t_mainLayout = this;
    return page.mount(document.body, document.body.firstChild);
  }
}

extendTables(T_Layout, {}, { cls: 'mainLayout %+', layout: 'column' });
