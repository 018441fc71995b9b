/*
 * Checks a mail in a fixed order and stops at the first problem: a wrong address, no recipient at
 * all, lost files, then an empty subject. Only the last can be overruled by the user.
 */
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import type { MailForm } from './MailForm.ts';
import { refuseLostFiles } from './writeMessages.ts';

/** Runs `send` if the mail is complete; otherwise shows the error and moves the caret there. */
export function checkAndSend(form: MailForm, send: () => void): void {
  // Comes first, because the checks below read the address fields.
  form.commitAddresses();
  const invalid = form.addressFields.find((field) => !field.isValid());
  const lost = form.attachments.getItemsForSaveToServer().filter(({ isLost }) => isLost);
  if (invalid) {
    msg().alert(tr('Incorrect address', 'mail'), tr('Please fix email address.', 'mail'), () => invalid.focus());
  } else if (form.addressFields.every((field) => field.isEmpty())) {
    const text = tr('Please enter at least one recipient.', 'mail');
    msg().alert(tr('Missing address', 'mail'), text, () => form.toInput.focus());
  } else if (lost.length > 0) refuseLostFiles(lost);
  else if (form.subjectInput.getValue().trim()) send();
  else {
    // `send` runs later here, from the answer, so a caller can't take the return of this function
    // as a sign that the mail is on its way.
    msg().show({
      title: tr('Send the message without subject?', 'mail'),
      buttons: 'OKCANCEL',
      fn: (answer) => (answer === 'ok' ? send() : form.subjectInput.focus()),
    });
  }
}
