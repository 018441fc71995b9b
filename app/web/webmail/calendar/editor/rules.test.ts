/*
 * Checks the editor's decisions that need no rendered form: what the user may do with an event,
 * whether a save is refused or asked about, which question a change of a series leads to, and how
 * rooms are named. Each table turns the decision into a short string, so a row reads as a sentence
 * and a failure shows the whole result. The calendars, attendees and rules at the top of each
 * group are shared by its rows.
 */
import { expect, test, vi } from 'vitest';
import type * as api from '../../api/api.ts';
import { Folder, type FolderValues } from '../../common/folders/data/Folder.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import type { CalendarNode } from '../folders/CalendarNode.ts';
import { objectionTo, type Placement } from './calendarChecks.ts';
import { buttonsOf, rightsOf } from './form/Rights.ts';
import { withUniqueNames } from './form/rooms.ts';
import { routeOf } from './saveRules.ts';

/**
 * The address doubles as the id, so `own` and `published` are the same calendar but for the flag.
 */
const calendar = (placeType: api.FolderPlaceType, emailAddress: string, more: FolderValues = {}) =>
  new Folder({ id: emailAddress, placeType, emailAddress, ...more });
const CALENDARS = {
  own: calendar('FPlaceMailbox', 'anna@x.org'),
  published: calendar('FPlaceMailbox', 'anna@x.org', { published: true }),
  delegated: calendar('FPlacePeople', 'boss@x.org', { isDelegated: true }),
  shared: calendar('FPlacePeople', 'ben@x.org'),
  public: calendar('FPlacePublic', '#public@x.org'),
  room: calendar('FPlaceLocations', 'room@x.org', { isDelegated: true }),
};
type Calendar = keyof typeof CALENDARS;

/**
 * An event to which the calendar's owner is invited. The address has to match the calendar's for
 * the answer to count as the owner's.
 */
const invited = (emailAddress: string, partStatus: api.PartStatus): api.Occurrence => ({
  access: 'EAccessInvitee',
  attendees: [{ emailAddress, partStatus }],
});
/**
 * A meeting that the calendar's owner holds, as there is no invitee's access; one guest makes it a
 * meeting.
 */
const MEETING: api.Occurrence = { attendees: [{ emailAddress: 'tove@x.org', role: 'RoleRequiredAttendee' }] };

test.each<[string, Calendar, api.Occurrence, string]>([
  ['an own meeting', 'own', MEETING, 'editable Save Cancel Delete'],
  ['a delegated meeting', 'delegated', MEETING, 'editable Save Cancel Delete'],
  ['a public meeting', 'public', MEETING, 'editable Save Cancel Delete'],
  ["a colleague's event", 'shared', {}, 'editable Save Cancel Delete'],
  ["a colleague's meeting", 'shared', MEETING, 'readonly'],
  ['a published event', 'published', {}, 'readonly'],
  ['a read-only event', 'shared', { access: 'EAccessReadOnly' }, 'readonly'],
  ['an open invitation', 'own', invited('anna@x.org', 'PartNotResponded'), 'partial Respond'],
  ["the boss's open invitation", 'delegated', invited('Boss@x.org', 'PartNotResponded'), 'partial Respond'],
  ["a colleague's open invitation", 'shared', invited('ben@x.org', 'PartNotResponded'), 'readonly'],
  ["a room's open invitation", 'room', invited('room@x.org', 'PartNotResponded'), 'readonly'],
  ['an answered invitation', 'own', invited('anna@x.org', 'PartTentative'), 'partial Save Cancel'],
  [
    'a cancelled one',
    'own',
    { ...invited('anna@x.org', 'PartNotResponded'), isCancelled: true },
    'readonly Cancel Delete',
  ],
])('the rights for %s', (_, name, values, expected) => {
  const folder = CALENDARS[name];
  const record = Occurrence.from({ id: 'e', ...values });
  vi.spyOn(record, 't_getFolderRecord').mockReturnValue({ folder } as CalendarNode); // all that is read of it
  const rights = rightsOf(record, false, folder);
  // Printing is taken out because the expected strings don't mention it.
  const { canPrint, ...buttons } = buttonsOf(rights);
  // Cuts the three letters of "can" from the name, so `canSave` becomes "Save". The words come in
  // the order in which `buttonsOf` lists them.
  const shown = Object.entries(buttons).flatMap(([button, isShown]) => (isShown ? button.slice(3) : []));
  expect([rights.mode, ...shown].join(' ')).toBe(expected);
});

