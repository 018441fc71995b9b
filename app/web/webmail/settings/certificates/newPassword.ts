import type { TextField } from '../../../ui/fields/TextField.ts';
import type { ErrorLine } from '../../common/certificates/SecurityDialog.ts';
import { tr } from '../../locale/translate.ts';

/** Whether a new password was typed twice alike; otherwise the line shows the error. */
export function checkNewPassword(password: TextField, confirmation: TextField, line: ErrorLine): boolean {
  line.clear();
  for (const field of [password, confirmation]) field.clearInvalid();
  if (password.getValue() === '') line.showError(tr('This field is required', 'init'), password);
  else if (password.getValue() === confirmation.getValue()) return true;
  else line.showError(tr('Passwords do not match.', 'settings'), confirmation);
  return false;
}
