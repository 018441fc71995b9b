import { Button } from '../../../../ui/buttons/Button.ts';
import type { ComponentConfig } from '../../../../ui/Component.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import { tr } from '../../../../webmail/locale/translate.ts';
import { lib } from '../namespace.ts';
import { type _T_BaseComponent, type BaseConfig, extendTables, widgetsIn } from './BaseComponent.ts';
import { _T_BaseWidget } from './BaseWidget.ts';
import { T_Form } from './Form.ts';
import { _T_DialogToolbar, type ToolbarItemConfig } from './Toolbar.ts';
import { makeTopLevel, showIndicator } from './topLevel.ts';

export interface DialogConfig extends BaseConfig {
  t_title?: string;
  t_content?: _T_BaseComponent;
  t_buttons?: readonly ToolbarItemConfig<_T_DialogToolbar>[];
}

class DialogWindow extends Window {
  /** Asked for when the page has changed its size. */
  refit(): void {
    this.settle();
  }

  /** Esc closes also where there is no cancel button. */
  protected override onEscKey(event: KeyboardEvent): void {
    super.onEscKey(event);
    if (!event.defaultPrevented) this.close();
  }
}

/** A modal dialog. It is built once and then only shown and hidden; its `t_height` is the least height. */
export class T_Dialog extends _T_BaseWidget<DialogWindow, DialogConfig> {
  declare t_toolbar: _T_DialogToolbar;

  /** A definition attaches these: called by its OK button, and whenever the dialog has closed. */
  t_saveData?(): void;
  t_resetOnClose?(): void;

  override t_show(): void {
    const manager = lib._t_windowManager;
    manager._t_stack = [...manager._t_stack.filter((dialog) => dialog !== this), this];
    if (!this.t_extWidget.isOpen) lib.t_uiCacheManager.t_recoverDOM.call(this.t_extWidget);
    this.t_extWidget.show();
  }

  t_hide(): void {
    this.t_extWidget.hide();
  }

  /** Marks what is wrong in the dialog's forms, and puts the focus there. */
  t_isValid(): boolean {
    const forms = widgetsIn(this.t_extWidget).filter((widget) => widget instanceof T_Form);
    // backwards, so that the first wrong field ends up with the focus
    return !forms
      .toReversed()
      .map((form) => form.t_isValid())
      .includes(false);
  }

  override t_showLoading(message: string, show: boolean): void {
    showIndicator(this, message, show);
  }

  /** The style sheet keeps the size within the page, so only a dialog that was dragged has to move. */
  _t_fixDialogSizeAndPos(_area: { width: number; height: number }): void {
    this.t_extWidget.refit();
  }

  protected _t_build(settings: ComponentConfig, { t_buttons, t_content }: DialogConfig): DialogWindow {
    this.t_toolbar = new _T_DialogToolbar(`${this.t_id}_t_toolbar`, { t_items: t_buttons });
    this.t_toolbar.t_dialog = this;
    const help = lib._t_helpHandler;
    const tooltip = tr('Help', 'wlibButtons');
    const dialog = new DialogWindow({
      ...settings,
      items: t_content && [t_content.t_extWidget],
      tools: help && [new Button({ iconCls: 'help', isFlat: true, tooltip, run: () => help(this) })],
    });
    if (t_buttons?.length) dialog.footer.add(this.t_toolbar.t_extWidget);
    dialog.on('hide', () => this._t_onHide());
    makeTopLevel(this, dialog);
    return dialog;
  }

  protected _t_onHide(): void {
    const manager = lib._t_windowManager;
    manager._t_stack = manager._t_stack.filter((dialog) => dialog !== this);
    lib._t_unmaskNestedWidgets(this);
    lib.t_saveSettings({ t_widget: this });
    lib.t_uiCacheManager.t_releaseDOM.call(this.t_extWidget);
    this.t_resetOnClose?.();
  }
}

extendTables(
  T_Dialog,
  { t_title: 'title' },
  { cls: 'libraryDialog %+', layout: 'fit', closable: true, closeAction: 'hide', fitViewport: true },
);
