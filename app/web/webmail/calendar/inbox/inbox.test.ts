/*
 * Drives CalendarInbox and InboxAnswers against one test server that all tests share. Invitations
 * are seeded as ben.ortiz, with anna.berg as guest, and reach the list only through explicit
 * loads; then entries are answered, dismissed or deleted, often with a fault set for one server
 * method. The outcome is read in three places: the list's entries, the updates still waiting on
 * the server, and the codes in `user.told`. As the server outlives a single test, each test first
 * dismisses what waits there, and gets a list and answers of its own.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { calendarOf, rule } from '../../../../../server/calendar/testCalendar.ts';
import type * as api from '../../api/api.ts';
import { changeDistributor } from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import { calendarHooks } from '../data/hooks.ts';
import { guest, PATIENT, type TestCalendar, useCalendar } from '../testCalendar.ts';
import { CalendarInbox } from './CalendarInbox.ts';
import { InboxAnswers } from './InboxAnswers.ts';
import type { InboxEntry } from './InboxEntry.ts';

// without the change feed, so that no notice covers a fault up
let user: MailUser;
let cal: TestCalendar;
let list: CalendarInbox;
let answers: InboxAnswers;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
// Passed as functions because `user` is assigned only once `beforeAll` has run, long after this
// call. `cal` has to be set before the `beforeEach` below, which uses it at once.
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
);
beforeEach(async () => {
  // What an earlier test has left would otherwise be loaded again and show up in `names()` and
  // `waiting()`. Only Anna's own list is emptied, so Ben's updates may pile up.
  await cal.elsewhere('Events.removeEventUpdates', { ids: await waiting() });
  list = new CalendarInbox(getFolders());
  answers = new InboxAnswers(list, cal.commands.invitations);
  // The hook is shared by the whole module, and CalendarChanges calls it after a deletion. Setting
  // it anew keeps it from acting on the destroyed list of the test before.
  calendarHooks.removeNotification = (record, scope) => void answers.removeNotification(record, scope);
});
afterEach(() => {
  list.destroy();
  vi.restoreAllMocks();
});

const BEN = 'ben.ortiz';
const LIST = 'Events.getEventUpdateList';
const DISMISS = 'Events.removeEventUpdates';
const ANSWER = 'Occurrences.setPartStatus';

/**
 * Asks the server itself, so that a test can tell an entry that was dismissed there from one that
 * has merely left the list.
 */
const waiting = async (): Promise<string[]> =>
  (await cal.elsewhere(LIST, {})).eventUpdates.map(({ id }: api.EventUpdate) => id);
/** Without what waits in Ben's mailbox, whose delegate Anna is. */
const own = () => list.entries.filter(({ folder }) => folder?.isPlaceMailbox());
const names = () =>
  own()
    .map(({ update }) => update.summary)
    .sort();
/**
 * Compares the end, because the summary of a cancelled meeting comes with a "Cancelled: " prefix.
 */
const entry = (summary: string) => own().find(({ update }) => update.summary?.endsWith(summary)) as InboxEntry;
const invite = (summary: string, start = '0311 10:00', more: api.Event = {}) =>
  cal.seed(summary, start, { attendees: [guest('anna.berg')], ...more }, BEN);
/**
 * Looks the event up as Ben, since a write of his needs the id from his own calendar. For a series
 * `day` chooses the occurrence: from '0313' on, the first match is that of 13 March.
 */
const ofBen = async (summary: string, day = '0301') =>
  (await cal.list([calendarOf(BEN)], day, '0401', BEN)).find((one) => one.summary === summary) as api.Occurrence;
const change = async (summary: string, values: api.Occurrence, day?: string) =>
  cal.elsewhere('Occurrences.set', { occurrences: [{ id: (await ofBen(summary, day)).id, ...values }] }, BEN);
const cancel = async (summary: string) =>
  cal.elsewhere(
    'Occurrences.remove',
    { occurrences: [{ id: (await ofBen(summary)).id, modification: 'modifyAll' }] },
    BEN,
  );
/**
 * `match` comes last, so the fault is bound to the method whatever `fault` contains.
 */
