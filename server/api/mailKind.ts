/*
 * Describes mails as a ListedKind: the columns to sort and compare by, the conditions that need
 * their own reading, and the form in which a mail becomes an .eml file. The body column and the
 * written file go through asStored, since they have no call that would tell who reads. Search
 * conditions do have one, so they test each mail as that reader may see it.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { seedMails } from '../data/mails.ts';
import { writeMessage } from '../files/message.ts';
import type { StoredMail } from '../world/mail.ts';
import type { ListedKind } from './itemList.ts';
import { type Place, readSearch } from './mailSearch.ts';
import { readableBy, withoutContent } from './mailSecurity.ts';
import { plainTextOf } from './mailText.ts';
import { passes } from './query.ts';

/**
 * Ranks, because the words themselves would sort High before Low.
 */
const PRIORITIES = { Low: 0, Normal: 1, High: 2 };

const SEARCHES = new Map<string, readonly Place[]>([
  ['QUICKSEARCH', ['subject', 'sender']],
  ['QUICKSEARCHSENT', ['subject', 'recipients']],
  ['FULLTEXT', ['all']],
]);

const people = (list: readonly ApiRecord<'Email'>[]) =>
  list.map(({ name, address = '' }) => name || address).join(', ');

/** An encrypted mail is stored without readable content. */
const asStored = (mail: StoredMail) => (mail.encryptInfo?.isEncrypted ? withoutContent(mail) : mail);

export const mailKind: ListedKind<StoredMail> = {
  folderType: 'FMail',
  seed: seedMails,

  columns: {
    receiveDate: (mail) => mail.receivedAt,
    sendDate: (mail) => mail.sentAt,
    modifiedDate: (mail) => mail.modifiedAt,
    from: (mail) => people([mail.from]),
    to: (mail) => people(mail.to),
    cc: (mail) => people(mail.cc),
    subject: (mail) => mail.subject,
    size: (mail) => mail.size,
    priority: (mail) => PRIORITIES[mail.priority],
    hasAttachment: (mail) => mail.hasAttachment,
    isFlagged: (mail) => mail.isFlagged,
    isSeen: (mail) => mail.isSeen,
    messageId: (mail) => mail.messageId,
    body: (mail) => plainTextOf(asStored(mail)),
  },
  dateColumns: ['receiveDate', 'sendDate', 'modifiedDate'],

  readCondition(call, { fieldName = '', comparator = 'Eq', value }) {
    const places = SEARCHES.get(fieldName);
    if (places) {
      // Read once for the whole condition, so a relative term such as `date:last:3:days` starts at
      // the same moment for each mail.
      const test = readSearch(String(value ?? ''), places, call.world.clock.now(), call.account.timeZone);
      return (mail) => test(readableBy(call, mail));
    }
    // Priority is the one column handled here, as its value arrives as a word while the column
    // holds a rank: High becomes 2 and is compared with 0, 1 or 2.
    if (fieldName !== 'priority') return undefined;
    const wanted = PRIORITIES[value as keyof typeof PRIORITIES] ?? PRIORITIES.Normal; // any other value is normal
    return (mail) => passes(PRIORITIES[mail.priority], comparator, wanted);
  },

  toFile: (mail) => ({
    name: `${mail.subject || 'message'}.eml`,
    contentType: 'message/rfc822',
    content: writeMessage(asStored(mail)),
  }),
  filesOf: (mail) => mail.files,
};
