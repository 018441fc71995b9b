/*
 * Carries out what clients write to calendars: new events, and edits of one occurrence, of an
 * occurrence and those after it, or of a whole event. An edit is read first, then applied to a
 * copy of the content with the pure functions for series, and fitted to the target calendar.
 * Refusals are thrown, so the checks of rights, rule and guests come before the first save. Guests
 * are told last, from the content before and after. A guest's own copy takes a separate path that
 * changes only private matters and tells nobody.
 */
import { ErrorCodeNotPermitted } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Call } from '../api/call.ts';
import { ServerError } from '../api/errors.ts';
import type { Folder } from '../world/folder.ts';
import { asOrganizer } from './attendees.ts';
import { type Edit, editDetails, impossibleRule, readEdit } from './edit.ts';
import {
  type Appointment,
  type Attendee,
  allDetails,
  BLANK_DETAILS,
  type Details,
  type EventContent,
  hasGuests,
  mapDetails,
  newEvent,
  organizerOf,
  type StoredEvent,
} from './event.ts';
import { announce, concernsGuests, hasMoved } from './invitations.ts';
import { saveEvent, updateCopies } from './mailboxes.ts';
import { type Occurrence, occurrenceId } from './occurrences.ts';
import { isHidden } from './record.ts';
import {
  instanceAt,
  isEmpty,
  overlapsItself,
  shiftSeries,
  splitAt,
  withException,
  withoutInstance,
  withoutOrphans,
} from './series.ts';
import { inZone, isSameTime, MINUTE, spanOf } from './times.ts';
import { maySend, readOnlyEvent, writeableCalendar, writeableOccurrence } from './writeRights.ts';

/** Where an occurrence lies after a write. */
type Place = Pick<Occurrence, 'event' | 'key'>;

export function createEvent(call: Call, given: ApiRecord<'Event'>): StoredEvent {
  const calendar = writeableCalendar(call, given.folderId);
  const organizer = organizerIn(call, calendar);
  const { details, times, rule } = readEdit(call, given, organizer);
  if (!times) throw new Error('A new event always has times.');
  const appointment = {
    details: { ...BLANK_DETAILS, attendees: [organizer], ...details },
    times: rule ? inZone(times, call.account.timeZone) : times,
  };
  // With no other source given, only the private flag can change here, so a new event may have
  // guests in any calendar.
  const content = forCalendar(call, calendar, newEvent(newUid(call), appointment, rule ?? undefined));
  needSoundRule(content);
  // Throws if the user may not invite in the owner's name, so it has to come before the event is
  // added.
  const sends = maySend(call, calendar, 'invite', content);
  const event = call.write.add<StoredEvent>(calendar, content);
  if (sends) announce(call.world, { after: content });
  return event;
}

/** @returns the id that the occurrence has afterwards. A refused record changes nothing. */
export function setOccurrence(call: Call, given: ApiRecord<'Occurrence'>): string {
  const named = writeableOccurrence(call, given.id);
  const { event, key } = named;
  const target = given.folderId ? writeableCalendar(call, given.folderId) : event.folder;
  const edit = readEdit(call, given, organizerOf(named.details) ?? organizerIn(call, event.folder), named);
  const scope = given.modification ?? 'modifyThis';
  // A single event has no key, so whatever `modification` says, it is edited as a whole.
  const isOne = key !== undefined && scope === 'modifyThis';
  if (!isOne) needAllVisible(call, event);

  if (event.isGuestCopy) {
    // A guest may file the whole copy in another folder of the same mailbox, but can't take a
    // single occurrence out of it.
    const isMovedAway = target !== event.folder && (isOne || target.mailbox !== event.folder.mailbox);
    if (edit.times || (edit.rule !== undefined && !isOne) || isMovedAway) throw readOnlyEvent();
    return occurrenceId(editGuestCopy(call, named, edit, target, isOne));
  }
  if (isOne) return occurrenceId(editOne(call, named, key, edit, target));
  const parts = key !== undefined && scope === 'modifyAllFollowing' ? splitAt(event, key) : undefined;
  // If nothing comes before the occurrence, there is nothing to split off: the edit then covers
  // the whole series, which keeps its event.
  if (parts && !isEmpty(parts.head)) return occurrenceId(editFollowing(call, named, parts, edit, target));
  return occurrenceId(editAll(call, named, edit, target));
}

/** A series can't be changed or removed as a whole if it has a private occurrence that the user can't see. */
export function needAllVisible(call: Call, event: StoredEvent): void {
  if (allDetails(event).some((details) => isHidden(event, details, call.account))) throw readOnlyEvent();
}

export const newUid = ({ world }: Call) => `${world.newWatermark()}@${world.domain}`;

