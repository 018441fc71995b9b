/*
 * Finds the mails that a query asks for, in its order. The folders come first, either those named
 * or every mail folder within the user's reach; then the conditions become a single test, and the
 * mails are sorted and filtered. COLUMNS serves both steps, so a column added there can be sorted
 * by and asked for at once. A single folder keeps its sorted lists between calls, while a mixture
 * of folders is sorted anew each time.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Folder } from '../world/folder.ts';
import type { StoredMail } from '../world/mail.ts';
import { readStamp } from '../world/zone.ts';
import type { Call } from './call.ts';
import { type MailTest, type Place, readSearch } from './mailSearch.ts';
import { plainTextOf } from './mailText.ts';
import { passes, sortBy, type Value } from './query.ts';

type Query = ApiRecord<'SearchQuery'>;
type Email = ApiRecord<'Email'>;

const PRIORITIES = { Low: 0, Normal: 1, High: 2 };

const people = (list: readonly Email[]) => list.map(({ name, address = '' }) => name || address).join(', ');

/** What mails can be sorted by, and what conditions can ask for. */
const COLUMNS = new Map<string, (mail: StoredMail) => Value>(
  Object.entries({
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
    body: (mail) => plainTextOf(mail),
  }),
);

/**
 * Conditions on these columns bring a written stamp, which must become a number before it can be
 * compared.
 */
const DATES = new Set(['receiveDate', 'sendDate', 'modifiedDate']);

const SEARCHES = new Map<string, readonly Place[]>([
  ['QUICKSEARCH', ['subject', 'sender']],
  ['QUICKSEARCHSENT', ['subject', 'recipients']],
  ['FULLTEXT', ['all']],
]);

/** All mails of the folders that match, in the query's order. */
export function listMails(call: Call, folderIds: readonly string[], query: Query): StoredMail[] {
  const folders = folderIds.length > 0 ? folderIds.map((id) => call.readable(id)) : everyMailFolder(call);
  const orderBy = query.orderBy ?? [];
  const language = call.account.language;
  const sort = (mails: Iterable<StoredMail>) =>
    sortBy([...mails], orderBy, (mail, column) => COLUMNS.get(column)?.(mail), language);

  const test = readConditions(call, query);
  if (folders.length === 1) {
    // the next page of the same folder mustn't sort everything again
    const [{ sorted, mails }] = folders;
    // Language and order decide the sorting, so both belong to the key. The conditions don't,
    // because they filter the sorted list afterwards. Without conditions the caller gets the kept
    // array itself and mustn't alter it.
    const key = JSON.stringify([language, orderBy]);
    const known = sorted.get(key) ?? sort(mails.values());
    sorted.set(key, known);
    return test ? known.filter(test) : known;
  }
  // Filtering first leaves fewer mails to sort, as this list isn't kept.
  const mails = folders.flatMap((folder) => [...folder.mails.values()]);
  return sort(test ? mails.filter(test) : mails);
}

/** The user's own mail folders, those of others that the user has subscribed, and the public ones. */
function everyMailFolder(call: Call): Folder[] {
  const { account, world } = call;
  // A subscribed id whose folder isn't found adds nothing to the list.
  const subscribed = [...account.data.subscribed].flatMap((id) => world.folder(id) ?? []);
  const all = [...account.mailbox.folders.values(), ...subscribed, ...world.publicMailbox.folders.values()];
  return all.filter((folder) => {
    // Being allowed to see that a folder exists isn't enough to list its mails.
    const access = folder.type === 'FMail' && call.access(folder);
    return access && access !== 'FAccessListingOnly';
  });
}

function readConditions(call: Call, { conditions = [], combining }: Query): MailTest | undefined {
  const now = call.world.clock.now();
  const zone = call.account.timeZone;
  const tests = conditions.map(({ fieldName = '', comparator = 'Eq', value }): MailTest => {
    const places = SEARCHES.get(fieldName);
    if (places) return readSearch(String(value ?? ''), places, now, zone);
    const read = COLUMNS.get(fieldName);
    // A field that is neither a search nor a column lets each mail pass, so it doesn't narrow an
    // And.
    if (!read) return () => true;
    // A date that can't be read counts as 0, the start of 1970.
    const wanted = DATES.has(fieldName) ? (readStamp(String(value), zone) ?? 0) : toValue(fieldName, value);
    return (mail) => passes(read(mail), comparator, wanted);
  });
  // Tells listMails that nothing needs filtering, which is not the same as a test that fails.
  if (tests.length === 0) return undefined;
  return combining === 'Or' ? (mail) => tests.some((test) => test(mail)) : (mail) => tests.every((test) => test(mail));
}

function toValue(column: string, value: unknown): Value {
  if (column === 'priority') return PRIORITIES[value as keyof typeof PRIORITIES] ?? PRIORITIES.Normal;
  // Numbers and booleans keep their type to match columns such as size and isSeen; a missing value
  // becomes empty text.
  return typeof value === 'number' || typeof value === 'boolean' ? value : String(value ?? '');
}