const fail = (method: string, fault: object = { kind: 'error', code: 1000 }) =>
  user.fault({ ...fault, match: { method } });

test("own and Ben's entries outlast failed reloads and merges, once each and with their comments", async () => {
  await invite('talk');
  await cal.seed('for Ben', '0311 12:00', { attendees: [guest(BEN)] }, 'clara.novak');
  // Two loads at once must not double an entry.
  await Promise.all([list.loadEventUpdateList(), list.loadEventUpdateList()]);
  const before = [...list.entries];
  // The pattern drops everything else that Ben's mailbox may still hold, but keeps duplicates: a
  // second 'talk' would make the list longer and fail the test.
  expect(before.flatMap(({ update }) => update.summary?.match(/^(talk|for Ben)$/)?.[0] ?? []).sort()).toEqual([
    'for Ben',
    'talk',
  ]);
  entry('talk').replyComment = 'Typed';

  for (const method of [LIST, 'Events.getSharedEventUpdateList']) await fail(method);
  await list.loadEventUpdateList();
  expect(list.entries).toEqual(before);

  await change('talk', { location: 'Yard' });
  // The first id is left out because the list knows that update already. The newly read one has to
  // be merged with it, which shows in `mailIds` naming both.
  await list.loadEventUpdatesById((await waiting()).slice(1));
  expect(own()).toMatchObject([{ replyComment: 'Typed', update: { location: 'Yard', mailIds: await waiting() } }]);
});

test('an answer that is overtaken neither brings a dismissed entry back nor takes a new one away', async () => {
  await invite('old');
  await list.loadEventUpdateList();
  // The held answer was made while 'old' was waiting and 'new' did not exist. KnownUpdates has the
  // rule for this: if the held request is number 1, the removal 2 and the read of 'new' 3, the
  // late answer can neither add 'old' (1 < 2) nor drop 'new' (3 is not below 1).
  const release = await cal.hold(LIST, () => list.loadEventUpdateList());
  await answers.acknowledge(entry('old'));
  await invite('new', '0312 10:00');
  await list.loadEventUpdatesById(await waiting());
  await release();
  expect(names()).toEqual(['new']);
});

test('an occurrence that cannot be read leaves the others paired, and its own entry unanswered', async () => {
  for (const name of ['one', 'two']) await invite(name);
  const paired = vi.fn();
  list.on('paired', paired);
  const match = {
    method: 'Occurrences.getById',
    folderId: (await cal.elsewhere(LIST, {})).eventUpdates[0].occurrenceId,
  };
  // Only the item at index 0 fails; the rest of the answer stays valid.
  await user.fault({ kind: 'partial', indexes: [0], code: 1002, match });
  await list.loadEventUpdateList();
  expect(
    own()
      .map(({ event, isResponded }) => [event !== undefined, isResponded])
      .sort(),
  ).toEqual([
    [false, false],
    [true, false],
  ]);
  // 'paired' comes for both entries, even the one without an event, and the failed read is not
  // reported to the user.
  expect([paired.mock.calls.length, user.told]).toEqual([2, []]);
});

test.each([
  ['refused', { kind: 'error', code: 1000 }, false],
  ['done, but not answered', { kind: 'lost' }, true],
])('an answer that is %s brings the entry back with its comment', async (_, fault, isResponded) => {
  await invite('talk');
  await list.loadEventUpdateList();
  entry('talk').replyComment = 'Typed';
  await fail(ANSWER, fault);
  // Not awaited yet: the entry has to leave `waiting` at the click, before the server has
  // answered.
  const answer = answers.answer(entry('talk'), 'PartAccepted');
  expect(list.waiting).not.toContain(entry('talk'));
  await answer;
  expect(list.waiting).toContain(entry('talk'));
  // Polled, since whether the answer has arrived may become known only after `answer` has settled.
  // In the lost case the server has carried it out, so the entry counts as responded.
  await expect.poll(() => entry('talk').isResponded, PATIENT).toBe(isResponded);
  expect(entry('talk')).toMatchObject({ replyComment: 'Typed', isBusy: false });
  expect(user.told).toHaveLength(1);
});

