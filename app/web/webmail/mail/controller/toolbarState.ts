/*
 * Reduces the selected mails to flags for the commands. A `contains` flag is true as soon as one
 * mail fits, so opposites can both be set: a read and an unread mail give `containsSeen` and
 * `containsUnseen`. Without mails these flags are false, while `singleFolder` is true.
 */
import { environment } from '../../../ui/environment.ts';
import { people } from '../../frame/shell/people/people.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailToolbarState } from '../list/MailToolbarState.ts';

/** The state of the mails that toolbar and context menu need. */
export function toolbarStateOf(mails: readonly MailModel[]): MailToolbarState {
  const some = (is: (mail: MailModel) => boolean) => mails.some(is);
  // `isChatUser` looks only at the last mail's sender, and the key is absent when nothing is
  // selected.
  return {
    containsSeen: some((mail) => mail.isSeen()),
    containsUnseen: some((mail) => mail.isUnread()),
    containsFlagged: some((mail) => mail.isFlagged()),
    containsUnflagged: some((mail) => !mail.isFlagged()),
    containsSpam: some((mail) => mail.isSpam()),
    containsNotSpam: some((mail) => !mail.isSpam()),
    containsDraft: some((mail) => mail.isDraft()),
    containsReadOnly: some((mail) => mail.isReadOnly()),
    multiselect: mails.length > 1,
    selected: mails.length > 0,
    isInWindow: environment.isInWindow,
    isAttachment: some((mail) => mail.isAttachment()),
    singleFolder: new Set(mails.map(({ folderId }) => folderId)).size < 2,
    ...(mails.length > 0 && { isChatUser: isChatUser(mails.at(-1)?.get('from').address) }),
  };
}

function isChatUser(address = ''): boolean {
  // The user's own address is ruled out whatever its case.
  const isOwn = address.toLowerCase() === getMyMail().address.toLowerCase();
  return settings.isIMEnabled() && !isOwn && people.getByEmail(address) !== undefined;
}
