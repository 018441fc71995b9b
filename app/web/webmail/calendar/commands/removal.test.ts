/*
 * Runs deletions through the calendar's commands against a server that is started once for all
 * tests here, and checks the boxes that were shown, the requests that were written and what
 * remains in the store and on the server. Most tests seed events, open the calendar and then act,
 * sometimes as another user through `cal.elsewhere`. The table of cases skips the seeding: it puts
 * made-up records straight into the store and looks only at questions and requests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { calendarOf, rule } from '../../../../../server/calendar/testCalendar.ts';
import type { Answer } from '../../../ui/floating/MessageBox.ts';
import type * as api from '../../api/api.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import { Occurrence } from '../data/Occurrence.ts';
import { guest, OWN, STUDIO, type TestCalendar, time, useCalendar } from '../testCalendar.ts';
import { attendeeAddresses } from './attendeeAddresses.ts';
import type { Invitation } from './InvitationAnswers.ts';

let user: MailUser;
let cal: TestCalendar;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
// Both arguments are functions because this call runs while the module loads, before `beforeAll`
// has assigned `user`.
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
);

const BEN = calendarOf('ben.ortiz');
/**
 * From a start on 0310 this gives four days, 0310 to 0313.
 */
const daily = { rule: rule('Daily', {}, '0313') };

/** Occurrences that the server doesn't know: only the questions and the request count. */
const KINDS = {
  single: {},
  series: { isRecurrent: true },
  exception: { isRecurrent: true, isException: true },
  meeting: { attendees: [guest('ben.ortiz')] },
  invitation: { attendees: [guest('anna.berg')], access: 'EAccessInvitee' },
  invitedSeries: { attendees: [guest('anna.berg')], access: 'EAccessInvitee', isRecurrent: true },
  cancelled: { attendees: [guest('anna.berg')], access: 'EAccessInvitee', isRecurrent: true, isCancelled: true },
  readOnly: { access: 'EAccessReadOnly' },
  published: { folderId: calendarOf('anna.berg', 'published') },
} satisfies Record<string, api.Occurrence>;

/**
 * `answers` are used up by the boxes in the order they appear, `sent` holds one modification for
 * each occurrence removed, and the last element is a scope that the caller has already chosen.
 */
type Case = [kinds: (keyof typeof KINDS)[], answers: Answer[], boxes: string[], sent: string[], api.ModificationType?];

// The scope question comes before the notice question, and a scope passed in skips it. An
// exception is removed as `modifyThis` whatever the scope: ['series', 'exception'] answered with
// 'no' sends `modifyAll` for the first and `modifyThis` for the second. 'no' means
// `modifyAllFollowing` for the user's own series but `modifyAll` for an invitation. A cancelled
// invitation raises no question at all.
test.each<Case>([
  [['single'], [], [], ['modifyThis']],
  [['exception'], [], [], ['modifyThis'], 'modifyAll'],
  [['cancelled'], [], [], ['modifyThis']],
  [['series'], ['yes'], ['Repeating event'], ['modifyThis']],
  [['series'], ['no'], ['Repeating event'], ['modifyAllFollowing']],
  [['series'], ['close'], ['Repeating event'], []],
  [['invitedSeries'], ['no', 'yes'], ['Repeating event', 'Decline meeting?'], ['modifyAll']],
  [['invitedSeries'], ['yes'], ['Decline meeting?'], ['modifyAll'], 'modifyAll'],
  [['meeting'], ['no'], ['Delete meeting?'], []],
  [['series', 'exception'], ['no'], ['Some repeating events selected'], ['modifyAll', 'modifyThis']],
  [['invitation', 'single'], ['no'], ['Decline meetings?'], []],
  [['invitation', 'meeting'], ['yes'], ['Delete meetings?'], ['modifyThis', 'modifyThis']],
  [['published'], [], ['Not allowed'], []],
  [['readOnly', 'single'], ['yes'], ['Not allowed'], ['modifyThis']],
  [['readOnly', 'single'], ['no'], ['Not allowed'], []],
])('deleting %j with the answers %j asks %j and sends %j', async (kinds, answers, boxes, sent, scope) => {
  const times = { start: time('0311 10:00'), end: time('0311 11:00') };
  // The kind is spread last, so that the `folderId` of `published` wins over `OWN`.
  const records = kinds.map((id) => Occurrence.from({ id, folderId: OWN, ...times, ...KINDS[id] }));
  cal.store.add(records);
  cal.answers.push(...answers);
  await cal.commands.removal.removeEvent(records, scope);
  expect(cal.told).toEqual(boxes);
  expect((await cal.written('Occurrences.remove')).map(({ modification }) => modification)).toEqual(sent);
});

test('the selection ends when its occurrence leaves the screen, so that Delete removes nothing unseen', async () => {
  await cal.seed('event', '0311 10:00', { folderId: STUDIO });
  await cal.open();
  const { selection, writes, removal } = cal.commands;
  const studio = cal.calendars.get(STUDIO) ?? expect.unreachable();
  const record = cal.event('event');
  // Each way out either brings the event back into view or moves it to the next week. The move
  // comes last because the event stays away after it, while the other two leave it ready to be
  // selected again.
  const leaving = [
    () => {
      cal.navigation.go(1);
      cal.navigation.go(-1);
    },
    async () => {
      await cal.calendars.setChecked(studio, false);
      await cal.calendars.setChecked(studio, true);
    },
    () => writes.updateEvent(record, { start: time('0317 10:00'), end: time('0317 11:00') }, { selectUpdated: true }),
  ];
  for (const leave of leaving) {
    selection.select(record);
    expect(selection.record).toBe(record);
    await leave();
    // Without arguments the command works on the selection, so a selection that had survived would
    // delete the event here.
    await removal.removeEvent();
    expect(cal.store.has(record)).toBe(true);
  }
});

