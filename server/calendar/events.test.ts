/*
 * Checks calendars from the client's side: reading ranges, writing events and series, and
 * searching. The tests open a user's calendar, create events through it and compare what is read
 * back, mostly as short month-and-day stamps in 2031. Many take a list first and then use its
 * entries to name the occurrences they change, so the order of steps matters and an entry may be
 * out of date on purpose.
 */
import { describe, expect, test } from 'vitest';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { at, calendarOf, rule, short, type TestCalendar, useCalendars } from './testCalendar.ts';

const { open } = useCalendars();
/**
 * Monday to Friday, as 1 stands for Monday in `byDay`.
 */
const WORKDAYS = [1, 2, 3, 4, 5];

const moveTo = (start: string, end: string) => ({ start: at(start), end: at(end), isAllDay: false });
/**
 * Changes the setting for the same client, so its later lists come back in the new zone.
 */
const inZone = (calendar: TestCalendar, timeZone: string) =>
  calendar.client.call('Session.setSettings', { settings: { webmail: { timeZone } } });

describe('reading a range', () => {
  test('gives what overlaps it, an all-day event to the end of its last day', async () => {
    const nora = await open('empty');
    const events: [string, string, string, boolean?][] = [
      ['ends at its start', '0309 22:00', '0310 00:00'],
      ['crosses its start', '0309 22:00', '0310 02:00'],
      ['covers it', '0101 00:00', '1231 00:00'],
      ['no length at its start', '0310 00:00', '0310 00:00'],
      ['starts at its end', '0311 00:00', '0311 01:00'],
      ['last day', '0308', '0310', true],
      ['day before', '0309', '0309', true],
    ];
    for (const [summary, start, end, isAllDay] of events) await nora.create(start, end, { summary, isAllDay });
    // The range is one day, 10 March. Touching it at midnight is not enough, but an event without
    // length at its start counts. The all-day event up to 0310 still covers that day, while the
    // one of 0309 is over. Results are ordered by start, which puts the event from January first.
    expect((await nora.list('0310', '0311')).map(({ summary }) => summary)).toEqual([
      'covers it',
      'last day',
      'crosses its start',
      'no length at its start',
    ]);
  });

  // The rows cover where a rule and its start disagree or leave something open. A weekly rule for
  // Monday and Friday from Wednesday 0101 begins on Friday 0103, so the start itself is no
  // occurrence. A day listed twice counts once. A monthly rule from the 31st skips shorter months
  // instead of moving to their last day, which takes -1. A yearly rule with a month day but no
  // month stays in the month of its start.
  test.each([
    ['0103', rule('Daily', { byDay: WORKDAYS }, '0107'), '0103 0106 0107'],
    ['0101', rule('Daily', { byInterval: 3 }, '0107'), '0101 0104 0107'],
    ['0101', rule('Weekly', { byDay: [1, 5] }, '0110'), '0103 0106 0110'],
    ['0107', rule('Weekly', { byDay: [2, 2], byInterval: 2 }, '0204'), '0107 0121 0204'],
    ['0109', rule('Monthly', { byDay: [4], byPosition: [2] }, '0331'), '0109 0213 0313'],
    ['0131', rule('Monthly', { byDay: [0, 1, 2, 3, 4, 5, 6], byPosition: [-1] }, '0331'), '0131 0228 0331'],
    ['0401', rule('Monthly', { byDay: WORKDAYS, byPosition: [-1] }, '0531'), '0430 0530'],
    ['0131', rule('Monthly', { byMonthDay: [-1] }, '0228'), '0131 0228'],
    ['0131', rule('Monthly', {}, '0531'), '0131 0331 0531'],
    ['0115', rule('Monthly', { byMonthDay: [15], byInterval: 3 }), '0115 0415 0715 1015'],
    ['0107', rule('Monthly', { byDay: [2], byPosition: [1, 3] }, '0210'), '0107 0121 0204'],
    ['0205', rule('Yearly', { byMonth: [2, 10] }), '0205 1005'],
    ['0205', rule('Yearly', { byMonthDay: [5] }), '0205'],
  ])('a series from %s repeats by %j', async (day, repeat, days) => {
    const nora = await open('empty');
    await nora.create(`${day} 09:00`, `${day} 10:00`, { rule: repeat });
    // The last day of a rule is included, as 0107 is in the first two rows. Rows without one still
    // give a finite list, because `starts` reads a limited range.
    expect(await nora.starts()).toEqual(days.split(' ').map((one) => `${one} 09:00`));
  });

  test('a series keeps its maker’s wall clock, also in a skipped hour; all-day events are dates everywhere', async () => {
    const nora = await open('empty');
    // Clocks in Oslo go forward on 30 March, so 02:30 doesn't exist that day. That occurrence
    // moves to 03:30, and the next is back at 02:30.
    await nora.create('0329 02:30', '0329 03:00', { rule: rule('Daily', {}, '0331') });
    await nora.create('0401', '0402', { isAllDay: true });
    const times = async () => (await nora.list()).map(({ start, end }) => `${short(start)} ${short(end)}`);
    expect(await times()).toEqual([
      '0329 02:30 0329 03:00',
      '0330 03:30 0330 04:00',
      '0331 02:30 0331 03:00',
      '0401 00:00 0402 00:00',
    ]);
    await inZone(nora, 'America/Los_Angeles');
    // The first two occurrences are both at 01:30 UTC and so share a clock time here, while the
    // third is at 00:30 UTC and comes an hour earlier. The all-day event keeps its dates.
    expect(await times()).toEqual([
      '0328 18:30 0328 19:00',
      '0329 18:30 0329 19:00',
      '0330 17:30 0330 18:00',
      '0401 00:00 0402 00:00',
    ]);
  });

  test('a series from 1601 and an event of 400 years are found like any other', async () => {
    const nora = await open('empty');
    // The full stamps override the empty arguments, as years this far off can't be written in the
    // short form.
    await nora.create('', '', { start: '16010101T090000', end: '16010101T100000', rule: rule('Daily') });
    await nora.create('', '', { start: '18000101T000000', end: '22000101T000000', isAllDay: true });
    // The first hit is the event from 1800, whose stamp is shortened to 0101 without its year. The
    // series adds 1 and 2 June, but not 3 June, where the range ends.
    expect(await nora.starts('0601', '0603')).toEqual(['0101 00:00', '0601 09:00', '0602 09:00']);
  });
});

