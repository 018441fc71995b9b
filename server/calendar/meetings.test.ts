/*
 * Runs meetings end to end: an organizer creates, changes, splits or removes events through one
 * calendar client, and the tests then read the lists and inbox updates of the guests, the rooms
 * and the organizer. Most meeting tests start from `series`, whose `own` and `bens` are snapshots
 * from before the change, so current state has to be listed again. Steps within a test build on
 * each other, since answers, sequence numbers and waiting updates pile up in the order of the
 * calls. The later tests cover delegates, availability and the seeded data.
 */
import { describe, expect, test } from 'vitest';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { at, calendarOf, rule, short, type TestCalendar, useCalendars } from './testCalendar.ts';

const { open, side } = useCalendars();

const invite = (...users: string[]) => ({
  attendees: users.map((user) => ({ emailAddress: `${user}@north.example` })),
});
/**
 * The first attendee is the organizer, so `slice(1)` leaves the guests in the order of invitation,
 * and `slice(4)` cuts "Part" off: PartAccepted for Ben and PartNotResponded for Clara give
 * "Accepted,NotResponded".
 */
const answers = ({ attendees = [] }: ApiRecord<'Occurrence'>) =>
  attendees
    .slice(1)
    .map(({ partStatus }) => partStatus?.slice(4))
    .join();
/**
 * Given an event's id, the answer counts for the whole series. The id defaults to an empty string
 * because the records declare their ids as optional.
 */
const respond = (guest: TestCalendar, id = '', status: ApiRecord<'PartStatusResponse'>['status'], message = '') =>
  guest.client.call('Occurrences.setPartStatus', { id, response: { status, message } });
/**
 * Cuts off "EUpdate", so that EUpdateRequest reads "Request".
 */
const types = async (calendar: TestCalendar) => (await calendar.updates()).map(({ type }) => type?.slice(7));

/** Nora invites Ben and Clara for three days in a row. */
async function series(more: ApiRecord<'Event'> = {}) {
  const [nora, ben, clara] = await Promise.all(['empty', 'ben.ortiz', 'clara.novak'].map(open));
  // `more` is spread last, so a test can replace the rule or the guests; `{ rule: { isSet: false }
  // }` leaves a single occurrence on the 3rd.
  const meeting = { rule: rule('Daily', {}, '0305'), ...invite('ben.ortiz', 'clara.novak'), ...more };
  const eventId = await nora.create('0303 09:00', '0303 10:00', meeting);
  return { nora, ben, clara, eventId, own: await nora.list(), bens: await ben.list() };
}

