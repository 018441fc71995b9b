import { Button, type ButtonConfig } from '../buttons/Button.ts';
import { child, html, type Markup } from '../render.ts';
import { BaseField, type FieldConfig } from './BaseField.ts';

export interface FileChooserConfig extends FieldConfig<readonly File[]> {
  buttonText?: string;
  buttonIconCls?: string;
  /** The form of the button beyond its text and icon. */
  buttonConfig?: ButtonConfig;
  /** Patterns such as `image/*`; none: every file can be chosen. */
  allowedMimeTypes?: readonly string[];
  /** One file only. */
  isSingle?: boolean;
  /** Only the icon shows while the window is narrow. */
  isResponsive?: boolean;
}

/** A button that lets the user choose files. `change` comes once for each choice. */
export class FileChooser extends BaseField<readonly File[]> {
  static override readonly alias: string = 'filechooser';
  static override readonly cls: string = 'field fileChooser';

  readonly button: Button;
  readonly #config: FileChooserConfig;
  #input: HTMLInputElement;

  constructor({ tooltip, ...config }: FileChooserConfig = {}) {
    super({ name: 'uploadFile', ...config }, []);
    this.#config = config;
    const { buttonConfig, buttonIconCls, buttonText, isResponsive } = config;
    this.button = this.own(
      new Button({ text: buttonText, iconCls: buttonIconCls, tooltip, isResponsive, ...buttonConfig }),
    );
    this.button.on('click', () => this.#input.click());
    this.#input = this.#makeInput();
  }

  getFilelist(): readonly File[] {
    return this.getValue();
  }

  getFileInput(): HTMLInputElement {
    return this.#input;
  }

  setFileInputAttributes(attributes: Readonly<Record<string, string>>): void {
    for (const [name, value] of Object.entries(attributes)) this.#input.setAttribute(name, value);
  }

  setButtonText(text: string): void {
    this.button.setText(text);
  }

  /** Forgets the choice, so that the same files can be chosen again. */
  resetInputValue(): void {
    this.setValue([], { silent: true, initial: true });
  }

  override reset(): void {
    this.resetInputValue();
  }

  override focus(): void {
    if (this.ask('beforefocus', this)) this.button.focus();
  }

  protected get entry(): HTMLElement {
    return this.button.el;
  }

  protected body(): Markup {
    return html`${child(this.button)}${child(this.#input)}`;
  }

  protected showValue(): void {
    this.#input = this.#makeInput();
    this.requestUpdate();
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    this.button.setDisabled(isReadOnly || isDisabled);
    this.#input.disabled = isReadOnly || isDisabled;
  }

  #makeInput(): HTMLInputElement {
    const input = document.createElement('input');
    input.type = 'file';
    input.name = this.name;
    input.hidden = true;
    input.tabIndex = -1;
    input.multiple = !this.#config.isSingle;
    input.accept = this.#config.allowedMimeTypes?.join(',') ?? '';
    input.addEventListener('change', () => {
      if (input.files?.length) this.take([...input.files]);
    });
    return input;
  }
}

declare global {
  interface ComponentAliases {
    filechooser: FileChooser;
  }
}
