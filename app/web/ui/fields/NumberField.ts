/*
 * Turns typed text into a number or null and checks it against optional limits. The mask narrows
 * the characters, parse decides whether they form a number, and textErrors parses the text again
 * to choose at most one message.
 */
import { environment } from '../environment.ts';
import { plainSigns } from '../inputMethods.ts';
import { type EntryConfig, EntryField } from './EntryField.ts';

export interface NumberFieldConfig extends EntryConfig<number | null> {
  /** Also parts of a whole, behind a point or a comma. */
  allowDecimals?: boolean;
  minValue?: number;
  maxValue?: number;
}

/** A number that is typed; `null` while there is none. */
export class NumberField extends EntryField<number | null> {
  static override readonly alias: string = 'numberfield';
  static override readonly cls: string = 'field numberField';

  readonly #config: NumberFieldConfig;

  constructor(config: NumberFieldConfig = {}) {
    const { allowDecimals, minValue = Number.NEGATIVE_INFINITY } = config;
    // The given config comes last, so a maskRe in it replaces this one.
    super({ maskRe: allowDecimals ? /[-\d.,]/ : /[-\d]/, ...config }, null);
    // Private fields exist only once super has returned; parse and textErrors read this one and
    // would throw before.
    this.#config = config;
    // the digits of a phone's keyboard have no minus
    if (minValue >= 0) this.input.inputMode = allowDecimals ? 'decimal' : 'numeric';
    this.input.value = textOf(config.value ?? null);
  }

  protected parse(text: string): number | null {
    // With decimals, ",5" and "-1.5" pass, but "5," and "1.234,5" give null.
    const form = this.#config.allowDecimals ? /^-?\d*(?:[.,]\d+|\d)$/ : /^-?\d+$/;
    const typed = plainSigns(text).trim();
    return form.test(typed) ? Number(typed.replace(',', '.')) : null;
  }

  protected format(value: number | null): string {
    return textOf(value);
  }

  protected override textErrors(text: string): string[] {
    const { maxValue = Number.POSITIVE_INFINITY, minValue = Number.NEGATIVE_INFINITY } = this.#config;
    const { fields } = environment.texts;
    const value = this.parse(text);
    if (value === null) return [fields.notANumber.replace('{0}', text.trim())];
    // Must come before the general check, which would also catch -3 with a minimum of 0.
    if (value < 0 && minValue === 0) return [fields.negative];
    if (value < minValue) return [fields.minValue.replace('{0}', String(minValue))];
    // A value equal to a limit passes.
    return value > maxValue ? [fields.maxValue.replace('{0}', String(maxValue))] : [];
  }
}

const textOf = (value: number | null): string => (value === null ? '' : String(value));

declare global {
  interface ComponentAliases {
    numberfield: NumberField;
  }
}
