import { limitCombiningMarks } from '../combiningMarks.ts';
import { environment } from '../environment.ts';
import { type EntryConfig, EntryField } from './EntryField.ts';
import { inOneLine } from './inOneLine.ts';

/** `shortMail`: one address. `shortMailList`: several between commas or semicolons. */
export type TextCheck = 'shortMail' | 'shortMailList';

export interface TextFieldConfig extends EntryConfig<string> {
  minLength?: number;
  maxLength?: number;
  /** Typing and pasting end at `maxLength`. */
  enforceMaxLength?: boolean;
  vtype?: TextCheck;
  /** The message when the check by `vtype` fails. */
  vtypeText?: string;
  /** The value is the trimmed text; the text in the field stays as typed. */
  trimValue?: boolean;
  /** Gives the value of a typed text, such as `plainSigns` for a code. */
  read?(text: string): string;
  /** Letters are hidden, and the browser offers no stored password. */
  isPassword?: boolean;
}

/** One line of text. */
export class TextField extends EntryField<string> {
  static override readonly alias: string = 'textfield';
  static override readonly cls: string = 'field textField';

  readonly #config: TextFieldConfig;

  constructor(config: TextFieldConfig = {}, input?: HTMLInputElement | HTMLTextAreaElement) {
    super(config.isPassword ? { autocomplete: 'new-password', ...config } : config, '', input);
    this.#config = config;
    this.input.dir = 'auto'; // people write in other scripts than the client does
    if (config.isPassword && this.input instanceof HTMLInputElement) this.input.type = 'password';
    if (config.enforceMaxLength && config.maxLength !== undefined) this.input.maxLength = config.maxLength;
    this.input.value = this.format(this.getValue());
  }

  protected parse(text: string): string {
    const { read, trimValue } = this.#config;
    const value = read ? read(text) : text;
    return trimValue ? value.trim() : value;
  }

  /** The value keeps all marks and lines, as long as nothing is typed. */
  protected format(value: string): string {
    const text = limitCombiningMarks(value);
    return this.input instanceof HTMLInputElement ? inOneLine(text) : text;
  }

  protected override textErrors(raw: string): string[] {
    const { maxLength = Number.POSITIVE_INFINITY, minLength = 0, vtype, vtypeText } = this.#config;
    const { fields } = environment.texts;
    const text = this.parse(raw);
    const errors: string[] = [];
    if (text.length < minLength) errors.push(fields.minLength.replace('{0}', String(minLength)));
    if (text.length > maxLength) errors.push(fields.maxLength.replace('{0}', String(maxLength)));
    if (vtype && !environment.fieldChecks[vtype](text)) {
      errors.push(vtypeText ?? (vtype === 'shortMail' ? fields.mail : fields.mailList));
    }
    return errors;
  }
}

declare global {
  interface ComponentAliases {
    textfield: TextField;
  }
}