test('a removal without the rights comes back, and says so', async () => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  await user.fault({ kind: 'error', code: 1004, match: { method: 'Occurrences.remove' } });
  await cal.commands.removal.removeEvent([cal.event('event')]);
  // The event is shown again, and the failure is told once, by the calendar; `user.told` stays
  // empty, so it isn't reported a second time there.
  expect([cal.names(), cal.told, user.told]).toEqual([['event'], ['Cannot remove event'], []]);
});

/**
 * Takes the newest matching entry from the list of updates and keeps only month and day of its
 * times: a start of '20310422…' becomes `time('0422')`, so the hour is lost and the occurrence has
 * to be found by its day.
 */
async function invitation(): Promise<Invitation> {
  const { eventUpdates } = await cal.elsewhere('Events.getEventUpdateList', {});
  const update = eventUpdates.findLast(({ start }: api.EventUpdate) => start?.startsWith('2031'));
  return { ...update, start: time(update.start.slice(4, 8)), end: time(update.end.slice(4, 8)) };
}

test('the Delete of a cancelled series removes all of it, also when its first occurrence is an exception', async () => {
  await cal.seed('series', '0310 12:00', { ...daily, attendees: [guest('anna.berg')] }, 'ben.ortiz');
  const [first, second] = await cal.list([BEN], '0310', '0317', 'ben.ortiz');
  // Changing one day alone makes the first occurrence an exception; the organizer then cancels the
  // whole series through the second.
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id: first.id, location: 'Hall' }] }, 'ben.ortiz');
  await cal.elsewhere(
    'Occurrences.remove',
    { occurrences: [{ id: second.id, modification: 'modifyAll' }] },
    'ben.ortiz',
  );
  await cal.open();
  await cal.commands.invitations.declineEvent({ ...(await invitation()), event: { isCancelled: true } });
  // Both sides are checked, since an exception left behind could remain on the server or only on
  // the screen.
  expect([await cal.list([OWN], '0310', '0317'), cal.store.allRecords.filter((one) => one.folderId === OWN)]).toEqual([
    [],
    [],
  ]);
});

test("an invitation for days that aren't loaded is fetched, and its removal is the decline", async () => {
  await cal.seed('far', '0422 12:00', { attendees: [guest('anna.berg')] }, 'ben.ortiz');
  await cal.open();
  await cal.commands.invitations.onPartStatusSet(await invitation(), 'PartDeclined');
  // 0422 lies outside the week that `open` loaded, so the occurrence had to be fetched before it
  // could be removed.
  expect(await cal.written('Occurrences.remove')).toMatchObject([{ modification: 'modifyMasterEvent' }]);
  const [meeting] = await cal.list([BEN], '0422', '0423', 'ben.ortiz');
  expect(meeting.attendees?.at(-1)?.partStatus).toBe('PartDeclined');
});

test("a stranger's attendee list adds no recipients to a mail", () => {
  const attendees = [
    { displayName: 'Eve" <spy@evil.example>, "x\r\nBcc: y', emailAddress: 'Eve@Foreign.example' },
    { emailAddress: 'a@foreign.example>, <spy@evil.example' },
    { emailAddress: 'ANNA.BERG@north.example' },
    { emailAddress: 'hall@north.example', role: 'RoleRoom' },
  ];
  // One of four entries is left. Its quotes are escaped and its line break becomes a space, so the
  // name remains one quoted string and can't start another recipient or header. The malformed
  // address, the user's own in capitals and the room are dropped.
  expect(attendeeAddresses(Occurrence.from({ attendees }))).toEqual([
    '"Eve\\" <spy@evil.example>, \\"x Bcc: y" <eve@foreign.example>',
  ]);
});

test('a day is deleted, and its guests hear of it, while a new hour of its series is still being saved', async () => {
  await cal.seed('series', '0310 12:00', { ...daily, attendees: [guest('ben.ortiz')] });
  await cal.open();
  const { removal, writes } = cal.commands;
  const hour = { start: time('0311 15:00'), end: time('0311 16:00'), modification: 'modifyAllFollowing' } as const;
  const answer = await cal.hold('Occurrences.set', () => writes.updateEvent(cal.event('series', '0311'), hour));
  // Not awaited yet: the removal waits for the held change, so awaiting it before `answer()` would
  // never end.
  const removing = removal.removeEventFromStore([cal.event('series', '0312')]);
  await Promise.all([answer(), removing]);
  await cal.expectInStep();
  // Four days less the deleted 0312.
  expect(cal.names()).toHaveLength(3);
  const copies = await cal.list([BEN], '0310', '0317', 'ben.ortiz');
  // The guest's copy of the deleted day stays in the calendar, marked as cancelled, and no other
  // day may be marked.
  expect(copies.filter(({ isCancelled }) => isCancelled).map(({ start }) => start?.slice(4, 8))).toEqual(['0312']);
});
