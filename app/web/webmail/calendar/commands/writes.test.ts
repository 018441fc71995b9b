/*
 * Checks that changes to events end in the same state on the screen and on the server, even when
 * requests fail, lose their answers or overlap. The usual path is to seed events, open the
 * calendar, set a fault or hold an answer, run a command, and compare both sides with
 * `expectInStep`. Faults and seeded events must be in place before the step they are meant for.
 * What the user was told is checked as well, because a silent failure would look the same in the
 * week.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { at, calendarOf, rule } from '../../../../../server/calendar/testCalendar.ts';
import { WRITE_FAULTS } from '../../../../../server/testFaults.ts';
import type { Answer } from '../../../ui/floating/MessageBox.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import { guest, OWN, STUDIO, type TestCalendar, time, useCalendar } from '../testCalendar.ts';

// without the change feed, so that no notice covers a fault up
let user: MailUser;
let cal: TestCalendar;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
);

/**
 * An event of one hour: '0312 10:00' ends at 11:00, 3,600,000 ms later.
 */
const hour = (start: string) => ({ start: time(start), end: new Date(time(start).getTime() + 3_600_000) });
/**
 * Returns the promise of the whole creation, so a test can look at the new record before the
 * server has answered.
 */
const draw = (summary: string) =>
  cal.commands.editing.addDrawnEvent({ ...hour('0312 10:00'), isAllDay: false }, summary);
/**
 * Four occurrences, 0310 to 0313, unless `more` brings another rule.
 */
const seedSeries = (more = {}, organizer?: string) =>
  cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313'), ...more }, organizer);

describe.each(WRITE_FAULTS)('the week ends as the server has it when these are %s', (name, fault) => {
  // `match` is spread last, so `more` can choose other indexes but not another method.
  const fail = (method: string, more = {}) => user.fault({ ...fault, indexes: [0], ...more, match: { method } });
  // In these two cases the server carries out the request; in the others the week has to return to
  // its former state.
  const isDone = name === 'slow' || name === 'done, but not answered';

  test('a drawn event', async () => {
    await cal.open();
    await fail('Events.create');
    await draw('drawn');
    await cal.expectInStep();
    // A creation whose answer was lost is looked for in its days and found, so the user isn't told
    // of any failure then.
    expect([cal.names().length, cal.told.length]).toEqual(isDone ? [1, 0] : [0, 1]);
  });

  test('a drag, a move to another calendar and a change of a series', async () => {
    for (const summary of ['dragged', 'moved']) await cal.seed(summary, '0311 10:00');
    await seedSeries();
    await cal.open();
    const { writes } = cal.commands;
    const changes = [
      [cal.event('dragged'), { ...hour('0314 15:00'), summary: 'renamed' }],
      [cal.event('moved'), { folderId: STUDIO }],
      [cal.event('series', '0312'), { ...hour('0312 16:00'), modification: 'modifyAllFollowing' }],
    ] as const;
    for (const [record, values] of changes) {
      // Set anew for each change, just before it, so that each of the three meets the fault on its
      // own.
      await fail('Occurrences.set');
      await writes.updateEvent(record, values);
      await cal.expectInStep();
    }
    // Unlike a creation, a change whose answer was lost is reported although it was done: that
    // case ends with the new name and three messages.
    expect([cal.names().includes('renamed'), cal.told.length]).toEqual([isDone, name === 'slow' ? 0 : 3]);
  });

  test('the removal of an event and a series', async () => {
    await cal.seed('single', '0311 10:00');
    await seedSeries();
    await cal.open();
    // Index 1 is the series, so the single event beside it is removed normally and there is one
    // message at most.
    await fail('Occurrences.remove', { indexes: [1] });
    await cal.commands.removal.removeEventFromStore([cal.event('single'), cal.event('series')], 'modifyAll');
    await cal.expectInStep();
    expect([cal.names().includes('series'), cal.told.length]).toEqual([!isDone, name === 'slow' ? 0 : 1]);
  });
});

