import { constants } from '../../frame/start/constants.ts';
import type { MailModel } from '../data/MailModel.ts';

// For which mails a command is offered.

export const isOne = ({ length }: readonly MailModel[]) => length === 1;

export const canBeAnswered = (mails: readonly MailModel[]) => isOne(mails) && !mails[0].isDraft();

/** A mail that is attached to another lies in no folder, so it can't be marked, moved or deleted. */
export const areWriteable = (mails: readonly MailModel[]) =>
  mails.length > 0 && mails.every((mail) => !mail.isReadOnly() && !mail.isAttachment());

export const canTeachSpam = (mails: readonly MailModel[]) =>
  constants.IS_SPAM_LERNING_ENABLED === true && areWriteable(mails) && !mails.some((mail) => mail.isDraft());

/** Some of the mails could be marked so, and the user may do it. */
export const canMark = (isOpen: (mail: MailModel) => boolean) => (mails: readonly MailModel[]) =>
  areWriteable(mails) && mails.some(isOpen);
