import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { ErrorField } from '../../../ui/fields/ErrorField.ts';
import type { TextField, TextFieldConfig } from '../../../ui/fields/TextField.ts';
import { Window, type WindowConfig } from '../../../ui/floating/Window.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { HELP_SITE } from '../../frame/application/userMenuCommands.ts';
import { tr } from '../../locale/translate.ts';
import './SecurityDialog.css';

export interface SecurityDialogConfig extends Pick<WindowConfig, 'cls' | 'title' | 'width'> {
  msg?: Markup;
  action: ButtonConfig;
}

/** A small modal dialog for one step that the server must approve: a text, perhaps fields, the action and Cancel. */
export abstract class SecurityDialog extends Window {
  static override readonly alias: string = 'securitydialog';
  static override readonly cls: string = 'panel window securityDialog';

  protected readonly info = this.add(new InfoText({ itemId: 'infoMsg' }));
  protected readonly actionButton: Button;
  #isBusy = false;

  constructor({ action, msg, ...config }: SecurityDialogConfig) {
    super({ width: 400, ...config });
    this.info.setText(msg);
    this.actionButton = this.footer.add(new Button({ itemId: 'btnAction', isDefault: true, ...action }));
    // a mask stops the pointer only, not Enter
    this.actionButton.on('click', () => void (this.#isBusy || this.act()));
    const cancel = { itemId: 'btnClose', text: tr('Cancel', 'common'), isCancel: true };
    this.footer.add(new Button({ ...cancel, run: () => this.close() }));
    this.el.setAttribute('aria-describedby', this.info.el.id);
  }

  protected abstract act(): unknown;

  /** Masks the dialog until the promise settles. The user may cancel meanwhile, which destroys the dialog. */
  protected async during<T>(text: string, work: Promise<T>): Promise<T> {
    this.#isBusy = true;
    this.mask(text);
    try {
      return await work;
    } finally {
      this.#isBusy = false;
      this.unmask();
    }
  }
}

let made = 0;

class InfoText extends Component {
  static override readonly cls: string = 'infoMsg';

  #text: Markup;

  setText(text: Markup): void {
    this.#text = text;
    this.el.id ||= `securityInfo-${++made}`;
    this.setVisible(text !== undefined);
    this.requestUpdate();
  }

  protected override template(): Markup {
    return this.#text;
  }
}

/** The line for the errors of the fields above it. */
export class ErrorLine extends ErrorField {
  constructor() {
    super({ itemId: 'errorTarget', cls: 'errorLine', label: undefined });
  }

  /** Marks the field that is wrong, and leads the caret there for another try. */
  showError(text: string, field?: TextField): void {
    this.setValue(text);
    field?.markInvalid(text);
    field?.focus();
    field?.input.select();
  }

  clear(): void {
    this.setValue('');
  }
}

/** For fields whose errors are shown in an `ErrorLine`. */
export const IN_ERROR_LINE: TextFieldConfig = { msgTarget: 'none' };

export function helpLink(text: string, article: string): Markup {
  return html`<a class="helpLink" href="${HELP_SITE}${article}/" target="_blank" rel="noopener">${text}</a>`;
}

declare global {
  interface ComponentAliases {
    securitydialog: SecurityDialog;
  }
}