// A creation has two steps: the server answers with the event's id, then the occurrence is read to
// get its own. The record has no final id during either, so both are held in turn.
describe.each(['Events.create', 'Occurrences.getById'])('while a new event waits for %s', (method) => {
  test('it stays one record through a reload, and a drag and a rename wait for its id', async () => {
    await cal.open();
    const answer = await cal.hold(method, () => draw('drawn'));
    const record = cal.event('drawn');
    const { writes } = cal.commands;
    // Neither is awaited, because both wait for the id that is still being held back.
    const changes = [writes.updateEvent(record, hour('0313 15:00')), writes.updateEvent(record, { summary: 'named' })];
    await cal.loader.reload();
    // The changes show at once, and the reload adds no second copy of the event that is being
    // created.
    expect(cal.names()).toEqual(['named']);
    await Promise.all([answer(), ...changes]);
    await cal.expectInStep();
    // Both changes went out as a single write, under the id of the occurrence, which contains a
    // '#', and not under that of the event.
    expect(await cal.written('Occurrences.set')).toMatchObject([
      { id: expect.stringContaining('#'), summary: 'named' },
    ]);
    // Still the same object, so whatever refers to the record stays valid.
    expect([cal.event('named') === record, cal.told]).toEqual([true, []]);
  });

  test('its removal waits, too', async () => {
    await cal.open();
    const answer = await cal.hold(method, () => draw('drawn'));
    // The drawn event is the selected one, so no record needs to be passed.
    const removing = cal.commands.removal.removeEvent();
    await cal.loader.reload();
    expect(cal.names()).toEqual([]);
    await Promise.all([answer(), removing]);
    // The server must be empty too: the event was created there first and then removed under its
    // id.
    expect([await cal.onServer(), cal.names(), cal.told]).toEqual([[], [], []]);
  });
});

test("a new event whose occurrence can't be read by id gets its id from the days", async () => {
  await cal.open();
  // The event exists by then, so this is no failed creation: the record keeps the event's id until
  // a read of its days brings the occurrence.
  await user.fault({ kind: 'error', code: 2001, match: { method: 'Occurrences.getById' } });
  const drawing = draw('drawn');
  const record = cal.event('drawn');
  await drawing;
  await cal.expectInStep();
  expect(cal.event('drawn')).toBe(record);
});

test('a creation that was never sent is not mistaken for an equal event', async () => {
  // Same title and time as the event drawn below. The search after the failure finds this one, but
  // it is already in the store and so can't be the new one.
  await cal.seed('drawn', '0312 10:00');
  await cal.open();
  await user.fault({ kind: 'drop', match: { method: 'Events.create' } });
  await draw('drawn');
  // The one name left belongs to the seeded event; the drawn one is gone, and the user was told.
  expect([cal.names(), cal.told.length]).toEqual([['drawn'], 1]);
});

test.each([
  ['also when the days are shown again', 1],
  ['as often as that takes', 3],
])('a creation whose outcome is unknown is looked for before it is repeated, %s', async (_, times) => {
  await cal.open();
  const { writes } = cal.commands;
  // The event is created and only the answer is lost. The next fault then makes the search for it
  // fail, so that the outcome stays unknown.
  await user.fault({ kind: 'lost', match: { method: 'Events.create' } });
  await user.fault({ kind: 'drop', times, match: { method: 'Occurrences.get' } });
  let retry = await writes.addEvent({ ...hour('0312 10:00'), summary: 'sent', folderId: OWN });
  await cal.settled();
  // Passing `retry` along ties this attempt to the first one. Without it the values would be those
  // of a new event, and the lost one would remain beside it.
  if (times > 1) retry = await writes.addEvent({ ...retry?.values, summary: 'typed' }, retry);
  expect(retry?.values.summary).toBe(times > 1 ? 'typed' : 'sent');
  // Undefined means that nothing is left to repeat. The event that was found takes the new title
  // by a change.
  expect(await writes.addEvent({ ...retry?.values, summary: 'named' }, retry)).toBeUndefined();
  await cal.expectInStep();
  expect(cal.names()).toEqual(['named']);
  // One creation in all, however many attempts it took.
  expect(await cal.written('Events.create')).toHaveLength(1);
});

