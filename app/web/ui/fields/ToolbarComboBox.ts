import { type Choice, ComboBox, type ComboBoxConfig } from './ComboBox.ts';

/**
 * Shows a format at the caret of an editor. A choice only raises an event: the box shows the new value when the editor
 * has set it. A value that isn't offered is shown as text.
 */
export class ToolbarComboBox extends ComboBox<string> {
  static override readonly alias: string = 'htmlToolbarComboBox';
  static override readonly cls: string = 'field pickerField comboBox htmlToolbarComboBox';

  #choiceCls: string[] = [];

  constructor(config: Omit<ComboBoxConfig<string>, 'typing'>) {
    super({ isFormField: false, validateOnBlur: false, ...config });
    this.input.tabIndex = -1;
    this.showValue(config.value);
  }

  protected override format(value: string): string {
    return super.format(value) || value;
  }

  protected override showValue(value: string): void {
    super.showValue(value);
    const { cls } = this.choices.find((choice) => choice.value === value) ?? {};
    this.input.classList.remove(...this.#choiceCls);
    this.#choiceCls = cls?.split(/\s+/).filter(Boolean) ?? [];
    this.input.classList.add(...this.#choiceCls);
  }

  protected override accept(_choice: Choice<string>): void {}
}

declare global {
  interface ComponentAliases {
    htmlToolbarComboBox: ToolbarComboBox;
  }
}
