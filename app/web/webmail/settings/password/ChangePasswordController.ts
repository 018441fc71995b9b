/*
 * Asks the server at loading whether the user may change the password, and turns the answer into
 * the offer that the page shows. A click on the save button goes through `#submit` to the
 * inherited saving; `isValid` compares the two new passwords, and `save` sends the current and the
 * new one. A refusal comes back as a mark on the fields it concerns. The typed passwords live in
 * the fields only, which are emptied after a success and when the page is left.
 */
import type { TextField } from '../../../ui/fields/TextField.ts';
import { attempt, Session } from '../../api/api.ts';
import { ErrorCodeAccessDenied, ErrorCodeChangePswFailed } from '../../api/catalogue/consts.ts';
import { msg } from '../../frame/application/Msg.ts';
import { isHttpsSupported, switchSecureConnection, useHttps } from '../../frame/application/secureConnection.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { ChangePassword } from './ChangePassword.ts';

/**
 * Used both for the request's `quiet` option and to find the error that `save` explains. A code
 * added here would mark the new password fields, as all but `ErrorCodeAccessDenied` do.
 */
const REFUSALS = [ErrorCodeAccessDenied, ErrorCodeChangePswFailed];

export class ChangePasswordController extends AbstractSettingsController<ChangePassword> {
  constructor() {
    super(new ChangePassword());
    this.listen(this.viewport.saveButton, 'click', () => this.#submit());
    this.listen(this.viewport.useHttpsButton, 'click', () => switchSecureConnection());
  }

  override deactivate(): void {
    super.deactivate();
    this.resetForm();
  }

  override isDirty(): boolean {
    return this.viewport.fields.some((field) => field.isDirty());
  }

  /**
   * Old marks go first, or those of an earlier refusal would outlive the correction. Neither the
   * policy nor the current password is tested here, so an unmet rule only shows in the hint.
   */
  override isValid(): boolean {
    const { fields, newPassword, retypedNewPassword } = this.viewport;
    for (const field of fields) field.clearInvalid();
    newPassword.showValidationResult(true);
    // Must come before the comparison: two empty fields are equal and would pass as valid.
    if (!newPassword.getValue()) newPassword.markInvalid(tr('New password cannot be empty.', 'settings'));
    else if (newPassword.getValue() === retypedNewPassword.getValue()) return true;
    else mark([newPassword, retypedNewPassword], tr('New passwords do not match.', 'settings'));
    return false;
  }

  override resetForm(): void {
    for (const field of this.viewport.fields) field.reset();
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    // Empties the page, so that an earlier offer doesn't stay while the answer is awaited.
    this.viewport.showOffer(undefined);
    const { ok, result } = await attempt(Session.canUserChangePassword({ signal }));
    // The signal may have been aborted during the request; the page is then left as it is.
    if (!ok || signal.aborted) return false;
    const form = isHttpsSupported() ? 'form' : 'unsecuredForm';
    // Eligibility goes first. The form needs `useHttps()` to be true; if `isHttpsSupported()` is
    // false at the same time, the form comes with the warning.
    this.viewport.showOffer(!result.isEligible ? 'notEligible' : useHttps() ? form : 'secureLogin');
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    const { newPassword, oldPassword, retypedNewPassword } = this.viewport;
    // Copied before the request, because leaving the page meanwhile empties the fields, and the
    // host still has to get the password that was set.
    const sent = { currentPassword: oldPassword.getValue(), newPassword: newPassword.getValue() };
    const { errors, ok } = await attempt(Session.setPassword(sent, { quiet: REFUSALS }));
    if (ok) {
      appInterface.onPasswordChanged(sent.newPassword);
      this.resetForm();
      return 'saved';
    }
    const refusal = errors.find(({ code = 0 }) => REFUSALS.includes(code));
    if (!refusal) return 'failed';
    const [text] = translateNormalizeServerErrors(refusal);
    // If the user has gone to another page meanwhile, marks wouldn't be seen and the fields are
    // already reset, so the alert itself carries the reason.
    if (this.isShown) {
      mark(refusal.code === ErrorCodeAccessDenied ? [oldPassword] : [newPassword, retypedNewPassword], text);
      this.showInvalidFieldWarning();
    } else msg().alert(tr('Failed to change your password.', 'settings'), text);
    return 'failed';
  }

  /** Not needed: each field shows its error when it has the focus. */
  protected override showInvalidFieldWarning(): void {
    // The callback looks for the first marked field from the top: after a denied access that is
    // the current password, after new passwords that differ the upper of the two.
    msg().alert(tr('Failed to change your password.', 'settings'), tr('Please fix incorrect values.', 'settings'), () =>
      this.viewport.fields.find((field) => field.getActiveErrors().length > 0)?.focus(),
    );
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Password has been changed successfully.', 'settings'));
  }

  /** With nothing typed there is nothing to save, and the caret shows where to begin. */
  #submit(): void {
    if (this.isDirty()) this.onSaveClick();
    else this.viewport.oldPassword.focus();
  }
}

function mark(fields: readonly TextField[], text: string): void {
  for (const field of fields) field.markInvalid(text);
}