describe('a meeting', () => {
  test('goes to its guests and comes back with an answer', async () => {
    const { nora, ben, clara, eventId, bens } = await series();
    expect(bens[0]).toMatchObject({ access: 'EAccessInvitee', freeBusy: 'Tentative', summary: 'Test' });
    // One update stands for the whole series: it names the first occurrence, while `totalEnd` is
    // the end of the third.
    expect(await ben.updates()).toMatchObject([
      {
        type: 'EUpdateRequest',
        actions: ['EActionCreate'],
        eventId: bens[0].eventId,
        occurrenceId: bens[0].id,
        seqNumber: bens[0].seqNumber,
        totalEnd: bens[2].end,
        attendee: { emailAddress: 'empty@north.example' },
      },
    ]);

    // The answer names the event, so the checks look at later days: the second in Ben's own
    // calendar, the third in those of Nora and Clara.
    await respond(ben, bens[0].eventId, 'PartAccepted', 'Gladly');
    expect((await ben.list())[1].freeBusy).toBe('Busy');
    for (const calendar of [nora, clara]) expect(answers((await calendar.list())[2])).toBe('Accepted,NotResponded');
    expect(await nora.updates()).toMatchObject([
      {
        type: 'EUpdateReply',
        eventId,
        description: 'Gladly',
        attendee: { displayName: 'Ben Ortiz', partStatus: 'PartAccepted' },
      },
    ]);
  });

  test('that is changed keeps the answers until its time changes, and what guests have set for themselves', async () => {
    const { nora, ben, clara, own, bens } = await series();
    await respond(ben, bens[0].eventId, 'PartAccepted');
    // The label belongs to the guest's own copy and may change, but the start is the organizer's,
    // so moving it fails with 1003.
    await ben.set(bens[0], 'modifyAll', { label: 'Important' });
    await expect(ben.set(bens[0], 'modifyAll', { start: at('0303 08:00') })).rejects.toThrow('1003');
    // Travel time is the organizer's own affair: Ben gets no second update, and his copy still has
    // 0 minutes below.
    await nora.set(own[0], 'modifyAll', { travelMinutes: 30 });
    expect(await types(ben)).toEqual(['Request']);

    // A new time for one day makes it an exception and voids the answers to that day alone. Ben's
    // acceptance falls back to Tentative there, while his label stays.
    await nora.set(own[1], 'modifyThis', { start: at('0304 09:30'), location: 'Quay' });
    const moved = (await ben.list())[1];
    expect([short(moved.start), moved.label, moved.freeBusy, moved.travelMinutes]).toEqual([
      '0304 09:30',
      'Important',
      'Tentative',
      0,
    ]);
    expect((await ben.list()).map(answers)).toEqual([
      'Accepted,NotResponded',
      'NotResponded,NotResponded',
      'Accepted,NotResponded',
    ]);
    // Index 1, because the invitation to the series is still waiting at index 0.
    expect((await ben.updates())[1]).toMatchObject({
      isException: true,
      occurrenceId: moved.id,
      seqNumber: moved.seqNumber,
      actions: ['EActionChangedTime', 'EActionChangedLocation'],
    });
    expect(moved.seqNumber).toBeGreaterThan(bens[1].seqNumber ?? 0);

    // The series moves by two hours and the exception moves with it, from 09:30 to 11:30. As every
    // day has a new time, Ben's answers are reset on all three.
    await nora.set(own[0], 'modifyAll', { ...invite('ben.ortiz'), start: at('0303 11:00'), end: at('0303 12:00') });
    expect([await ben.starts(), (await ben.list()).map(answers)]).toEqual([
      ['0303 11:00', '0304 11:30', '0305 11:00'],
      ['NotResponded', 'NotResponded', 'NotResponded'],
    ]);
    // the waiting updates named occurrences that have other ids now
    expect(await ben.updates()).toMatchObject([{ occurrenceId: (await ben.list())[0].id, actions: ['EActionCreate'] }]);
    // Clara is no longer invited, yet her copy isn't deleted: its three days stay in her calendar,
    // marked as cancelled.
    expect((await clara.list()).map(({ isCancelled }) => isCancelled)).toEqual([true, true, true]);
  });

  // Each row holds the scope of the removal, which of the three days end up cancelled for Ben, and
  // whether the second day is then an exception in his copy. After modifyAllFollowing it isn't
  // one, as the days cut off form a series of their own.
  test.each([
    ['modifyThis', [false, true, false], true],
    ['modifyAllFollowing', [false, true, true], false],
    ['modifyAll', [true, true, true], false],
  ] as const)(
    'that its organizer removes with %s stays with the guests as cancelled',
    async (scope, cancelled, isException) => {
      const { nora, ben, own, bens } = await series();
      await nora.remove(own[1], scope);
      const after = await ben.list();
      expect(after.map(({ summary }) => summary)).toEqual(cancelled.map((is) => (is ? 'Cancelled: Test' : 'Test')));
      // A cancellation raises the sequence number by exactly one over the copy Ben had before.
      expect(after[1]).toMatchObject({ isCancelled: true, isException, seqNumber: (bens[1].seqNumber ?? 0) + 1 });
      expect((await ben.updates())[1]).toMatchObject({
        type: 'EUpdateCancel',
        isException,
        eventId: after[1].eventId,
        seqNumber: after[1].seqNumber,
      });

      // Clearing away what is already cancelled is no answer, so Nora's inbox stays empty. For
      // modifyAllFollowing, modifyAll reaches just the two cancelled days, and one day is left.
      await ben.remove(after[1], isException ? 'modifyThis' : 'modifyAll');
      expect([(await ben.list()).length, await nora.updates()]).toEqual([cancelled.filter((is) => !is).length, []]);
    },
  );

  test('is declined by a guest’s removal, once, and comes back only for another time', async () => {
    const { nora, ben, clara, own, bens } = await series();
    await ben.remove(bens[1], 'modifyThis');
    // Accepting the series afterwards doesn't revive the day that Ben removed: it stays Declined
    // between two accepted ones.
    await respond(ben, bens[0].eventId, 'PartAccepted');
    const [claras] = await clara.list();
    await respond(clara, claras.eventId, 'PartDeclined');
    // Clara has declined already, so her removal sends nothing: the three replies are Ben's
    // removal, Ben's acceptance and Clara's refusal.
    await clara.remove(claras, 'modifyMasterEvent');
    expect((await nora.list()).map(answers)).toEqual(['Accepted,Declined', 'Declined,Declined', 'Accepted,Declined']);
    expect(await types(nora)).toEqual(['Reply', 'Reply', 'Reply']);

    // A new summary reaches the copies but brings back nothing that was declined. The new time for
    // the second day does, and Clara then gets that day without the rest of the series.
    await nora.set(own[0], 'modifyAll', { summary: 'Renamed' });
    expect([await ben.starts(), await clara.starts()]).toEqual([['0303 09:00', '0305 09:00'], []]);
    await nora.set(own[1], 'modifyThis', { start: at('0304 09:30') });
    expect([await ben.starts(), await clara.starts()]).toEqual([
      ['0303 09:00', '0304 09:30', '0305 09:00'],
      ['0304 09:30'],
    ]);
  });

  test('that is split is split for its guests, and a guest of one occurrence gets only that', async () => {
    const { nora, ben, own } = await series();
    const [luca, mei] = await Promise.all(['luca.ferri', 'mei.tanaka'].map(open));
    // The first and the third day become exceptions with guests of their own, Luca on one and Mei
    // on the other, before the series is split at the second.
    await nora.set(own[0], 'modifyThis', invite('ben.ortiz', 'luca.ferri'));
    await nora.set(own[2], 'modifyThis', { location: 'Quay', ...invite('ben.ortiz', 'mei.tanaka') });
    // Moving the rest by half an hour takes the exception on the 5th along, so Mei sees 09:30
    // although her day was never changed by itself.
    await nora.set(own[1], 'modifyAllFollowing', { start: at('0304 09:30') });
    expect(await Promise.all([ben, luca, mei].map((calendar) => calendar.starts()))).toEqual([
      ['0303 09:00', '0304 09:30', '0305 09:30'],
      ['0303 09:00'],
      ['0305 09:30'],
    ]);
    // the update of the third day has gone with its occurrence
    expect((await ben.updates()).map(({ start, isObsolete }) => [short(start), isObsolete])).toEqual([
      ['0303 09:00', false],
      ['0303 09:00', false],
      ['0304 09:30', false],
    ]);
  });

  test('can get a proposal for another time, which the organizer’s move ends', async () => {
    const { nora, eventId, own } = await series({ rule: { isSet: false } });
    // The proposal comes in through `side` rather than through a call of Ben's client, and must
    // still reach both Nora's inbox and the attendee in her event.
    await side('propose', {
      event: eventId,
      attendee: 'ben.ortiz',
      start: at('0303 14:00'),
      end: at('0303 15:00'),
      comment: 'Later?',
    });
    const proposed = { partStatus: 'PartTentative', proposedStartTime: '20310303T140000+0100' };
    expect(await nora.updates()).toMatchObject([{ description: 'Later?', attendee: proposed }]);
    expect((await nora.list())[0].attendees?.[1]).toMatchObject(proposed);
    // Once the meeting has a new time the proposal is settled, and the record lacks the property
    // altogether instead of holding an empty one.
    await nora.set(own[0], 'modifyThis', { start: at('0303 14:00'), end: at('0303 15:00') });
    expect((await nora.list())[0].attendees?.[1]).not.toHaveProperty('proposedStartTime');
  });
});

