import { attempt, Mails } from '../../api/api.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { t_htmlEncode, tr } from '../../locale/translate.ts';
import { MailFromStore } from '../data/MailFromStore.ts';
import { MailModel } from '../data/MailModel.ts';
import { createEmailsString, formatSubject } from '../data/mailTexts.ts';
import { outgoingMail } from '../data/outgoing.ts';

/** Sends the read receipt; true when the server has accepted it. */
export async function sendReadReceipt(mail: MailModel): Promise<boolean> {
  const { ok } = await attempt(Mails.create({ mails: [outgoingMail(createReceipt(mail))] }));
  return ok;
}

/** The message goes out under the address to which the mail had been written. */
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
    }) + formatDate(getCurrentDate(), 'iso'),
  ];
  return new MailModel({
    from: MailFromStore.getInstance().findMyAddress(mail.get('to')),
    to: [mail.get('notificationTo')],
    subject: tr('Read: ', 'mail', { t_comment: 'begins the subject of a confirmation of reading' }) + subject,
    body: lines.map(t_htmlEncode).join('<br/>'),
    send: true,
  });
}
