import { isDeepStrictEqual } from 'node:util';
import type { Mailbox } from '../world/folder.ts';
import type { World } from '../world/world.ts';
import { answer } from './answers.ts';
import { isResource } from './attendees.ts';
import { type Appointment, type EventContent, guestIn, mapDetails, organizerOf, type StoredEvent } from './event.ts';
import { isFree } from './freeBusy.ts';
import { cancelled, guestCopy } from './guestCopy.ts';
import { addUpdate, findEvent, type Update, withdrawUpdates } from './inbox.ts';
import { guestMailboxes, inWriteOfItsOwn, saveCopy, updateCopies } from './mailboxes.ts';
import { instanceAt, isEmpty, splitAt } from './series.ts';
import { isSameTime } from './times.ts';

/** What an organizer has done to a meeting. */
export interface MeetingChange {
  /** Absent for a new one. */
  before?: EventContent;
  /** Absent for a removed one. */
  after?: EventContent;
  /** The one occurrence that the change concerns. */
  key?: number;
}

/** Sends the change to every guest on this server: into the copy in their calendar, and as an update to their inbox. */
export function announce(world: World, change: MeetingChange): void {
  const { before, after, key } = change;
  const meeting = after ?? before;
  if (!meeting) return;
  const askedRooms: Mailbox[] = [];
  for (const mailbox of guestMailboxes(world, before, after)) {
    const old = findEvent(mailbox, meeting.uid);
    const [was, is] = [before, after].map((event) => invitationIn(event, key, mailbox.user));
    if (!after || (was && !is)) cancelFor(world, mailbox, old, change);
    else if (inviteTo(world, mailbox, old, { before, after, key }, was, is) && isResource(mailbox))
      askedRooms.push(mailbox);
  }
  // rooms answer after everybody has the new state
  for (const room of askedRooms) {
    const copy = findEvent(room, meeting.uid);
    if (copy) answerForRoom(world, copy, key);
  }
}

/** After the organizer has removed a series from one occurrence on: the guests keep the rest as a cancelled series. */
export function announceEnd(world: World, before: EventContent, key: number, tailUid: string): void {
  const tails = guestMailboxes(world, before).flatMap((mailbox) => {
    const old = findEvent(mailbox, before.uid);
    const tail = old && { ...splitAt(old, key).tail, uid: tailUid };
    return tail && !isEmpty(tail) && !isResource(mailbox) ? [{ mailbox, tail }] : [];
  });
  updateCopies(world, splitAt(before, key).head, { formerly: before });
  for (const { mailbox, tail } of tails) {
    const copy = mapDetails(tail, cancelled);
    deliver(world, mailbox, undefined, copy, { type: 'EUpdateCancel', event: copy, actions: [] });
  }
}

/** Whether two states differ in something that guests see. */
export function concernsGuests(before: Appointment, after: Appointment): boolean {
  const shared = ({ details }: Appointment) => [
    details.descriptionHtml,
    details.priority,
    details.isPrivate,
    details.files.map(({ part, name }) => [part, name]),
    details.attendees.map(({ emailAddress, role }) => [emailAddress, role]),
  ];
  return actionsBetween(before, after).length > 0 || !isDeepStrictEqual(shared(before), shared(after));
}

export function hasMoved(before: EventContent, after: EventContent): boolean {
  return !isSameTime(before.times, after.times) || !isDeepStrictEqual(before.rule, after.rule);
}

/** The event or its occurrence, if the guest is invited to it. */
function invitationIn(event: EventContent | undefined, key: number | undefined, user: string): Appointment | undefined {
  const appointment = event && key !== undefined ? instanceAt(event, key) : event;
  return appointment && guestIn(appointment.details, user) ? appointment : undefined;
}

