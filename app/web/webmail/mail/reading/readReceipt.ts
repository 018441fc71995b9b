/*
 * Answers a mail with a confirmation that it was displayed: a new mail is built from the fields of
 * the read one, converted for sending and handed to the server. Who it comes from depends on the
 * folder in which the mail lies; the details come from the mail, the time of reading from the
 * server's clock.
 */
import { attempt, Mails } from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { getServerDate } from '../../frame/start/clock.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { t_htmlEncode, tr } from '../../locale/translate.ts';
import { MailFromStore } from '../data/MailFromStore.ts';
import { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { createEmailsString, formatSubject } from '../data/mailTexts.ts';
import { outgoingMail } from '../data/outgoing.ts';

/** Sends the read receipt; true when the server has accepted it. */
export async function sendReadReceipt(mail: MailModel): Promise<boolean> {
  const { ok } = await attempt(Mails.create({ mails: [outgoingMail(createReceipt(mail))] }));
  return ok;
}

/**
 * Builds the receipt without sending it. The formatted subject serves twice, among the details and
 * after "Read: ", and the Cc line is left out when there was no such recipient.
 */
export function createReceipt(mail: MailModel): MailModel {
  const subject = formatSubject(mail.get('subject'));
  const cc = mail.get('cc');
  const lines = [
    tr('Your message', 'mail', {
      t_comment: 'begins a confirmation of reading; "was displayed on recipient\'s computer on" ends it',
    }),
    '',
    tr('To: ', 'mail') + createEmailsString(mail.get('to')),
    ...(cc.length > 0 ? [tr('Cc: ', 'mail') + createEmailsString(cc)] : []),
    tr('Subject: ', 'mail') + subject,
    tr('Date: ', 'mail') + formatDate(mail.get('receiveDate'), 'iso'),
    '',
    tr("was displayed on recipient's computer on ", 'mail', {
      t_comment: 'follows "Your message" and its details; a date follows',
    }) + formatDate(getServerDate(), 'iso'),
  ];
  // Lines are encoded one by one before they are joined, so markup in a subject or a name shows as
  // text while the breaks between the lines still work.
  return new MailModel({
    from: readerOf(mail),
    to: [mail.get('notificationTo')],
    subject: tr('Read: ', 'mail', { t_comment: 'begins the subject of a confirmation of reading' }) + subject,
    body: lines.map(t_htmlEncode).join('<br/>'),
    send: true,
  });
}

/**
 * In another person's mailbox the user answers for that one. Elsewhere it is the user who has read the mail, also when it
 * went to both.
 */
function readerOf(mail: MailModel): Email {
  const senders = MailFromStore.getInstance();
  const folder = getFolders().getById(mail.folderId ?? '');
  // A mail whose folder isn't found is treated like one in the user's own folders.
  if (folder?.t_isPlacePeople()) return senders.findMyAddress([folder.emailAddress]);
  return senders.findMyAddress([...mail.get('to'), ...mail.get('cc')], true);
}
