import { Button } from '../../../../ui/buttons/Button.ts';
import { Toolbar } from '../../../../ui/buttons/Toolbar.ts';
import type { Component, ComponentConfig } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { Menu } from '../../../../ui/floating/Menu.ts';
import { lib } from '../namespace.ts';
import type { HasLibraryRecord } from '../values/mapping.ts';
import { _T_BaseComponent, type BaseConfig, extendTables, widgetOf, widgetsIn } from './BaseComponent.ts';
import { _T_BaseWidget } from './BaseWidget.ts';
import type { T_Dialog } from './Dialog.ts';
import { Label } from './Label.ts';

export interface ToolbarItemConfig<Bar = T_Toolbar> extends BaseConfig {
  /** One of `t_constants.t_TOOLBAR_…`; a button by default. */
  t_type?: number;
  t_id?: string;
  t_caption?: string;
  t_iconCls?: string;
  t_onClick?(toolbar: Bar): void;
  /** In a dialog: Enter presses the default button; Esc presses the cancel button, which closes. */
  t_isDefault?: boolean;
  t_isCancel?: boolean;
  /** The click does nothing while a form of the dialog is invalid. */
  t_validateBeforeClick?: boolean;
  /** The entries of a menu button. */
  t_items?: readonly { t_caption: string; t_onClick(toolbar: Bar): void }[];
}

export interface ToolbarConfig<Bar = T_Toolbar> extends BaseConfig {
  t_items?: readonly ToolbarItemConfig<Bar>[];
}

/** A row of buttons and texts. A click handler gets the toolbar, to which other widgets are linked. */
export class T_Toolbar extends _T_BaseWidget<Container, ToolbarConfig> {
  /** Of the buttons of a dialog. */
  declare t_dialog?: T_Dialog;

  t_getItem(id: string): _T_BaseComponent | undefined {
    return widgetsIn(this.t_extWidget).find((item) => item.t_id === id);
  }

  protected _t_build(settings: ComponentConfig, { t_items = [] }: ToolbarConfig): Container {
    const bar = this._t_makeBar(settings);
    for (const item of t_items) bar.add(new ToolbarItem(item.t_id, item).t_extWidget);
    return bar;
  }

  protected _t_makeBar(settings: ComponentConfig): Container {
    return new Toolbar(settings);
  }
}

extendTables(T_Toolbar, {}, { cls: 'libraryToolbar %+' });

/** The buttons at the end of a dialog. */
export class _T_DialogToolbar extends T_Toolbar {
  declare t_dialog: T_Dialog;

  protected override _t_makeBar({ itemId }: ComponentConfig): Container {
    return new Container({ itemId, cls: 'dialogButtons', layout: 'row' });
  }
}

class ToolbarItem extends _T_BaseComponent<Component, ToolbarItemConfig> {
  protected _t_build(settings: ComponentConfig, config: ToolbarItemConfig): Component {
    const { t_BUTTON_MIN_WIDTH, t_TOOLBAR_MENUBUTTON, t_TOOLBAR_STRING } = lib.t_constants;
    const { t_caption, t_items = [], t_type } = config;
    if (t_type === t_TOOLBAR_STRING) return new Label(settings);
    const minWidth = t_caption ? t_BUTTON_MIN_WIDTH : undefined;
    if (t_type !== t_TOOLBAR_MENUBUTTON) return new Button({ ...settings, minWidth });
    const items = t_items.map((entry) => ({ text: entry.t_caption, run: () => entry.t_onClick(toolbarOf(this)) }));
    return new Button({ ...settings, minWidth, menu: new Menu({ items }) });
  }

  /** The handler of every button: it finds the caller's function in the library record. */
  _t_onClick(button: Button & HasLibraryRecord): void {
    const item = widgetOf(button);
    if (!item) return;
    const toolbar = toolbarOf(item);
    const { t_onClick, t_validateBeforeClick } = button._tx ?? {};
    if (t_validateBeforeClick && toolbar.t_dialog?.t_isValid() === false) return;
    if (typeof t_onClick === 'function') t_onClick.call(item, toolbar);
    else if (button.isCancel) toolbar.t_dialog?.t_hide();
  }
}

const CLICK = { t_extName: 'run', t_handler: 'this._t_onClick' };

extendTables(
  ToolbarItem,
  {
    t_caption: 'text',
    t_iconCls: 'iconCls',
    t_isDefault: 'isDefault',
    t_isCancel: 'isCancel',
    // each of the two installs the handler, and leaves its value in the library record
    t_onClick: CLICK,
    t_validateBeforeClick: CLICK,
  },
  { run: ToolbarItem.prototype._t_onClick },
);

function toolbarOf(item: _T_BaseComponent): T_Toolbar {
  return item.t_getFullPath().at(-2) as T_Toolbar; // only toolbars make items
}