describe('writing', () => {
  /** Mondays from 3 to 31 March, at nine. */
  async function mondays(more: ApiRecord<'Event'> = {}) {
    const nora = await open('empty');
    const eventId = await nora.create('0303 09:00', '0303 10:00', {
      rule: rule('Weekly', { byDay: [1] }, '0331'),
      ...more,
    });
    // Read before any change: `all[0]` to `all[4]` are 3, 10, 17, 24 and 31 March, and the tests
    // below pick occurrences by these positions.
    return { nora, eventId, all: await nora.list() };
  }

  // Each row overrides part of a valid event on 3 March from 09:00 to 10:00. 30 February passes
  // the range checks for months and days one by one, so it is refused because no date ever fits.
  // The series that overlaps itself lasts more than a day but repeats daily.
  test.each<[string, ApiRecord<'Event'>, number]>([
    ['an unknown frequency', { rule: rule('Hourly') }, 1003],
    ['an interval of 0', { rule: rule('Daily', { byInterval: 0 }) }, 1003],
    ['a rule that ends before the start', { rule: rule('Daily', {}, '0101') }, 1003],
    ['a rule for 30 February', { rule: rule('Monthly', { byMonth: [2], byMonthDay: [30] }) }, 1003],
    ['a series that overlaps itself', { end: at('0305'), rule: rule('Daily') }, 1003],
    ['an end before the start', { end: at('0302') }, 1003],
    ['a start that is no date', { start: 'soon' }, 1003],
    ['a read-only calendar', { folderId: calendarOf('room-harbour') }, 1004],
    ['a calendar that is gone', { folderId: calendarOf('empty', 'gone') }, 4104],
    ['an upload that is gone', { attachments: [{ id: 'f00d' }] }, 1002],
  ])('refuses %s', async (_, more, code) => {
    const nora = await open('empty');
    await expect(nora.create('0303 09:00', '0303 10:00', more)).rejects.toThrow(String(code));
    // A refused call must leave nothing behind, not even an event without the faulty part.
    expect(await nora.list()).toEqual([]);
  });

  test('an exception keeps its id and is found where it lies; the event’s id gives an occurrence that is none', async () => {
    const { nora, eventId, all } = await mondays();
    // A result without an id means that the occurrence is still known by its old one.
    expect(await nora.set(all[0], 'modifyThis', moveTo('0501 12:00', '0501 13:00'))).not.toHaveProperty('id');
    expect(await nora.list('0501', '0502')).toMatchObject([{ id: all[0].id, isException: true, summary: 'Test' }]);
    // The exception still holds the place of 3 March in the series, so the rule must not fill that
    // day again.
    expect(await nora.list('0303', '0304')).toEqual([]);
    const { result } = await nora.client.call('Occurrences.getById', { ids: [eventId] });
    // 3 March is an exception by now, so the event's id leads to 10 March, the first regular
    // occurrence.
    expect(result).toMatchObject([{ id: all[1].id, eventId, isException: false }]);
  });

  test('a new start for all shifts the series with its weekday, end, exceptions and deletions', async () => {
    const { nora, all } = await mondays();
    await nora.set(all[1], 'modifyThis', { ...moveTo('0310 14:00', '0310 15:00'), location: 'Quay' });
    await nora.remove(all[3], 'modifyThis');
    // Moving 17 March 09:00 to 18 March 10:00 shifts the series by a day and an hour and makes it
    // two hours long. The exception goes from 10 March 14:00 to 11 March 15:00 and takes on the
    // new length and summary, but keeps its location. The deleted 24 March becomes 25 March and
    // stays away, and the last day moves to 1 April.
    const { id } = await nora.set(all[2], 'modifyAll', { ...moveTo('0318 10:00', '0318 12:00'), summary: 'New' });
    const after = await nora.list();
    expect(
      after.map(({ start, end, summary, location }) => [short(start), short(end), summary, location].join()),
    ).toEqual([
      '0304 10:00,0304 12:00,New,',
      '0311 15:00,0311 17:00,New,Quay',
      '0318 10:00,0318 12:00,New,',
      '0401 10:00,0401 12:00,New,',
    ]);
    // The returned id names the edited occurrence in its new place, not the first of the series.
    expect(id).toBe(after[2].id);
  });

  test('a series of weekdays stays one when it is moved, with its exceptions and deletions', async () => {
    const nora = await open('empty');
    await nora.create('0303 09:00', '0303 10:00', { rule: rule('Daily', { byDay: WORKDAYS }, '0314') });
    const all = await nora.list();
    await nora.set(all[4], 'modifyThis', { location: 'Quay' });
    await nora.remove(all[5], 'modifyThis');
    // Wednesday 5 March becomes Thursday 6 March. Adding a day to the exception on Friday 7 March
    // would put it on a Saturday, outside the rule, so it stays on the 7th, and the deletion stays
    // on Monday the 10th.
    await nora.set(all[2], 'modifyAllFollowing', moveTo('0306 11:00', '0306 12:00'));
    const after = await nora.list();
    expect(after.map(({ start, location }) => `${short(start)} ${location}`.trim())).toEqual([
      '0303 09:00',
      '0304 09:00',
      '0306 11:00',
      '0307 11:00 Quay',
      ...['0311 11:00', '0312 11:00', '0313 11:00', '0314 11:00'],
    ]);
  });

  test('exceptions and deletions follow a series also where its days have other distances in each month', async () => {
    const nora = await open('empty');
    await nora.create('0311 09:00', '0311 10:00', { rule: rule('Monthly', { byDay: [2], byPosition: [2] }, '0731') });
    const all = await nora.list();
    await nora.set(all[1], 'modifyThis', { location: 'Quay' });
    await nora.remove(all[2], 'modifyThis');
    // The second Tuesday becomes the third Wednesday. The exception follows from 8 to 16 April,
    // and the deletion from 13 to 21 May, which is why May is absent below.
    await nora.set(all[0], 'modifyAllFollowing', moveTo('0319 09:00', '0319 10:00'));
    expect((await nora.list()).map(({ start, location }) => `${short(start)} ${location}`.trim())).toEqual([
      '0319 09:00',
      '0416 09:00 Quay',
      '0618 09:00',
      '0716 09:00',
    ]);
  });

  test('a change of all following splits the series and hands later exceptions and deletions over', async () => {
    const { nora, eventId, all } = await mondays();
    await nora.set(all[4], 'modifyThis', { location: 'Quay' });
    await nora.remove(all[3], 'modifyThis');
    const { id } = await nora.set(all[2], 'modifyAllFollowing', moveTo('0317 11:00', '0317 12:00'));
    const after = await nora.list();
    // The two occurrences before the split keep the event's id, and the rest belong to a new
    // event. The exception of 31 March goes along and takes the new hour, while the deleted 24
    // March stays deleted.
    expect(after.map((one) => [short(one.start), one.eventId === eventId, one.location].join())).toEqual([
      '0303 09:00,true,',
      '0310 09:00,true,',
      '0317 11:00,false,',
      '0331 11:00,false,Quay',
    ]);
    expect(id).toBe(after[2].id);

    // from the first occurrence on, "following" is "all"
    expect(await nora.set(all[0], 'modifyAllFollowing', { summary: 'Same series' })).not.toHaveProperty('id');
    // Takes both series apart from different ends: the new one loses its last occurrence and then
    // its only other one, and the old one goes as a whole from its first.
    await nora.remove(after[3], 'modifyAllFollowing');
    await nora.remove(after[2], 'modifyThis');
    await nora.remove(all[0], 'modifyAllFollowing');
    const { list } = await nora.client.call('Folders.get', {});
    // A series without any occurrence left must not remain stored, so the folder counts nothing.
    expect(list.find((folder) => folder.id === nora.id)?.messageCount).toBe(0);
  });

  test('an event that gets or loses its rule, or an occurrence in another calendar, has another id', async () => {
    const nora = await open('empty');
    await nora.create('0303 09:00', '0303 10:00');
    const [single] = await nora.list();
    const repeated = await nora.set(single, 'modifyAll', { rule: rule('Daily', {}, '0305') });
    // The id taken before the rule was added names a single event, so it no longer finds anything.
    await expect(nora.set(single, 'modifyThis', { summary: 'Late' })).rejects.toThrow('1002');

    const folders = [{ parentId: '', name: 'Other', type: 'FCalendar' as const }];
    const [{ id: folderId }] = (await nora.client.call('Folders.create', { folders })).result;
    // Moving one occurrence to another calendar takes it out of the series and makes it a single
    // event there.
    const { id } = await nora.set(repeated, 'modifyThis', { folderId });
    expect(await nora.list('0101', '1231', folderId)).toMatchObject([{ id, isRecurrent: false, start: single.start }]);

    // The series now has 4 and 5 March left. Taking the rule away at the second one leaves a
    // single event on that day, with the same id as before it was repeated.
    const plain = await nora.set((await nora.list())[1], 'modifyAll', { rule: { isSet: false } });
    expect([plain.id, await nora.starts()]).toEqual([single.id, ['0305 09:00']]);
  });

  test('a reminder at a fixed date moves with each occurrence of a series, and stays when one is moved', async () => {
    const { nora, all } = await mondays({
      reminder: { isSet: true, type: 'ReminderAbsolute', date: at('0302 18:00') },
    });
    await nora.set(all[1], 'modifyThis', moveTo('0312 09:00', '0312 10:00'));
    const dates = (await nora.list()).map(({ reminder }) => short(reminder?.date));
    // The date lies 15 hours before the first start, so the others get theirs a week apart. The
    // second keeps 9 March 18:00 although it now starts on 12 March, 63 hours later.
    expect(dates.slice(0, 3)).toEqual(['0302 18:00', '0309 18:00', '0316 18:00']);
  });

  test('files and descriptions: an upload becomes a stored file of each occurrence, and the text follows the HTML', async () => {
    const { nora, all } = await mondays();
    const { fileUpload } = await nora.client.upload('attachment-upload', 'a.txt', 'text/plain', Buffer.from('plan'));
    // Makes the first occurrence an exception before the change for all, so that the checks below,
    // which read this very occurrence, show that the change reaches exceptions too.
    await nora.set(all[0], 'modifyThis', { location: 'Quay' });
    await nora.set(all[1], 'modifyAll', {
      attachments: [{ id: fileUpload.id }],
      descriptionHtml: '<p>A &amp; <b>B</b></p><p>C</p>',
    });
    const [{ attachments = [], description, id = '' }] = await nora.list();
    expect([description, attachments[0].id === fileUpload.id]).toEqual(['A & B\nC', false]);
    expect(await (await nora.client.fetch(attachments[0].url ?? '')).text()).toBe('plan');

    // An unescaped # would begin a URL fragment, which is not sent to the server, and the path
    // would lose the part that names the occurrence.
    const path = id.replace('tavrostorage://', '').replace('#', '%23');
    const source = await nora.client.fetch(`/webmail/api/download/source/${path}`);
    const lines = (await source.text()).split('\r\n');
    // The last day ends at 23:59:59 in Oslo, which is 21:59:59 UTC in summer time.
    expect(lines).toContain('RRULE:FREQ=WEEKLY;INTERVAL=1;WKST=MO;BYDAY=MO;UNTIL=20310331T215959Z');
    expect(lines).toContain('RECURRENCE-ID;TZID=Europe/Oslo:20310303T090000');
    // The doubled backslash stands for one in the source, where a line break in a text is written
    // as a backslash and an n.
    expect(lines).toContain('DESCRIPTION:A & B\\nC');
  });
});

