import { TextField, type TextFieldConfig } from '../../../ui/fields/TextField.ts';
import { PasswordPolicy, type PolicyRule } from './PasswordPolicy.ts';
import { PasswordValidationHint } from './PasswordValidationHint.ts';

export interface NewPasswordFieldConfig extends TextFieldConfig {
  /** None: there is no policy, and no hint. */
  rules: readonly PolicyRule[];
}

/** A password field that shows, while it has the focus, which rules its text meets. They never make it invalid. */
export class NewPasswordField extends TextField {
  static override readonly alias: string = 'newpassword';

  readonly #hint: PasswordValidationHint | undefined;
  readonly #policy: PasswordPolicy;

  constructor({ rules, ...config }: NewPasswordFieldConfig) {
    super({ isPassword: true, validateOnChange: false, validateOnBlur: false, ...config });
    this.#policy = new PasswordPolicy(Object.fromEntries(rules.map(({ id, value }) => [id, value])));
    this.#hint = rules.length > 0 ? this.own(new PasswordValidationHint(rules)) : undefined;
    this.on('focus', () => this.showValidationResult());
    this.on('change', () => this.showValidationResult());
    this.on('blur', () => this.#hint?.hide());
  }

  /** `highlightErrors`: the user has tried to submit the password. */
  showValidationResult(highlightErrors = false): void {
    const hint = this.#hint;
    if (!hint || !this.hasFocus || !this.live) return;
    const result = this.isDirty() ? this.#policy.validate(this.getValue()) : undefined;
    hint.setData({
      minLength: result?.hasRequiredLength,
      requiredCharGroups: result?.hasRequiredGroups,
      canContainUserName: result && !result.containsUserNameOrEmail,
    });
    hint.highlightErrors(highlightErrors);
    if (!hint.isOpen) hint.showBy(this.input);
  }
}

declare global {
  interface ComponentAliases {
    newpassword: NewPasswordField;
  }
}