describe('rooms', () => {
  test('accept when free and decline when not, under a watermark that is not the organizer’s', async () => {
    const nora = await open('empty');
    const booked = async () =>
      (await nora.list('0101', '1231', calendarOf('room-harbour'))).map(({ start }) => short(start));
    // The key is fetched before the event is created, so that the later Changes.get reports both
    // Nora's own write and what the room's answer caused.
    const { syncKey } = await nora.client.call('Changes.getSyncKey', {});
    const events = [{ start: at('0304 09:00'), end: at('0304 10:00'), ...invite('room-harbour') }];
    const [{ id, watermark }] = (await nora.client.call('Events.create', { events })).result;
    const { list } = await nora.client.call('Changes.get', { lastSyncKey: syncKey, timeout: 0 });
    // Leaves out the notices of Nora's own write. The room's answer changes her event and adds to
    // her inbox, and her client must be able to tell that from an echo.
    const others = list.filter((notice) => notice.watermark !== watermark);
    expect(others).toContainEqual(expect.objectContaining({ type: 'chtModified', itemId: id }));
    expect(others).toContainEqual(expect.objectContaining({ type: 'chtCreated', itemType: 'itCalendarInbox' }));

    // The second day, 09:30 to 10:30 on the 4th, overlaps the booking from 09:00 to 10:00. That
    // one collision makes the room decline the series, whose free first day isn't booked either.
    await nora.create('0303 09:30', '0303 10:30', { ...invite('room-harbour'), rule: rule('Daily', {}, '0304') });
    // The list is ordered by start, so the series on the 3rd comes before the event that was
    // created first.
    const [colliding, first] = await nora.list();
    expect([answers(first), answers(colliding), await booked()]).toEqual(['Accepted', 'Declined', ['0304 09:00']]);

    // With the new start, the day on the 4th begins just as the other booking ends. Removing that
    // booking then takes it out of the room's calendar instead of leaving it there as cancelled.
    await nora.set(colliding, 'modifyAll', { start: at('0303 10:00') });
    await nora.remove(first, 'modifyThis');
    expect([(await nora.list()).map(answers), await booked()]).toEqual([
      ['Accepted', 'Accepted'],
      ['0303 10:00', '0304 10:00'],
    ]);
  });

  test('are listed by type and name', async () => {
    const { client } = await open('empty');
    const query = { conditions: [{ fieldName: 'type', value: 'ResourceRoom' }], orderBy: [{ columnName: 'name' }] };
    const { list } = await client.call('Contacts.getResources', { query });
    expect(list.map(({ name }) => name).join()).toBe('Greenhouse,Harbour,Lighthouse,Quiet room,Quiet room,Workshop');
  });
});

