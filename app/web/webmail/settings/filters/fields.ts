import type { EntryField } from '../../../ui/fields/EntryField.ts';
import { TextField, type TextFieldConfig } from '../../../ui/fields/TextField.ts';

/** Names a field that has no label on screen. */
export function named<F extends Pick<EntryField<unknown>, 'input'>>(name: string, field: F): F {
  field.input.setAttribute('aria-label', name);
  return field;
}

/** A field that takes so many characters, or as many as the stored text has. */
export function limitedField(name: string, value: string, limit: number, config: TextFieldConfig = {}): TextField {
  const maxLength = Math.max(limit, value.length);
  return named(name, new TextField({ ...config, value, maxLength, enforceMaxLength: true }));
}