/** @returns whether the guest is asked anew: for the first time, or for another time */
function inviteTo(
  world: World,
  mailbox: Mailbox,
  old: StoredEvent | undefined,
  { before, after, key }: MeetingChange & { after: EventContent },
  was: Appointment | undefined,
  is: Appointment | undefined,
): boolean {
  const { user } = mailbox;
  if (!is) {
    // invited to other occurrences only
    if (!before) return inviteToDays(world, mailbox, after);
    if (old && !old.details.isCancelled)
      deliver(world, mailbox, old, guestCopy(after, user, { old, isPartial: old.isPartial }));
    return false;
  }
  const isSeriesMoved = key === undefined && before !== undefined && hasMoved(before, after);
  const isAsked = !was || isSeriesMoved || !isSameTime(was.times, is.times);
  // guests who have declined and deleted a meeting get no further updates, unless its time changes
  if (!old && !isAsked) return false;

  const isPartial = key === undefined ? old?.isPartial && !isAsked : !old || old.isPartial;
  const copy = guestCopy(after, user, { old, isPartial, renewedKey: isAsked ? key : undefined });
  const actions: Update['actions'] = was && old ? actionsBetween(was, is) : ['EActionCreate'];
  if (isSeriesMoved && old && was && !actions.includes('EActionChangedTime')) actions.push('EActionChangedTime');
  const hasNewIds = isSeriesMoved && (before.rule ?? after.rule) !== undefined;
  const isShown = instanceAt(copy, key) !== undefined;
  deliver(
    world,
    mailbox,
    old,
    copy,
    isShown ? { type: 'EUpdateRequest', event: copy, key, actions } : undefined,
    hasNewIds,
  );
  return isAsked;
}

/** To the only occurrences with this guest in a series that was split off. Each gets an update, as it had one before. */
function inviteToDays(world: World, mailbox: Mailbox, series: EventContent): boolean {
  const event = guestCopy(series, mailbox.user, { isPartial: true });
  for (const key of event.exceptions.keys()) {
    const old = findEvent(mailbox, event.uid);
    deliver(world, mailbox, old, event, { type: 'EUpdateRequest', event, key, actions: ['EActionCreate'] });
  }
  return true;
}

function cancelFor(world: World, mailbox: Mailbox, old: StoredEvent | undefined, { after, key }: MeetingChange): void {
  if (!old) return;
  const isWhole = key === undefined || !after;
  const copy = isWhole ? mapDetails(old, cancelled) : guestCopy(after, mailbox.user, { old, isPartial: old.isPartial });
  const updateKey = isWhole ? undefined : key;
  const isShown = instanceAt(copy, updateKey) !== undefined;
  deliver(
    world,
    mailbox,
    old,
    copy,
    isShown ? { type: 'EUpdateCancel', event: copy, key: updateKey, actions: [] } : undefined,
  );
}

/**
 * @param replacesUpdates the series' occurrences have other ids now, under which clients would list the waiting updates
 * a second time
 */
function deliver(
  world: World,
  mailbox: Mailbox,
  old: StoredEvent | undefined,
  copy: EventContent,
  update?: Omit<Update, 'deliveredAt' | 'sender'>,
  replacesUpdates = false,
): void {
  inWriteOfItsOwn(world, (write) => {
    saveCopy(write, mailbox, old, copy);
    const owner = world.accounts.get(mailbox.user);
    const sender = organizerOf(copy.details);
    if (!update || !owner || !sender) return;
    const replaced = replacesUpdates ? withdrawUpdates(world, write, owner, copy.uid) : [];
    const isStillNew = replaced.some(({ key, actions }) => key === undefined && actions.includes('EActionCreate'));
    addUpdate(world, write, owner, { ...update, sender, ...(isStillNew ? { actions: ['EActionCreate'] } : {}) });
  });
}

/** Rooms and things accept when they are free, and keep no meeting that they decline. */
function answerForRoom(world: World, copy: StoredEvent, key: number | undefined): void {
  const status = isFree(world, copy, key) ? 'PartAccepted' : 'PartDeclined';
  inWriteOfItsOwn(world, (write) => answer(world, write, copy, key, { status, removes: status === 'PartDeclined' }));
}

function actionsBetween(before: Appointment, after: Appointment): Update['actions'] {
  const differs = (field: 'summary' | 'location' | 'description') => before.details[field] !== after.details[field];
  const actions: Update['actions'] = [];
  if (!isSameTime(before.times, after.times)) actions.push('EActionChangedTime');
  if (differs('summary')) actions.push('EActionChangedSummary');
  if (differs('location')) actions.push('EActionChangedLocation');
  if (differs('description')) actions.push('EActionChangedDescription');
  return actions;
}