describe('a new event that is given up after a lost answer', () => {
  // Equal in title and time to the event seeded in the table test, so the two must be told apart
  // by more than their looks.
  const meeting = () => ({ ...hour('0312 10:00'), summary: 'event', folderId: OWN, attendees: [guest('ben.ortiz')] });
  const theirs = async () => (await cal.list([calendarOf('ben.ortiz')], '0312', '0313', 'ben.ortiz')).length;

  // With one failed read the event is found soon enough to be deleted without a question. With
  // three it turns up only later, and the user is asked, as its guest would be notified. Two names
  // at the end mean that it stayed beside the seeded event.
  test.each<[string, number, Answer[], string[], string[]]>([
    ['is deleted', 1, [], [], ['event']],
    ['is deleted after a question when it was found later', 3, ['yes'], ['Delete meeting?'], ['event']],
    ['stays if the user says so', 3, ['no'], ['Delete meeting?'], ['event', 'event']],
  ])('%s', async (_, unread, answers, boxes, names) => {
    await cal.seed('event', '0312 10:00');
    await cal.open();
    await user.fault({ kind: 'lost', match: { method: 'Events.create' } });
    await user.fault({ kind: 'drop', times: unread, match: { method: 'Occurrences.get' } });
    const { refused } = (await cal.commands.writes.addEvent(meeting())) ?? {};
    // Drops the message about the failed save, so that only the boxes of the discarding are
    // compared.
    cal.told.length = 0;
    cal.answers.push(...answers);
    // Not awaited here, because the discarding may last until a later read of the days shows
    // whether the event exists.
    const discarding = cal.commands.removal.removeDiscarded(refused ?? expect.unreachable());
    await cal.settled();
    await cal.loader.reload();
    await discarding;
    await cal.expectInStep();
    expect([cal.told, cal.names()]).toEqual([boxes, names]);
  });

  test('is not mistaken for the same one, made again meanwhile', async () => {
    await cal.open();
    // Dropped, not lost: the first meeting never reached the server, so there is nothing for the
    // discarding to find.
    await user.fault({ kind: 'drop', match: { method: 'Events.create' } });
    await user.fault({ kind: 'drop', times: 3, match: { method: 'Occurrences.get' } });
    const { refused } = (await cal.commands.writes.addEvent(meeting())) ?? {};
    const discarding = cal.commands.removal.removeDiscarded(refused ?? expect.unreachable());
    await cal.settled();
    const answer = await cal.hold('Events.create', () => cal.commands.writes.addEvent(meeting()));
    // The reload can bring the second meeting while its creation is still unanswered. The waiting
    // discarding must not take it for the first and delete it.
    const reload = cal.loader.reload();
    await Promise.all([answer(), reload, discarding]);
    await cal.expectInStep();
    // The guest still has the meeting, and no removal was ever sent.
    expect([cal.names(), await theirs(), await cal.written('Occurrences.remove')]).toEqual([['event'], 1, []]);
  });
});

test('only changes are sent, times together, and a date to be reminded at moves by calendar days', async () => {
  const reminder = { isSet: true, type: 'ReminderAbsolute', date: at('0310 09:00') } as const;
  await cal.seed('single', '0311 10:00', { reminder, attendees: [guest('ben.ortiz')] });
  await seedSeries();
  await cal.open();
  const { writes } = cal.commands;
  const [single, series] = [cal.event('single'), cal.event('series')];
  // Hands over all values unchanged, with the attendees as an equal copy. It sends nothing, which
  // is why the first write read below is the next one.
  await writes.updateEvent(series, { ...series.getData(), attendees: structuredClone(series.get('attendees')) });
  await writes.updateEvent(series, { end: time('0310 14:00'), rule: { isSet: true, frequency: 'Weekly' } });
  // 21 days later, so the reminder moves from 0310 to 0331. It stays at 09:00 although the event
  // itself moves from 10:00 to 15:00.
  await writes.updateEvent(single, hour('0401 15:00'));
  await writes.updateEvent(single, { attendees: [...single.get('attendees'), guest('tove.holm')] });
  const [resized, dragged, invited] = await cal.written('Occurrences.set');
  // Only the end was changed, but the start and `isAllDay` go with it. The rule isn't sent with
  // this change of a single day.
  expect(Object.keys(resized).sort()).toEqual(['end', 'id', 'isAllDay', 'isException', 'modification', 'start']);
  expect(dragged.reminder?.date).toContain(at('0331 09:00'));
  // No attendee is sent with a `partStatus`, neither those already there nor the new one.
  expect(invited.attendees?.map((one) => 'partStatus' in one)).toEqual([false, false, false]);
});

test("a guest's write leaves out what belongs to the organizer", async () => {
  await cal.seed('meeting', '0311 10:00', { attendees: [guest('anna.berg')] }, 'ben.ortiz');
  await cal.open();
  const { id } = cal.event('meeting');
  await cal.commands.writes.updateEvent(cal.event('meeting'), {
    label: 'Important',
    location: 'x',
    ...hour('0312 10:00'),
  });
  // Only the label is the guest's own. The location and the times are left out, and the record has
  // to return to the organizer's values for the week to be in step.
  expect(await cal.written('Occurrences.set')).toEqual([{ id, label: 'Important', modification: 'modifyThis' }]);
  await cal.expectInStep();
});