describe('searching', () => {
  const search = async ({ client }: TestCalendar, folderId: string, ...words: string[]) => {
    // The search time divides coming from past hits. Every word is a condition of its own, and all
    // of them have to match.
    const conditions = [
      { fieldName: 'searchTime', value: at('0312') },
      ...words.map((value) => ({ fieldName: 'QUICKSEARCH', value })),
    ];
    const { list, totalItems } = await client.call('Occurrences.get', {
      folderIds: [folderId],
      query: { conditions, limit: 10 },
    });
    return [totalItems, ...list.map(({ start }) => short(start))];
  };

  test('a series is one hit and each exception another; the coming first, then the past', async () => {
    const nora = await open('empty');
    await nora.create('0303 09:00', '0303 10:00', { summary: 'Façade', location: 'Quay', rule: rule('Weekly') });
    await nora.create('0101 09:00', '0101 10:00', {
      summary: 'FACADE',
      description: 'quay',
      rule: rule('Daily', {}, '0105'),
    });
    await nora.create('0401 09:00', '0401 10:00', { summary: 'Facade' });
    const [first, , third] = await nora.list('0301');
    // Labels the occurrences of 3 and 17 March, which turns both into exceptions and so into hits
    // of their own.
    for (const one of [first, third]) await nora.set(one, 'modifyThis', { label: 'Important' });
    // Words match without regard to accents or letter case, in the summary, location or
    // description. Seen from 12 March, the exception of the 17th comes first. The weekly series is
    // shown by the 24th, its next occurrence that is no exception. The past follows with the
    // latest first, and the January series is shown by its last day. The event of 1 April lacks
    // the second word.
    expect(await search(nora, nora.id, 'facade', 'QUAY')).toEqual([
      4,
      '0317 09:00',
      '0324 09:00',
      '0303 09:00',
      '0105 09:00',
    ]);
    await expect(search(nora, calendarOf('empty', 'gone'), '')).rejects.toMatchObject({ code: 1002 });
  });

  test('of a private event others get times only: no text, hit, file or source, and they can’t change it', async () => {
    const [ben, anna] = [await open('ben.ortiz'), await open('anna.berg')];
    const { fileUpload } = await ben.client.upload('attachment-upload', 'secret.txt', 'text/plain', Buffer.from('x'));
    const attendees = [{ emailAddress: 'secret@south.example' }];
    const secret = {
      summary: 'secret',
      location: 'secret',
      description: 'secret',
      attendees,
      attachments: [{ id: fileUpload.id }],
    };
    // The word is put in each field that could give it away, so one search of the output covers
    // them all.
    const eventId = await ben.create('0303 09:00', '0303 10:00', { ...secret, isPrivate: true });
    const [own] = await ben.list();
    const [seen] = await anna.list('0101', '1231', ben.id);
    expect(seen).toMatchObject({ start: own.start, end: own.end, access: 'EAccessReadOnly', isPrivate: true });
    const source = await anna.client.fetch(`/webmail/api/download/source/${eventId.replace('tavrostorage://', '')}`);
    expect(JSON.stringify(seen) + (await source.text())).not.toContain('secret');
    // The same search finds the event for its owner and nothing for the other user, whose total is
    // 0 as well, so the count doesn't reveal it either.
    expect([await search(ben, ben.id, 'secret'), await search(anna, ben.id, 'secret')]).toEqual([
      [1, '0303 09:00'],
      [0],
    ]);
    // The other user asks with the address from the owner's list, so knowing it is not enough to
    // get the file.
    expect((await anna.client.fetch(own.attachments?.[0].url ?? '')).status).toBe(404);
    await expect(anna.set(seen, 'modifyThis', { isPrivate: false })).rejects.toThrow('1003');
    await expect(anna.remove(seen, 'modifyThis')).rejects.toThrow('1003');
  });
});