/**
 * Only the guests, in the shape of edited values; `REMINDS` can be spread beside it for a meeting
 * with a reminder.
 */
const GUEST = { attendees: MEETING.attendees };
const REMINDS = { reminder: { isSet: true } };

// The columns are the calendar the event comes from, the one it goes to, the edited values, and
// what differs from the usual placement. Without a calendar to come from the event is new, and
// without a pattern the check must pass.
test.each<[string, Calendar | undefined, Calendar, OccurrenceValues, Partial<Placement>, RegExp?]>([
  ['a meeting in an own calendar', undefined, 'own', { ...GUEST, ...REMINDS }, {}],
  ['a meeting for the boss', undefined, 'delegated', { ...GUEST, ...REMINDS }, {}],
  ['a meeting for a colleague', undefined, 'shared', GUEST, {}, /^refused Cannot save event .*rights.* ben@x\.org/],
  ['a meeting for a room', undefined, 'room', GUEST, {}, /^refused Cannot save event You cannot create/],
  ['a public meeting', undefined, 'public', GUEST, {}, /^asked Public Calendars The reminder.*\nInvitation/],
  [
    'a private reminder for a colleague',
    undefined,
    'shared',
    REMINDS,
    { wantsPrivacy: true },
    /^asked People .*\n.*private/,
  ],
  ["a colleague's untouched reminder", 'shared', 'shared', REMINDS, { isReminderNew: false }],
  ['a meeting that changes its owner', 'own', 'delegated', GUEST, { formerAttendeeCount: 1 }, /^refused Cannot move/],
  ['a move to the boss by the menu', 'own', 'delegated', REMINDS, { isByCtxMenu: true }, /^asked People The reminder/],
])('the check of %s', (_, from, to, values, more, expected = /^passed$/) => {
  // `more` is spread last so that a row can override the defaults: no guests before, a new
  // reminder, no wish for privacy.
  const placement = { formerAttendeeCount: 0, isReminderNew: true, wantsPrivacy: false, values, ...more };
  const found = objectionTo({ ...placement, to: CALENDARS[to], from: from && CALENDARS[from] });
  // "asked" is an objection that the user may override, "refused" one that ends the saving. The
  // dot in the patterns doesn't match a line break, so the `\n` in a row proves that two messages
  // are shown on separate lines.
  expect(found ? `${found.canContinue ? 'asked' : 'refused'} ${found.title} ${found.msg}` : 'passed').toMatch(expected);
});

const rule = { isSet: true, frequency: 'Weekly' } as const;

// Stored values, changes and the expected route. Rows with two changes show which goes first: the
// calendar before the rule, and the rule before privacy. A plain event that gets a rule needs no
// question, nor does an exception whose summary changes.
test.each<[api.Occurrence, OccurrenceValues, string]>([
  [{}, { summary: '' }, 'modifyThis'],
  [{}, { rule }, 'modifyAll'],
  [{ rule }, { folderId: 'other', rule }, 'askCalendar'],
  [{ rule }, { rule: { isSet: false }, isPrivate: true }, 'askRule'],
  [{ rule }, { isPrivate: false }, 'askPrivate'],
  [{ rule }, { summary: '' }, 'askScope'],
  [{ rule, isException: true }, { summary: '' }, 'modifyThis'],
  [{ rule, isException: true }, { rule }, 'askRule'],
])('saving %j with %j leads to %s', (values, changes, expected) => {
  expect(routeOf(Occurrence.from({ id: 'e', ...values }), changes)).toBe(expected);
});

test('rooms that share a name go by their addresses', () => {
  // The addresses are numbered by position. Both rooms named "Hall" lose their name, not just the
  // second, while "Attic" is unique and keeps its own.
  const rooms = ['Hall', 'Hall', 'Attic'].map((name, n) => ({ name, address: `${n}@x.org` }));
  expect(withUniqueNames(rooms).map(({ name }) => name)).toEqual(['0@x.org', '1@x.org', 'Attic']);
});