test('an answer takes the entry along when the event is gone', async () => {
  await invite('talk');
  await list.loadEventUpdateList();
  const { occurrenceId } = entry('talk').update;
  await cal.elsewhere('Occurrences.remove', { occurrences: [{ id: occurrenceId }] });
  await answers.answer(entry('talk'), 'PartAccepted');
  // The failed answer is told once, yet the update is dismissed on the server too, so a reload
  // can't bring the entry back.
  expect([names(), await waiting(), user.told]).toEqual([[], [], [1002]]);
});

test('two clicks send one answer; a refused dismissal brings the entry back as answered, and is not announced', async () => {
  await invite('talk');
  await list.loadEventUpdateList();
  const announce = vi.spyOn(changeDistributor, 'fireChangeItemsDeleted');
  const talk = Object.assign(entry('talk'), { replyComment: 'Gladly' });
  await fail(DISMISS);
  // Both calls start before either is answered. The first one wins, so the status sent below is
  // PartTentative.
  await Promise.all([answers.answer(talk, 'PartTentative'), answers.answer(talk, 'PartDeclined')]);
  const response = { status: 'PartTentative', message: 'Gladly' };
  expect(await user.sent(ANSWER)).toEqual([[ANSWER, { id: talk.update.eventId, response }]]);
  // The answer itself went through and only the dismissal failed: the entry is back, but marked as
  // responded, and no deletion may be announced while the update still exists.
  expect([names(), talk.isResponded, announce.mock.calls.flat(2)]).toEqual([['talk'], true, []]);

  // With this code the dismissal counts as done: the entry goes, and `user.told` still holds just
  // the 1000 from before.
  await fail(DISMISS, { kind: 'error', code: 1002 });
  await answers.acknowledge(talk);
  expect([names(), user.told]).toEqual([[], [1000]]);
});

test('a decline takes the series out of the calendar; Delete does so for a cancelled meeting, and dismisses one that is gone', async () => {
  await invite('series', '0311 10:00', { rule: rule('Daily', {}, '0314') });
  for (const name of ['cancelled', 'gone']) {
    await invite(name, '0312 12:00');
    await cancel(name);
  }
  await list.loadEventUpdateList();
  await cal.open();
  // Removed on the server and then from the loaded calendar, so that 'gone' is left with an inbox
  // entry but no event to delete.
  await cal.elsewhere('Occurrences.remove', { occurrences: [{ id: cal.event('gone').id }] });
  await cal.loader.reload();
  // Notes the number of waiting entries at each change. It may only fall: 2, 1, 0 equals its own
  // descending order, while 2, 3, 2 would mean that an entry had come back in between.
  const counts: number[] = [];
  list.on('datachanged', () => counts.push(list.waiting.length));

  await answers.answer(entry('series'), 'PartDeclined');
  for (const name of ['cancelled', 'gone']) await answers.deleteEvent(entry(name));
  await expect.poll(waiting, PATIENT).toEqual([]);
  await cal.expectInStep();
  expect([names(), cal.names(), user.told]).toEqual([[], [], []]);
  expect(counts).toEqual(counts.toSorted((one, other) => other - one)); // none was back for a moment
});

test("an invitation to a series outlasts the deletion of one occurrence, and goes with any occurrence's answer", async () => {
  await invite('series', '0311 10:00', { rule: rule('Daily', {}, '0314') });
  // Changing 13 March alone makes it an exception, which mergeUpdates keeps apart from its series.
  // Hence the two entries below.
  await change('series', { summary: 'exception', modification: 'modifyThis' }, '0313');
  await list.loadEventUpdateList();
  await cal.open();
  await cal.commands.removal.removeEventFromStore([cal.event('series')]);
  expect(names()).toEqual(['exception', 'series']);
  // Deliberately not the first occurrence: an answer on 14 March has to find the entry of the
  // whole series, and leave that of the exception.
  await answers.noteAnswered(cal.event('series', '0314'));
  expect(names()).toEqual(['exception']);
  await cal.commands.removal.removeEventFromStore([cal.event('exception')]);
  expect(names()).toEqual([]);
});