test('a delegate invites and reads updates in the owner’s name; write access alone is not enough', async () => {
  const [anna, ben, clara] = await Promise.all(['anna.berg', 'ben.ortiz', 'clara.novak'].map(open));
  await anna.create('0303 09:00', '0303 10:00', { folderId: ben.id, ...invite('clara.novak') });
  expect(await clara.updates()).toMatchObject([{ attendee: { displayName: 'Ben Ortiz' } }]);
  // Ben can write to this calendar, but inviting from it would speak for Anna, which is refused
  // with 1004.
  await expect(
    ben.create('0303 09:00', '0303 10:00', { folderId: calendarOf('anna.berg', 'shared'), ...invite('clara.novak') }),
  ).rejects.toThrow('1004');

  const mailboxIds = ['ben.ortiz', 'clara.novak'].map((user) => `tavrostorage://mailbox/north.example/${user}`);
  const shared = await anna.client.call('Events.getSharedEventUpdateList', { mailboxIds });
  // Clara's mailbox fails by itself, under its index in the input, and Ben's updates are still
  // returned.
  expect(shared).toMatchObject({ eventUpdates: [{ eventFolderId: ben.id }], errors: [{ inputIndex: 1, code: 1004 }] });
  const ids = [shared.eventUpdates[0].id ?? '', (await clara.updates())[0].id ?? ''];
  expect((await anna.client.call('Events.removeEventUpdates', { ids })).errors).toMatchObject([
    { inputIndex: 1, code: 1002 },
  ]);
  // The delegate removed the update from Ben's inbox itself, so he can't fetch it any more either.
  expect((await ben.client.call('Events.getEventUpdates', { ids: [ids[0]] })).errors).toMatchObject([{ code: 1002 }]);
});

test('availability needs no right, counts private and open events, and is clipped to the range', async () => {
  const { nora, ben, own } = await series();
  await nora.remove(own[2], 'modifyThis');
  await ben.create('0304 12:00', '0304 13:00', { isPrivate: true });
  await ben.create('0304 14:00', '0304 15:00', { freeBusy: 'Free' });
  // The end date of an all-day event is included: the 5th to the 5th lasts until midnight at the
  // start of the 6th.
  await ben.create('0305', '0305', { isAllDay: true, freeBusy: 'OutOfOffice' });
  const userAddresses = ['nobody@south.example', 'Ben.Ortiz@North.example', 'a.berg@north.example'];
  // The range begins in the middle of the meeting, so 09:00 to 10:00 is reported as 09:30 to
  // 10:00. The event marked Free doesn't appear at all.
  const { list } = await nora.client.call('FreeBusy.get', { userAddresses, start: at('0304 09:30'), end: at('0307') });
  expect(list.map((one) => one.map(({ status, start, end }) => `${status} ${short(start)} ${short(end)}`))).toEqual([
    ['NotAvailable 0304 09:30 0307 00:00'],
    ['Tentative 0304 09:30 0304 10:00', 'Busy 0304 12:00 0304 13:00', 'OutOfOffice 0305 00:00 0306 00:00'],
    [],
  ]);
});

test('the seed’s updates name events that exist, and its invitations can be answered', async () => {
  const [anna, ben] = await Promise.all(['anna.berg', 'ben.ortiz'].map(open));
  const { eventUpdates } = await anna.client.call('Events.getEventUpdateList', {});
  // `|| []` drops updates that carry no occurrence id. Of the ten updates, nine lead to an
  // occurrence.
  const ids = eventUpdates.flatMap(({ occurrenceId }) => occurrenceId || []);
  expect([eventUpdates.length, (await anna.client.call('Occurrences.getById', { ids })).result.length]).toEqual([
    10, 9,
  ]);
  // The last update is Ben's invitation to "Door handles", so the reply must be the newest entry
  // in his inbox.
  await respond(anna, eventUpdates.at(-1)?.eventId, 'PartAccepted');
  const replies = (await ben.client.call('Events.getEventUpdateList', {})).eventUpdates;
  expect(replies.at(-1)).toMatchObject({ type: 'EUpdateReply', summary: 'Door handles', isObsolete: false });
});