test('a removal never overtakes a change, which would then seem to have lost its event', async () => {
  await cal.seed('moved', '0311 10:00');
  await cal.open();
  const record = cal.event('moved');
  const answer = await cal.hold('Occurrences.set', () => cal.commands.writes.updateEvent(record, hour('0313 15:00')));
  const removing = cal.commands.removal.removeEventFromStore([record], 'modifyThis');
  // The event leaves the screen at once, while its removal isn't sent before the change is
  // answered.
  expect([await cal.written('Occurrences.remove'), cal.names()]).toEqual([[], []]);
  await Promise.all([answer(), removing]);
  expect([await cal.onServer(), cal.names(), cal.told]).toEqual([[], [], []]);
});

test('a change that waits behind one that gives a new id goes to that id', async () => {
  await cal.seed('moved', '0311 10:00');
  await cal.open();
  const { writes } = cal.commands;
  const record = cal.event('moved');
  // Moving the event to another calendar gives it a new id, which isn't known before this answer.
  const answer = await cal.hold('Occurrences.set', () => writes.updateEvent(record, { folderId: STUDIO }));
  // Queued under the old id; sent like that, it would miss the event.
  const renaming = writes.updateEvent(record, { summary: 'renamed' });
  await cal.loader.reload();
  await Promise.all([answer(), renaming]);
  await cal.expectInStep();
  expect([cal.names(), cal.told]).toEqual([['renamed'], []]);
});

test('changes that wait for an answer keep their own scopes', async () => {
  await seedSeries();
  await cal.open();
  const { writes } = cal.commands;
  const record = cal.event('series', '0312');
  const answer = await cal.hold('Occurrences.set', () => writes.updateEvent(record, { label: 'Important' }));
  const later = [
    writes.updateEvent(record, { location: 'Hall', modification: 'modifyAll' }),
    writes.updateEvent(record, { summary: 'only this' }),
  ];
  await Promise.all([answer(), ...later]);
  // The first write is the held label. The other two must not be merged: one scope for both would
  // put the title on the whole series or the location on one day only.
  expect((await cal.written('Occurrences.set')).slice(1)).toEqual([
    { id: record.id, location: 'Hall', modification: 'modifyAll' },
    { id: record.id, summary: 'only this', modification: 'modifyThis' },
  ]);
});

describe('when the occurrence is gone on the server', () => {
  const removeElsewhere = (id: string) =>
    cal.elsewhere('Occurrences.remove', { occurrences: [{ id, modification: 'modifyAll' }] });

  test.each(['anna.berg', 'ben.ortiz'])('the user is told, and it stays so: a meeting of %s', async (organizer) => {
    await cal.seed('meeting', '0311 10:00', { attendees: [guest('anna.berg')] }, organizer);
    await cal.open();
    await removeElsewhere(cal.event('meeting').id);
    // The event is still on the screen here, since without the change feed nothing has told the
    // calendar of its removal.
    const retry = await cal.commands.writes.updateEvent(cal.event('meeting'), { label: 'Important' });
    expect([await cal.onServer(), cal.names(), cal.told]).toEqual([[], [], ['Cannot save event 1002']]);
    // An organizer gets the values back to save them again as a new event; a guest can't do that
    // with somebody else's meeting.
    expect(retry?.values.label).toBe(organizer === 'anna.berg' ? 'Important' : undefined);
  });

  test("under its old id only, because of the user's own change of the series, it is changed all the same", async () => {
    await seedSeries();
    await cal.open();
    const { writes } = cal.commands;
    const last = cal.event('series', '0313');
    const values = { location: 'Hall', modification: 'modifyAllFollowing' } as const;
    // Changing 0312 and all that follow also gives 0313 a new id, so the second change has to find
    // its occurrence by calendar and time.
    const answer = await cal.hold('Occurrences.set', () => writes.updateEvent(cal.event('series', '0312'), values));
    const moving = writes.updateEvent(last, hour('0313 16:00'));
    await Promise.all([answer(), moving]);
    await cal.expectInStep();
    // Still four days and no message, so the occurrence was found and no copy was left behind.
    expect([cal.names().length, cal.told]).toEqual([4, []]);
    expect(cal.event('series', '0313')).toMatchObject({ start: time('0313 16:00') });
  });
});

test('saving into an unchecked calendar shows it', async () => {
  await cal.open();
  const folderId = calendarOf('anna.berg', 'unchecked');
  await cal.commands.writes.addEvent({
    folderId,
    summary: 'due',
    ...hour('0310 10:00'),
    rule: { isSet: true, frequency: 'Daily', endBy: { type: 'ByRecurrenceDate', date: time('0312') } },
  });
  await cal.expectInStep();
  // 0310, 0311 and 0312: the end date is included, and all three show only if the calendar has
  // become checked.
  expect(cal.names()).toEqual(['due', 'due', 'due']);
});
