/*
 * Maps the ids of the commands that start writing to their label, icon, condition and action.
 * `fits` decides from the selected mails whether a command applies, and `run` hands over to
 * `locations`, so no composer is created here. Commands for a single mail wrap their action in
 * `forOneMail`.
 */
import { environment } from '../../../ui/environment.ts';
import { locations } from '../../frame/application/Locations.ts';
import { tr } from '../../locale/translate.ts';
import { forOneMail, type MailCommands } from '../commands/mailCommands.ts';
import { areWriteable, canBeAnswered, isOne } from '../commands/mailRules.ts';

/** Each leads to a location of the composer, in the window in which it is used. */
export const composeCommands: MailCommands = {
  btnNewItem: {
    // Labels are functions, so they are translated when they are asked for, not when this module
    // loads.
    text: () => tr('Compose', 'mail', { t_comment: 'a verb: write a new mail' }),
    iconCls: 'compose',
    fits: () => !environment.isInWindow,
    run: () => locations.openMailEditor('compose'),
  },
  btnReply: {
    text: () => tr('Reply', 'mail', { t_comment: 'a verb' }),
    iconCls: 'reply',
    fits: canBeAnswered,
    run: forOneMail((mail) => locations.replyMail(mail)),
  },
  btnReplyAll: {
    text: () => tr('Reply All', 'mail'),
    iconCls: 'replyAll',
    fits: canBeAnswered,
    run: forOneMail((mail) => locations.replyAllMail(mail)),
  },
  btnForward: {
    text: () => tr('Forward', 'mail', { t_comment: 'a verb' }),
    iconCls: 'forward',
    fits: canBeAnswered,
    run: forOneMail((mail) => locations.forwardMail(mail)),
  },
  btnEditItem: {
    text: () => tr('Edit as New', 'mail', { t_comment: 'a verb: write a new mail from this one' }),
    fits: isOne,
    run: forOneMail((mail) => locations.openAsNew(mail)),
  },
  btnOpen: {
    text: () => tr('Open', 'mail'),
    iconCls: 'open',
    // `isOne` comes first because `mails[0]` is read right after it.
    fits: (mails) => isOne(mails) && mails[0].isDraft() && areWriteable(mails) && !environment.isInWindow,
    run: forOneMail((mail) => (mail.isReadOnly() ? locations.openPreview(mail.id, true) : locations.editMail(mail))),
  },
  btnSendSourceAsAttachment: {
    text: () => tr('Forward as Attachment', 'mail'),
    // Takes several mails at once, so it goes without `forOneMail` and has to rule out an empty
    // selection itself.
    run: (mails) => mails.length > 0 && locations.forwardAsAttachments(mails),
  },
};
