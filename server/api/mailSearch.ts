/*
 * Compiles the text of a search field into one test that can be run on many mails. readSearch
 * splits the text into words and offers each first to the fixed states, then to the size and date
 * readers; what none of them knows is searched for as text. Sizes and dates are worked out once
 * while reading, so the test itself only compares. All collected tests must pass, and a text
 * without any words matches every mail.
 */
import type { StoredMail } from '../world/mail.ts';
import { fromWall, toWall } from '../world/zone.ts';
import { searchTextOf } from './mailText.ts';
import { fold } from './query.ts';

export type MailTest = (mail: StoredMail) => boolean;
export type Place = 'subject' | 'sender' | 'recipients' | 'all';

const DAY = 86_400_000;
/**
 * Decimal units, so 1k is 1000 bytes and not 1024.
 */
const BYTES: Record<string, number> = { k: 1e3, m: 1e6, g: 1e9 };

const isImportant: MailTest = (mail) => mail.priority === 'High';
const hasPriority: MailTest = (mail) => mail.priority !== 'Normal';
const hasAttachment: MailTest = (mail) => mail.hasAttachment;
/**
 * Judged by the folder that the mail lies in; there is no flag for it.
 */
const isDeleted: MailTest = (mail) => mail.folder.role === 'FSubDeletedItems';
const not =
  (test: MailTest): MailTest =>
  (mail) =>
    !test(mail);

/** Words that ask for a state instead of a text. */
const STATES = new Map<string, MailTest>(
  Object.entries({
    'is:read': (mail) => mail.isSeen,
    'is:unread': (mail) => !mail.isSeen,
    'has:flag': (mail) => mail.isFlagged,
    'has:noflag': (mail) => !mail.isFlagged,
    'is:flagged': (mail) => mail.isFlagged,
    'is:notflagged': (mail) => !mail.isFlagged,
    'is:answered': (mail) => mail.isAnswered,
    'is:notanswered': (mail) => !mail.isAnswered,
    'is:unanswered': (mail) => !mail.isAnswered,
    'is:important': isImportant,
    'is:notimportant': not(isImportant),
    'is:draft': (mail) => mail.isDraft,
    'is:notdraft': (mail) => !mail.isDraft,
    'is:deleted': isDeleted,
    'is:notdeleted': not(isDeleted),
    'has:attachment': hasAttachment,
    'has:attachments': hasAttachment,
    'has:noattachment': not(hasAttachment),
    'has:noattachments': not(hasAttachment),
    'has:highpriority': isImportant,
    'has:nothighpriority': not(isImportant),
    'has:priority': hasPriority,
    'has:notpriority': not(hasPriority),
  }),
);

/**
 * Reads the text of the search field. Every word must occur; a word behind `subject:`, `sender:`, `recipients:` or
 * `all:` there, any other one in one of the given places. A place holds until the next such term.
 */
export function readSearch(text: string, places: readonly Place[], now: number, zone: string): MailTest {
  const tests: MailTest[] = [];
  // ` AND ` in capitals ends the reach of a place: in `subject:a b AND c`, both a and b must be in
  // the subject, while c may be in any of the given places.
  for (const piece of text.split(' AND ')) {
    let where = places;
    for (const word of piece.split(/\s+/)) {
      // States match only as written here, in small letters; `Is:Read` would be searched for as
      // text.
      const test = STATES.get(word) ?? readSize(word) ?? readDate(word, now, zone);
      if (test) {
        tests.push(test);
        where = places;
        continue;
      }
      const field = /^(all|subject|sender|recipients):(.*)$/s.exec(word);
      if (field) where = field[1] === 'all' ? places : [field[1] as Place]; // the pattern admits places only
      // A bare `subject:` leaves nothing to look for and only sets the place, so `subject:
      // invoice` still searches the subject for the next word.
      const wanted = fold(field ? field[2] : word);
      // The test runs after the loop has moved on. Without this copy it would see the last value
      // of `where` instead of the place that held for its word.
      const here = where;
      if (wanted) tests.push((mail) => here.some((place) => searchTextOf(mail, place).includes(wanted)));
    }
  }
  return (mail) => tests.every((test) => test(mail));
}

/** `size>2.5M` */
function readSize(word: string): MailTest | undefined {
  const found = /^size([<>])(\d+(?:\.\d+)?)([kmg])$/i.exec(word);
  if (!found) return undefined;
  // For `size>2.5M` this is 2.5 * 1,000,000 = 2,500,000; a mail of exactly that size matches
  // neither direction.
  const bytes = Number(found[2]) * BYTES[found[3].toLowerCase()];
  return found[1] === '>' ? (mail) => mail.size > bytes : (mail) => mail.size < bytes;
}

/** `date>20240131`, `date<20240131`, which both include the day itself, and `date:last:3:days`. */
function readDate(word: string, now: number, zone: string): MailTest | undefined {
  const fixed = /^date([<>])(\d{4})(\d\d)(\d\d)$/.exec(word);
  if (fixed) {
    // The day is first written as if it were UTC, with months counted from 0, and then moved into
    // the user's zone. For 20240131 the end is the local midnight that begins 1 February. Adding
    // the day before the conversion keeps that right when the clocks change and the day has 23 or
    // 25 hours.
    const day = Date.UTC(+fixed[2], +fixed[3] - 1, +fixed[4]);
    const start = fromWall(day, zone);
    const end = fromWall(day + DAY, zone);
    return fixed[1] === '>' ? (mail) => mail.receivedAt >= start : (mail) => mail.receivedAt < end;
  }
  const recent = /^date:last:(\d{1,3}):(days|weeks|months|years)$/.exec(word);
  if (!recent) return undefined;
  const count = Number(recent[1]);
  // Counting back happens on the local clock, so three days before 10:15 is again 10:15, even if
  // the clocks changed in between.
  const since = new Date(toWall(now, zone));
  if (recent[2] === 'days') since.setUTCDate(since.getUTCDate() - count);
  if (recent[2] === 'weeks') since.setUTCDate(since.getUTCDate() - 7 * count);
  if (recent[2] === 'months') since.setUTCMonth(since.getUTCMonth() - count);
  if (recent[2] === 'years') since.setUTCFullYear(since.getUTCFullYear() - count);
  const from = fromWall(since.getTime(), zone);
  return (mail) => mail.receivedAt >= from;
}
