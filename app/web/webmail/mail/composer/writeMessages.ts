/*
 * Words the messages about saves and sends that fail, and the questions asked before a send that
 * may be unwanted. `showWriteFailure` sorts a failure into one message at most, while the other
 * functions each stand for one known situation. The questions go through `maySend`, the lists of
 * lost files through `showFiles`.
 */
import type { CallError } from '../../api/calls/types.ts';
import { ErrorCodeQuotaReached, ErrorCodeSessionExpired } from '../../api/catalogue/consts.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import type { FromsField } from './FromsField.ts';
import type { WriteFailure } from './MailWriter.ts';

/**
 * The limit handed to `shownText` for each file name in the list.
 */
const LONGEST_NAME = 80;

/**
 * The order of the cases matters, since the first match wins. `every` is true for an empty list,
 * so without the length check a failure that brings no errors would end silently instead of
 * reaching the general message.
 */
export function showWriteFailure({ errors, kind, response, uncertain }: WriteFailure): void {
  // the dialog for the new login says so, and a box over it would take the password that is being typed
  if (errors.length > 0 && errors.every(({ code }) => code === ErrorCodeSessionExpired)) return;
  const quota = errors.find(({ code }) => code === ErrorCodeQuotaReached);
  // An uncertain send comes before the quota: the mail may have left, and the user has to know
  // that before trying again.
  if (kind === 'send' && uncertain) msg().showError(tr('Server is not responding', 'common'), mayHaveBeenSent());
  else if (quota) showQuotaReached(quota);
  else if (errors.length === 0) msg().showServerError(tr('Failed to save message to server', 'mail'));
  else if (kind === 'send' || appInterface.showSessionExpiredError(response)) msg().serverErrors([...errors]);
}

export function showDraftGone(): void {
  msg().alert(tr('The draft is gone', 'mail'), mayHaveBeenSent());
}

export function showDraftChanged(): void {
  const text = tr(
    "It was changed elsewhere, and your changes can't be added to it. You can open it again, or save what you have written as new.",
    'common',
  );
  msg().alert(tr('Changed elsewhere', 'common'), text);
}

/**
 * Same title and text as `showDraftGone`, but as a question, for a send that can go on without the
 * draft.
 */
export function maySendWithoutDraft(): Promise<boolean> {
  return maySend(tr('The draft is gone', 'mail'), mayHaveBeenSent());
}

/** Asks before a mail leaves from another address than it was written for. */
export async function maySendFrom(field: FromsField): Promise<boolean> {
  const { lostAddress } = field;
  // No address was lost, so there is nothing to ask and the send may go on.
  if (!lostAddress) return true;
  const text = tr('You can no longer send messages from %1. This one would be sent from %2.', 'mail', {
    t_args: [lostAddress, field.getValue().address ?? ''],
  });
  return maySend(tr('Send the message from another address?', 'mail'), text);
}

/**
 * "No" is the default, and every answer but "yes" keeps the mail from being sent.
 */
async function maySend(title: string, text: string): Promise<boolean> {
  const answer = await msg().askUser({
    title,
    msg: text,
    buttons: 'YESNO',
    buttonText: { yes: tr('Send', 'mail'), no: tr('Cancel', 'common') },
    defaultButton: 'no',
  });
  return answer === 'yes';
}

/**
 * A function rather than a constant, so the text is translated when it is shown and not when the
 * module loads.
 */
const mayHaveBeenSent = () =>
  tr('The message may have been sent. Please look in Sent Items before you send it again.', 'mail');

export function showQuotaReached(error: CallError): void {
  msg().showError(tr('Quota reached', 'mail'), translateNormalizeServerErrors(error).join('\n'));
}

export function showLostFiles(files: readonly MailAttachment[]): void {
  showFiles(tr('These files are no longer on the server. Your message is kept without them.', 'mail'), files);
}

export function refuseLostFiles(files: readonly MailAttachment[]): void {
  showFiles(tr('Please remove the missing files before you send the message.', 'mail'), files);
}

function showFiles(text: string, files: readonly MailAttachment[]): void {
  // A file whose shown name is empty still gets a line, as "Picture", so the list has one line for
  // each lost file.
  const names = files.map(
    ({ name }) =>
      shownText(name, LONGEST_NAME) || tr('Picture', 'mail', { t_comment: 'stands for a lost picture without a name' }),
  );
  // The empty string makes a blank line between the sentence and the names.
  msg().showError(tr('Missing files', 'mail'), [text, '', ...names].join('\n'));
}
