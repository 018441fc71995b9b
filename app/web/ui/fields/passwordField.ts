import { TextField, type TextFieldConfig } from './TextField.ts';

/** A field for a password under its label. It is judged only when the user submits it. */
export function passwordField(itemId: string, label: string, config: TextFieldConfig = {}): TextField {
  const unjudged = { validateOnChange: false, validateOnBlur: false };
  return new TextField({ itemId, label, labelAbove: true, isPassword: true, ...unjudged, ...config });
}