/** Makes an exception; in another calendar the occurrence becomes a single event. */
function editOne(call: Call, named: Occurrence, key: number, edit: Edit, target: Folder): Place {
  const { event } = named;
  const before = { ...event };
  const edited = editAppointment(call, named, edit);
  if (target !== event.folder) {
    // This refuses guests in another mailbox, so it must run before the occurrence is taken out of
    // the series.
    const single = forCalendar(call, target, newEvent(newUid(call), edited), event.folder);
    const rest = withoutInstance(before, key);
    // Both are passed because guests may be in the old series, in the new single event, or in
    // both.
    const sends = maySend(call, event.folder, 'invite', before, single);
    saveEvent(call.write, event, rest);
    const added = call.write.add<StoredEvent>(target, single);
    if (sends) for (const change of [{ before, after: rest, key }, { after: single }]) announce(call.world, change);
    return { event: added };
  }
  const isNews = concernsGuests(named, edited);
  const details = isNews ? revised(edited.details, edit.times !== undefined) : edited.details;
  // The exception is stored under the original start, not the edited one, so the occurrence keeps
  // its key when its time changes.
  const after = withException(before, key, { ...edited, details: privateIfOwn(call, target, details) });
  const sends = isNews && maySend(call, target, 'invite', before, after);
  saveEvent(call.write, event, after);
  if (sends) announce(call.world, { before, after, key });
  return { event, key };
}

function editAll(call: Call, named: Occurrence, edit: Edit, target: Folder): Place {
  const { event } = named;
  const before = { ...event };
  const { content, key } = editEvent(call, before, named, edit);
  const isMoved = hasMoved(before, content);
  // A change matters to guests if it moves the series or touches the series or one of its
  // exceptions. An exception with no predecessor under its key is compared with itself.
  const isNews =
    isMoved ||
    concernsGuests(before, content) ||
    [...content.exceptions].some(([at, exception]) =>
      concernsGuests(before.exceptions.get(at) ?? exception, exception),
    );
  const edited = isNews ? mapDetails(content, (details) => revised(details, isMoved)) : content;
  const after = forCalendar(call, target, edited, event.folder);
  const sends = isNews && maySend(call, event.folder, 'invite', before, after);
  const saved = store(call, event, after, target);
  if (sends) announce(call.world, { before, after });
  return { event: saved, key };
}

/** The series ends before the occurrence, and a new one begins with it. */
function editFollowing(
  call: Call,
  named: Occurrence,
  { head, tail }: ReturnType<typeof splitAt>,
  edit: Edit,
  target: Folder,
): Place {
  const { event } = named;
  // The new series needs its own uid, since the head goes on under the old one.
  const { content, key } = editEvent(call, { ...tail, uid: newUid(call) }, named, edit);
  const after = forCalendar(
    call,
    target,
    mapDetails(content, (details) => revised(details, hasMoved(tail, content))),
    event.folder,
  );
  // Asked whatever the edit contains, because the split itself already changes the series that
  // guests have.
  const sends = maySend(call, event.folder, 'invite', event, after);
  const before = { ...event };
  // The stored event becomes the head, and the tail is added as a new event. `before` keeps the
  // uncut content for updating the copies.
  saveEvent(call.write, event, head);
  const added = call.write.add<StoredEvent>(target, after);
  if (sends) {
    updateCopies(call.world, head, { formerly: before });
    announce(call.world, { after });
  }
  return { event: added, key };
}

/** Guests change what they keep for themselves. Their copy is never split: it must stay the organizer's series. */
function editGuestCopy(call: Call, named: Occurrence, edit: Edit, target: Folder, isOne: boolean): Place {
  // Location, priority and attendees are the organizer's: a guest's changes to them are dropped
  // without an error.
  const { event, key } = named;
  const { location, priority, attendees, ...own } = edit.details;
  const change = (details: Details) => privateIfOwn(call, target, { ...details, ...own });
  const after =
    isOne && key !== undefined
      ? withException(event, key, { ...named, details: change(named.details) })
      : mapDetails(event, change);
  return { event: store(call, event, after, target), key };
}

