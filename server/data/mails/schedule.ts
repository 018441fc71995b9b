import type { Random } from '../../world/random.ts';
import { colleague } from '../people.ts';
import { THREAD_LENGTH } from './envelopes.ts';
import { KINDS } from './kinds.ts';
import { type Desk, day, type Writer } from './letter.ts';
import { LETTERS } from './letters.ts';
import { magazine, menu, programme, ticket } from './newsletters.ts';
import { payslip, planComment, siteMinutes } from './routine.ts';

/** A letter with its time: days before today, and the minute of that day. */
export interface Planned {
  write: Writer;
  daysAgo: number;
  /** Today's letters: the part of the day, from midnight until now, that had passed. */
  minute: number;
  /** For what comes every week: 1 is Monday. */
  weekday?: number;
  isUnread?: boolean;
  /** Anna has written back. */
  isAnswered?: boolean;
  /** One of many: some of these stay unread. */
  isRoutine?: boolean;
}

const INBOX_SIZE = 412;
const UNREAD = 31;

const LETTERS_OF_TODAY = new Set([0, 1, 2, 5]);

export function letterFrom(index: number): Writer {
  const [login, subject, text] = LETTERS[index];
  return (desk) => ({ from: colleague(login), subject: dated(subject, desk), text: dated(text, desk) });
}

/** The message id of a letter in the Inbox, which Anna's answer names. */
export const letterId = (index: number) => `<letter.${index}@north.example>`;

/** How many days ago a letter has arrived: they come ever more rarely the further one looks back. */
export function letterAge(index: number): number {
  return LETTERS_OF_TODAY.has(index) ? 0 : 2 + Math.round(index ** 1.35 * 1.9);
}

/** Replaces the placeholders for days and names in a letter. */
function dated(text: string, desk: Desk): string {
  const firstName = (desk.me.name || desk.me.address || '').split(/[ @]/)[0];
  return text
    .replaceAll('Anna', firstName)
    .replace(/\{(day|date|month)([+-]\d+)?\}/g, (_, kind: string, after = '0') => {
      const { weekday, date, month } = day(desk, Number(after));
      return { day: weekday, date, month }[kind] ?? '';
    });
}

/** Today, the newest first. */
const TODAY: [part: number, write: Writer, isUnread: boolean][] = [
  [0.99, letterFrom(0), true],
  [0.97, KINDS.photographs, true],
  [0.94, letterFrom(2), true],
  [0.91, KINDS.urgentBlue, true],
  [0.87, magazine(0), true],
  [0.82, letterFrom(1), false],
  [0.76, KINDS.pdf, false],
  [0.7, letterFrom(5), false],
  [0.62, KINDS.attachedMail, false],
];

/** What a newcomer meets in the first weeks. What is only strange lies further back. */
const RECENT: [daysAgo: number, time: string, kind: string][] = [
  [1, '17:42', 'flaggedBlue'],
  [1, '15:10', 'inlinePictures'],
  [1, '9:35', 'signedValid'],
  [2, '16:20', 'eventFile'],
  [2, '11:05', 'answered'],
  [3, '14:48', 'unread'],
  [3, '10:30', 'tenFiles'],
  [4, '18:05', 'singlePicture'],
  [4, '9:12', 'flaggedRed'],
  [5, '13:25', 'manyRecipients'],
  [6, '10:10', 'phoneNumbers'],
  [7, '15:55', 'encryptedOpen'],
  [8, '11:40', 'forwarded'],
  [9, '12:15', 'onBehalf'],
  [10, '16:33', 'whiteTable'],
  [11, '9:50', 'vCard'],
  [12, '14:05', 'japaneseSender'],
  [13, '10:45', 'flaggedYellow'],
  [14, '17:20', 'receiptAsked'],
  [15, '8:55', 'convertedPlain'],
  [16, '13:10', 'twoHtmlParts'],
];

/** Kinds that aren't in a plan above, because they are for other folders. */
const ELSEWHERE = /^hostile|^noSender$|^thread/;

export function planInbox(random: Random): Planned[] {
  const plan: Planned[] = TODAY.map(([minute, write, isUnread]) => ({ write, daysAgo: 0, minute, isUnread }));
  const add = (daysAgo: number, minute: number, write: Writer, more: Partial<Planned> = {}) =>
    plan.push({ write, daysAgo, minute, ...more });
  const routine = { isRoutine: true };
  for (const [daysAgo, time, kind] of RECENT) {
    const [hour, minute] = time.split(':').map(Number);
    add(daysAgo, hour * 60 + minute, KINDS[kind], { isUnread: kind === 'unread' });
  }
  for (let index = 1; index <= THREAD_LENGTH; index++) {
    add(17 + Math.floor((THREAD_LENGTH - index) / 4), 560 + index * 23, KINDS[`thread${index}`]);
  }
  const used = new Set([...RECENT.map(([, , kind]) => kind), 'photographs', 'urgentBlue', 'pdf', 'attachedMail']);
  const others = Object.keys(KINDS).filter((kind) => !used.has(kind) && !ELSEWHERE.test(kind));
  others.forEach((kind, index) => {
    // the assistant has drafted its reply, which is to be seen on the first page
    add(kind === 'commaSender' ? 11 : 22 + index * 3, 500 + random.between(0, 560), KINDS[kind]);
  });
  LETTERS.forEach((_, index) => {
    const isAnswered = index % 3 !== 2;
    const write: Writer = (desk) => ({ ...letterFrom(index)(desk), messageId: letterId(index) });
    if (letterAge(index)) add(letterAge(index), 480 + random.between(0, 20), write, { isAnswered });
  });
  for (let week = 0; week < 66; week++)
    add(1 + week * 7, 450 + random.between(0, 20), menu(random), { ...routine, weekday: 1 });
  for (let week = 0; week < 52; week++)
    add(2 + week * 14, 1010 + random.between(0, 50), siteMinutes(52 - week, random), { weekday: 3 });
  for (let month = 0; month < 22; month++)
    add(31 + month * 30, 420 + random.between(0, 200), magazine(month + 2), routine);
  for (let month = 0; month < 23; month++) add(6 + month * 31, 610 + random.between(0, 60), payslip());
  for (let week = 0; week < 34; week++)
    add(5 + week * 21, 540 + random.between(0, 30), programme(random), { ...routine, weekday: 4 });
  for (let trip = 0; trip < 26; trip++) add(8 + trip * 27, 700 + random.between(0, 300), ticket(random));
  const rest = INBOX_SIZE - plan.length;
  for (let index = 0; index < rest; index++) {
    const daysAgo = 1 + Math.round((index / rest) ** 1.4 * 715);
    add(daysAgo, 500 + random.between(0, 600), planComment(random), routine);
  }
  plan.sort((a, b) => a.daysAgo - b.daysAgo || b.minute - a.minute);
  chooseUnread(plan);
  return plan;
}

/** Some of the newest routine letters are still unread. */
function chooseUnread(plan: Planned[]): void {
  const many = plan.filter((entry) => entry.isRoutine && entry.isUnread === undefined);
  const missing = UNREAD - plan.filter((entry) => entry.isUnread).length;
  for (let index = 0; index < missing; index++) many[index * 2].isUnread = true;
}
