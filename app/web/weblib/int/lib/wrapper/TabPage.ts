/*
 * Puts the widgets of components that are already built behind tabs, inside an outer panel. The
 * settings for the whole widget go to that panel, while the tabs are kept in a member so that a
 * later call can switch between them. The toolbars are attached to the panel and not to a tab, so
 * they stay when the active tab changes.
 */
import type { ComponentConfig } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { Panel } from '../../../../ui/panel/Panel.ts';
import { Tabs } from '../../../../ui/tabs/Tabs.ts';
import { type _T_BaseComponent, type BaseConfig, extendTables } from './BaseComponent.ts';
import { _T_BaseWidget } from './BaseWidget.ts';
import type { T_Toolbar } from './Toolbar.ts';

export interface TabPageConfig extends BaseConfig {
  t_items?: readonly (BaseConfig & { t_id?: string; t_caption: string; t_content: _T_BaseComponent })[];
  t_toolbars?: { t_top?: T_Toolbar; t_bottom?: T_Toolbar };
}

/** Several widgets behind a row of tabs, with toolbars that serve all of them. */
export class T_TabPage extends _T_BaseWidget<Panel, TabPageConfig> {
  declare t_toolbars: NonNullable<TabPageConfig['t_toolbars']>;
  declare _t_tabs: Tabs;

  /** By the tab's position or its `t_id`. */
  t_setActiveTab(tab: number | string): void {
    this._t_tabs.setActive(tab);
  }

  protected _t_build(settings: ComponentConfig, { t_items = [], t_toolbars = {} }: TabPageConfig): Panel {
    // Kept even when none are given, so a reader finds an empty object and not undefined.
    this.t_toolbars = t_toolbars;
    this._t_tabs = new Tabs({
      tabs: t_items.map(({ t_caption, t_content, t_id, t_isDisabled }) => ({
        title: t_caption,
        disabled: t_isDisabled,
        content: new Container({ itemId: t_id, layout: 'fit', items: [t_content.t_extWidget] }),
      })),
    });
    const { t_bottom, t_top } = t_toolbars;
    return new Panel({
      ...settings,
      items: [this._t_tabs],
      top: t_top && [t_top.t_extWidget],
      bottom: t_bottom && [t_bottom.t_extWidget],
    });
  }
}

extendTables(T_TabPage, {}, { cls: 'tabPage %+', layout: 'fit' });