/** The whole event after an edit of one of its occurrences, and the key which that occurrence then has. */
function editEvent(
  call: Call,
  event: EventContent,
  named: Occurrence,
  edit: Edit,
): { content: EventContent; key?: number } {
  const zone = call.account.timeZone;
  if (edit.rule === null || !event.rule) {
    // without its rule, only the occurrence that the user is looking at remains of a series
    const { details, times } = editAppointment(call, named, edit);
    const rule = edit.rule ?? undefined;
    // Built anew under the same uid, so earlier exceptions and deletions don't carry over. A new
    // series is put on the user's clock, whose hour it will keep.
    const content = newEvent(event.uid, { details, times: rule ? inZone(times, zone) : times }, rule);
    needSoundRule(content);
    return { content, key: instanceAt(content, undefined)?.key };
  }
  const shifted = edit.times ? shiftSeries(event, event.rule, named, edit.times, zone) : event;
  // The shift works with the old rule, and only then does a new one replace it. Exceptions and
  // deletions whose keys the resulting rule doesn't produce are dropped.
  const ruled = withoutOrphans({ ...shifted, rule: edit.rule ?? shifted.rule });
  const content = mapDetails(ruled, (details) => editDetails(details, edit.details));
  if (edit.times || edit.rule) needSoundRule(content);
  // The key moves as far as the series: if its start goes from 09:00 to 10:00, the occurrence of
  // 17 March at 09:00 is looked up at 10:00. If the rule no longer has that start, the first
  // occurrence is named instead.
  const key = (named.key ?? event.times.start) + content.times.start - event.times.start;
  return { content, key: (instanceAt(content, key) ?? instanceAt(content, undefined))?.key };
}

/** A reminder at a fixed date stays there when its occurrence moves. */
function editAppointment({ account }: Call, old: Occurrence, edit: Edit): Appointment {
  const times = edit.times ?? old.times;
  const details = editDetails(old.details, edit.details);
  const { reminder } = details;
  // Nothing to convert if the edit brings its own reminder, the reminder is relative, or the time
  // stays the same.
  if (edit.details.reminder || reminder.type !== 'ReminderAbsolute' || isSameTime(times, old.times))
    return { details, times };
  // A reminder 60 minutes before 09:00 rings at 08:00. Moved to 11:00, the event starts 120
  // minutes later, so 180 minutes before the start is still 08:00.
  const minutesBeforeStart = reminder.minutesBeforeStart + (spanOf(times, account.timeZone).start - old.start) / MINUTE;
  return { details: { ...details, reminder: { ...reminder, minutesBeforeStart } }, times };
}

/** The next revision. For another time the guests are asked again. */
function revised(details: Details, isMoved: boolean): Details {
  const attendees = isMoved ? details.attendees.map(withoutAnswer) : details.attendees;
  return { ...details, attendees, seqNumber: details.seqNumber + 1 };
}

/**
 * A proposal for another time is dropped for everyone, but the organizer's own status stays.
 */
function withoutAnswer({ proposal, ...attendee }: Attendee): Attendee {
  return attendee.role === 'RoleOrganizer' ? attendee : { ...attendee, partStatus: 'PartNotResponded' };
}

/**
 * Callers must go on with the returned event: in another folder it is a new one, and the old one
 * is removed.
 */
function store(call: Call, event: StoredEvent, content: EventContent, target: Folder): StoredEvent {
  if (target === event.folder) {
    saveEvent(call.write, event, content);
    return event;
  }
  call.write.remove(event);
  return call.write.add<StoredEvent>(target, content);
}

/** The event as this calendar holds it. In another mailbox it has another organizer, which a meeting can't have. */
function forCalendar(call: Call, target: Folder, event: EventContent, source = target): EventContent {
  if (source.mailbox === target.mailbox) return mapDetails(event, (details) => privateIfOwn(call, target, details));
  if (hasGuests(event)) {
    throw new ServerError(ErrorCodeNotPermitted, 'An event with attendees cannot be moved to another mailbox.');
  }
  // The guests are known to be absent here, so the owner of the target calendar can simply replace
  // the attendee list.
  const attendees = [organizerIn(call, target)];
  const moved = mapDetails(event, (details) => privateIfOwn(call, target, { ...details, attendees }));
  return { ...moved, uid: newUid(call) };
}

/** In another user's calendar a private event would be hidden from the one who has written it. */
function privateIfOwn({ account }: Call, calendar: Folder, details: Details): Details {
  return details.isPrivate && calendar.mailbox !== account.mailbox ? { ...details, isPrivate: false } : details;
}

function organizerIn({ world, account }: Call, calendar: Folder) {
  // A mailbox without an account, such as that of a public calendar, has no owner to name, so the
  // user becomes the organizer.
  return asOrganizer(world.accounts.get(calendar.mailbox.user) ?? account);
}

/**
 * Refuses a rule that yields no occurrence, such as one for 30 February, and a series that runs
 * into itself. A daily event of 25 hours fails, one of exactly 24 passes. An event without a rule
 * passes both checks.
 */
function needSoundRule(event: EventContent): void {
  if (isEmpty(event)) throw impossibleRule();
  if (!overlapsItself(event)) return;
  throw new ServerError(
    ErrorCodeNotPermitted,
    'This event ends after the next occurrence starts. Please shorten the event or prolong the recurrence frequency.',
  );
}
