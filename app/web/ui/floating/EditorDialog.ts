import { Button } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import type { Editor } from '../panel/EditorPanel.ts';
import { FirstFocus } from '../panel/FirstFocus.ts';
import { Window, type WindowConfig, type WindowEvents } from './Window.ts';

export interface EditorDialogConfig extends WindowConfig {
  form: Component;
}

export interface EditorDialogEvents extends WindowEvents {
  /** "Back" leads out, unless the controller has to ask. */
  leave: [];
}

/**
 * A form in a dialog, reused each time. The icon `modalClose` and all buttons only raise events: the module's
 * controller closes it, after a question where something was changed.
 */
export class EditorDialog<R = unknown> extends Window implements Editor<R> {
  static override readonly alias: string = 'editordialog';
  static override readonly cls: string = 'panel window editorDialog';
  static override readonly layout = 'column' as const;

  declare readonly events: EditorDialogEvents;

  readonly form: Component;
  readonly #focus = this.own(new FirstFocus());

  constructor({ form, ...config }: EditorDialogConfig) {
    super({
      title: '',
      width: environment.isTouch ? '100%' : 520,
      height: 580,
      draggable: false,
      closeAction: 'hide',
      tools: [
        new Button({
          itemId: 'modalClose',
          iconCls: 'modalClose',
          cls: 'headerCloseIcon',
          isFlat: true,
          tooltip: environment.texts.close,
        }),
      ],
      ...config,
      items: [form],
    });
    this.form = form;
    form.el.classList.add('editorPanelFormCt');
    this.el.classList.toggle('fillsWidth', environment.isTouch);
    this.on('show', () => this.#focus.give(form));
  }

  /** A derived class fills the form first. */
  setData(_record: R | undefined): void {
    this.#focus.give(this.form);
  }

  isChanged(): boolean {
    return false;
  }

  reset(): void {}

  override goBack(): void {
    this.fire('leave');
  }
}

declare global {
  interface ComponentAliases {
    editordialog: EditorDialog;
  }
}
