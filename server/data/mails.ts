/*
 * Fills mail folders with their starting letters and can write a single mail of a named kind on
 * request. A plan gives each letter a time and a writer; the writer gets a desk with the
 * recipient, the time and the addresses, and its letter is completed with defaults before it is
 * stored. Both ways share the desk and the defaults.
 */
import type { Account } from '../world/account.ts';
import type { Folder } from '../world/folder.ts';
import { SEED_WATERMARK } from '../world/ids.ts';
import { type MailContent, makeMail, type StoredMail } from '../world/mail.ts';
import { Random } from '../world/random.ts';
import type { World } from '../world/world.ts';
import { fromWall, toWall } from '../world/zone.ts';
import { planFolder } from './mails/folders.ts';
import { KINDS } from './mails/kinds.ts';
import { type Desk, type Letter, typed } from './mails/letter.ts';
import type { Planned } from './mails/schedule.ts';
import { colleague, isAnna } from './people.ts';

const DAY = 86_400_000;
const MINUTE = 60_000;

/** Puts in the mails that a folder starts with: the same at every start, counted back from today. */
export function seedMails(folder: Folder, world: World): void {
  const { segment, subType, mailbox } = folder;
  if (mailbox.user === 'empty') return;
  // May be undefined for a mailbox that belongs to no account; deskOf then writes to Anna.
  const account = world.accounts.get(mailbox.user);
  const isDraft = subType === 'FSubDrafts';
  // Each folder has its own seed, so a change to one folder's plan leaves the others alone.
  // Sorting comes before numbering, so message ids count from the oldest letter.
  planFolder(segment, isAnna(mailbox.user), new Random(`${mailbox.user}/${segment}`))
    .map((entry) => ({ entry, sentAt: timeOf(entry, world.startedAt, world.timeZone) }))
    .sort((a, b) => a.sentAt - b.sentAt)
    .forEach(({ entry, sentAt }, index) => {
      const { isUnread = false, isAnswered } = entry;
      const desk = deskOf(account, world, sentAt);
      const letter = entry.write(desk);
      const content = contentOf(letter, desk, `<${segment}.${index + 1}@${world.domain}>`);
      // Seen and draft are set from the plan and the folder, but a writer's own isAnswered is
      // kept.
      letter.isSeen = !isUnread;
      letter.isAnswered ??= isAnswered;
      letter.isDraft = isDraft;
      folder.adopt<StoredMail>(makeMail(content, letter), SEED_WATERMARK);
    });
}

/** One mail of a named kind, written now. */
export function kindNamed(kind: string, account: Account, world: World): MailContent | undefined {
  // An own-property check keeps inherited names such as `toString` from passing as kinds.
  if (!Object.hasOwn(KINDS, kind)) return undefined;
  const desk = deskOf(account, world, world.clock.now());
  // The new watermark gives repeated requests for one kind different message ids.
  return contentOf(KINDS[kind](desk), desk, `<${kind}.${world.newWatermark()}@${world.domain}>`);
}

function contentOf(letter: Letter, { me, sentAt }: Desk, messageId: string): MailContent {
  return {
    from: letter.from,
    sender: letter.sender,
    to: letter.to ?? [me],
    cc: letter.cc ?? [],
    bcc: letter.bcc ?? [],
    replyTo: letter.replyTo ?? [],
    notificationTo: letter.notificationTo,
    subject: letter.subject,
    priority: letter.priority ?? 'Normal',
    sentAt,
    parts: letter.parts ?? [{ contentType: 'ctTextHtml', content: typed(letter.text ?? '') }],
    files: (letter.files ?? []).map((file, index) => ({ part: index + 1, ...file })),
    messageId: letter.messageId ?? messageId,
    inReplyTo: letter.inReplyTo,
    requestDSN: false,
    signInfo: letter.signInfo,
    encryptInfo: letter.encryptInfo,
  };
}

function deskOf(account: Account | undefined, world: World, sentAt: number): Desk {
  const me = account ? { name: account.fullName, address: account.address } : colleague('anna.berg');
  const zone = world.timeZone;
  const alsoMe = { ...me, address: account?.emails[1] ?? me.address };
  const timeOfPlanned = (daysAgo: number, minute: number) => timeOf({ daysAgo, minute }, world.startedAt, zone);
  return { me, alsoMe, sentAt, zone, pictures: world.outsideOrigin, timeOf: timeOfPlanned };
}

/**
 * Today's letters lie between midnight and now, however early the server starts. The office is closed at weekends, so what
 * would have come then comes on Friday; weekly letters come on their day.
 */
function timeOf({ daysAgo, minute, weekday }: Omit<Planned, 'write'>, now: number, zone: string): number {
  const today = Math.floor(toWall(now, zone) / DAY);
  if (daysAgo === 0) {
    const midnight = fromWall(today * DAY, zone);
    // A minute above 1 is scaled into the part of today that has passed: at 06:00, minute 720
    // becomes 03:00. Values up to 1 are taken as that fraction directly.
    return Math.floor((midnight + (now - midnight) * (minute > 1 ? minute / 1440 : minute)) / MINUTE) * MINUTE;
  }
  const planned = today - daysAgo;
  const ofWeek = (planned + 4) % 7; // day 0 was a Thursday
  // ofWeek counts from Sunday as 0, so Sunday goes back two days and Saturday one. With a weekday
  // given, a Wednesday (3) aiming at Friday (5) goes back (3 - 5 + 7) % 7 = 5 days.
  const back = weekday === undefined ? [2, 0, 0, 0, 0, 0, 1][ofWeek] : (ofWeek - weekday + 7) % 7;
  // Days are subtracted in wall-clock digits before converting, so the hour stays the same across
  // a clock change.
  return fromWall((planned - back) * DAY + minute * MINUTE, zone);
}
