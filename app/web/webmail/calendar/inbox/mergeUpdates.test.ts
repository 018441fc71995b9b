/*
 * Checks the merging of updates and the texts made from the result, without a server. Updates
 * built by hand go through mergeUpdates at a fixed time; most tests then wrap the first merged one
 * in an InboxEntry and read its fields or texts.
 */
import { expect, test } from 'vitest';
import type * as api from '../../api/api.ts';
import { InboxEntry } from './InboxEntry.ts';
import { commentText, notificationTitle, proposedTimeText, summaryText } from './inboxTexts.ts';
import { mergeUpdates, type Update } from './mergeUpdates.ts';

/**
 * Months count from 0, so this is 10 March 2031, noon.
 */
const NOW = new Date(2031, 2, 10, 12);

/**
 * The defaults give all updates the same occurrence, calendar and delivery time, so they merge
 * into one entry unless a test sets them apart.
 */
const update = (id: string, more: api.EventUpdate = {}): Update => ({
  id,
  occurrenceId: 'one',
  eventFolderId: 'anna',
  type: 'EUpdateRequest',
  seqNumber: 0,
  deliveryTime: '20310301T100000',
  actions: [],
  ...more,
});
const reply = (id: string, emailAddress: string, partStatus: api.PartStatus, description = '') =>
  update(id, { type: 'EUpdateReply', attendee: { emailAddress, partStatus }, description });
/**
 * Takes the first group only, so at least one update must not be obsolete.
 */
const entryOf = (...updates: Update[]) => new InboxEntry(mergeUpdates(updates, NOW).merged[0]);

test('an entry is its highest revision and latest delivery, with the ids and changes of all', () => {
  const merged = entryOf(
    update('late', {
      seqNumber: 1,
      deliveryTime: '20310301T100030',
      actions: ['EActionChangedSummary'],
      summary: 'New',
    }),
    update('moved', { seqNumber: 1, actions: ['EActionChangedLocation'], location: 'Yard' }),
    update('first', { deliveryTime: '20310302T100000', actions: ['EActionCreate'], summary: 'Old', location: 'Hall' }),
  ).update;
  // The revision counts before the delivery: 'first' was delivered a day later, but its
  // `seqNumber` 0 puts it lowest. 'late' follows 'moved' by 30 seconds and is the base. It has no
  // location, so 'Yard' comes from 'moved', whose action marks the location as changed.
  expect(merged).toMatchObject({ id: 'late', mailIds: ['first', 'moved', 'late'], summary: 'New', location: 'Yard' });
});

test('exceptions and other calendars have entries of their own, the latest first; what concerns nothing is obsolete', () => {
  const { merged, obsoleteIds } = mergeUpdates(
    [
      update('series', { totalEnd: '' }),
      update('exception', { isException: true, deliveryTime: '20310303T100000' }),
      update('ben', { eventFolderId: 'ben', deliveryTime: '20310302T100000', totalEnd: '20310310T120100' }),
      update('nameless', { occurrenceId: '' }),
      update('ended', { occurrenceId: 'two', totalEnd: '20310310T115900' }),
      update('earlier', { occurrenceId: 'three' }),
      update('marked', { occurrenceId: 'three', seqNumber: 1, isObsolete: true }),
    ],
    NOW,
  );
  // By delivery: 3, 2 and 1 March. 'ben' ends one minute after NOW and stays, while 'ended' is
  // over by one minute.
  expect(merged.map(({ id }) => id)).toEqual(['exception', 'ben', 'series']);
  // 'nameless' comes first because it is sorted out before the groups are merged. 'earlier' goes
  // along with 'marked', whose higher revision makes the whole group obsolete.
  expect(obsoleteIds).toEqual(['nameless', 'ended', 'earlier', 'marked']);
});

test("replies list each attendee's last answer, the best first, and the event's description is no comment", () => {
  const entry = entryOf(
    reply('1', 'ben', 'PartAccepted', 'Gladly'),
    reply('2', 'eva', 'PartTentative', ' Agenda '),
    reply('3', 'ben', 'PartDeclined', 'Sorry'),
    reply('4', 'tom', 'PartAccepted'),
  );
  entry.event = { description: 'Agenda' };
  const rows = entry.update.attendees.map((one) => `${one.emailAddress} ${one.partStatus} ${commentText(entry, one)}`);
  // Ben's second answer replaces his first, comment included, and moves him behind Eva. Her
  // comment equals the event's description once trimmed, so it is left out.
  expect(rows).toEqual(['tom PartAccepted ', 'eva PartTentative ', 'ben PartDeclined Sorry']);
});

// The prefix has to stay in the first row, which is no cancellation, and in the last, where it
// isn't at the start.
test.each<[api.EventUpdate, string, string]>([
  [{ actions: ['EActionCreate'], summary: 'Cancelled: trains' }, 'New event from ben@x', 'Cancelled: trains'],
  [{ actions: ['EActionChangedTime'], summary: 'Talk' }, 'Event modified by ben@x', 'Talk'],
  [{ type: 'EUpdateCancel', summary: 'Cancelled: Talk' }, 'Event cancelled by ben@x', 'Talk'],
  [{ type: 'EUpdateCancel', summary: 'Trains, Cancelled: all' }, 'Event cancelled by ben@x', 'Trains, Cancelled: all'],
])('%j is told as "%s"', (values, title, summary) => {
  const entry = entryOf(update('1', { attendee: { emailAddress: 'ben@x', displayName: '' }, ...values }));
  expect([notificationTitle(entry), summaryText(entry)]).toEqual([title, summary]);
});

test('a time proposed for another year is named whole', () => {
  const attendee = { proposedStartTime: '20991231T230000', proposedEndTime: '21000101T003000' };
  // The end falls in yet another year, and each side has to name its own.
  expect(proposedTimeText(entryOf(update('1', { attendee })))).toMatch(/2099 11:00 PM - .*2100 12:30 AM$/);
});
