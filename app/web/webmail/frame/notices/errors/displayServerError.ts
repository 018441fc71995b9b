import type { ErrorField } from '../../../../ui/fields/ErrorField.ts';
import type { CallErrors } from '../../../api/calls/types.ts';
import { translateNormalizeServerErrors } from '../../utils/errors.ts';

/** Shows the server's error in a form's line for errors; of several errors the first. */
export function displayServerError(field: ErrorField, errors: CallErrors): void {
  const [text = ''] = translateNormalizeServerErrors(errors);
  field.setValue(text);
  field.setVisible(text !== '');
}
