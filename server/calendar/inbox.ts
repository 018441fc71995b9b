/*
 * Holds the meeting updates that wait in each account's inbox, and lets the owner and accepted
 * delegates list, read and remove them. An update carries the event as it was sent; updateRecord
 * joins it with the event that the owner's calendar has now under the same uid. Texts and times
 * therefore come from the sent state, ids and obsolescence from the present one. Adding and
 * removing single updates also tells the feeds of the accounts that act for the owner.
 */
import { ErrorCodeAccessDenied, ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Call, Methods } from '../api/call.ts';
import { delegatorsOf } from '../api/delegation.ts';
import { each, eachOnly, ServerError } from '../api/errors.ts';
import { seedUpdates } from '../data/events/updates.ts';
import type { StateSetters } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { Mailbox } from '../world/folder.ts';
import { folderId, itemId, parseItemId } from '../world/ids.ts';
import { idOf } from '../world/item.ts';
import type { World } from '../world/world.ts';
import type { Write } from '../world/write.ts';
import { writeStamp } from '../world/zone.ts';
import type { Attendee, EventContent, StoredEvent } from './event.ts';
import { eventsIn, occurrenceId } from './occurrences.ts';
import { attendeeRecord, isHidden } from './record.ts';
import { instanceAt, lastInstances } from './series.ts';
import { spanOf, writeTimes } from './times.ts';

/** An invitation, answer or cancellation that waits until its receiver has dealt with it. */
export interface Update {
  type: ApiEnum<'events.EventUpdateType'>;
  /** The event as it was when the update was sent. */
  event: EventContent;
  /** The one occurrence that the update concerns. */
  key?: number;
  sender: Attendee;
  actions: ApiEnum<'events.EventActionType'>[];
  /** Of an answer. */
  comment?: string;
  deliveredAt: number;
  /** What a damaged update lacks. */
  lacks?: 'start' | 'occurrenceId';
}

/** Takes the place of the folder in the ids of updates. */
const SEGMENT = 'calendar-inbox';

/**
 * Numbers start at 1 and lastNumber only rises, so the id of a removed update never comes to name
 * a later one. With three seeded updates the next is 4, even if all three are gone by then.
 */
const inboxOf = perAccount((account, world) => {
  const updates = new Map(seedUpdates(account, world).map((update, index) => [index + 1, update]));
  return { updates, lastNumber: updates.size };
});

export const inboxMethods: Methods = {
  'Events.getEventUpdateList': (call) => ({ eventUpdates: listOf(call, call.account) }),

  'Events.getSharedEventUpdateList': (call, { mailboxIds }) => {
    // A mailbox that fails adds to the errors, and the others still deliver their updates.
    const { result, errors } = each(mailboxIds, (id) => {
      const owner = [...call.world.accounts.values()].find((account) => account.mailbox.id === id);
      if (!owner) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
      if (!actsFor(call.account, owner))
        throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
      return listOf(call, owner);
    });
    return { eventUpdates: result.flat(), errors };
  },

  'Events.getEventUpdates': (call, { ids }) => {
    const { result, errors } = each(ids, (id) => {
      const { owner, number, update } = findUpdate(call, id);
      return updateRecord(call, owner, number, update);
    });
    return { eventUpdates: result, errors };
  },

  'Events.removeEventUpdates': (call, { ids }) =>
    eachOnly(ids, (id) => {
      const { owner, number } = findUpdate(call, id);
      removeUpdate(call.world, call.write, owner, number);
    }),
};

export const inboxState: StateSetters = {
  /** Nothing waits in any mailbox for which the user acts. */
  invitations(_: 'dismissed', { services, account }) {
    // Empties the maps directly, without feed entries. lastNumber stays, so numbering goes on from
    // where it was.
    for (const owner of services.world.accounts.values()) if (actsFor(account, owner)) inboxOf(owner).updates.clear();
  },
};

/** Users act for themselves, and for those whose delegation they have accepted. */
export function actsFor(account: Account, owner: Account): boolean {
  // The comparison with true matters: an entry with another value, or none, gives no right.
  return account === owner || delegatorsOf(account).get(owner.login) === true;
}

/** The organizer's event or the guest's copy, in any calendar of the mailbox. */
export function findEvent(mailbox: Mailbox, uid: string): StoredEvent | undefined {
  // The first match in folder order wins, so a uid is expected once per mailbox.
  for (const folder of mailbox.folders.values()) {
    for (const event of eventsIn(folder).values()) if (event.uid === uid) return event;
  }
  return undefined;
}

export function addUpdate(world: World, write: Write, owner: Account, update: Omit<Update, 'deliveredAt'>): void {
  const inbox = inboxOf(owner);
  // The number is raised before it is used, and the update is stored before the feeds hear of it.
  inbox.updates.set(++inbox.lastNumber, { ...update, deliveredAt: world.clock.now() });
  notify(world, write, owner, 'chtCreated', inbox.lastNumber);
}

/** Takes the waiting updates of an event back, and returns them. */
export function withdrawUpdates(world: World, write: Write, owner: Account, uid: string): Update[] {
  // The matches are collected before removal, because callers still need their contents: deliver
  // looks in them for an invitation that was still waiting.
  const found = [...inboxOf(owner).updates].filter(([, update]) => update.event.uid === uid);
  for (const [number] of found) removeUpdate(world, write, owner, number);
  return found.map(([, update]) => update);
}

/** Takes back the updates of occurrences that their owner's calendar no longer has. */
export function withdrawObsolete(world: World, write: Write, owner: Account, uid: string): void {
  const event = findEvent(owner.mailbox, uid);
  // A Map allows the current entry to be deleted during iteration, so no copy is needed here.
  for (const [number, update] of inboxOf(owner).updates) {
    // Without the event, all updates with this uid are obsolete. Otherwise each is tested by its
    // own key, and those without a key by the event as a whole.
    const isObsolete = !event || !instanceAt(event, update.key);
    if (update.event.uid === uid && isObsolete) removeUpdate(world, write, owner, number);
  }
}

function removeUpdate(world: World, write: Write, owner: Account, number: number): void {
  inboxOf(owner).updates.delete(number);
  notify(world, write, owner, 'chtDeleted', number);
}

function notify(
  world: World,
  { watermark }: Write,
  owner: Account,
  type: 'chtCreated' | 'chtDeleted',
  number: number,
): void {
  const ids = { itemId: updateId(owner, number), parentId: folderId(owner.domain, owner.login, SEGMENT) };
  // The owner is among these accounts, since actsFor is true for oneself. Accounts without a feed
  // are passed over.
  for (const account of world.accounts.values()) {
    if (!account.feed || !actsFor(account, owner)) continue;
    account.feed.add([{ isFolder: false, type, itemType: 'itCalendarInbox', ...ids, watermark }]);
  }
}

const updateId = (owner: Account, number: number) =>
  itemId('event', folderId(owner.domain, owner.login, SEGMENT), number);

function findUpdate({ world, account }: Call, id: string): { owner: Account; number: number; update: Update } {
  // An id that can't be parsed falls back to an empty user and number 0, which no update has.
  const { user = '', number = 0 } = parseItemId(id) ?? {};
  const owner = world.accounts.get(user);
  // Parsing yields only user and number, so the id is built again and compared in full. Otherwise
  // the id of an item in another folder with the same number would pass as an update.
  const isKnown = owner && actsFor(account, owner) && id === updateId(owner, number);
  const update = isKnown ? inboxOf(owner).updates.get(number) : undefined;
  // A missing right and a missing update give the same error, so callers can't tell which it was.
  if (!owner || !update) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return { owner, number, update };
}

function listOf(call: Call, owner: Account): ApiRecord<'EventUpdate'>[] {
  return [...inboxOf(owner).updates].map(([number, update]) => updateRecord(call, owner, number, update));
}

/** The ids are those that the event has now: it may have been moved to another calendar since. */
function updateRecord({ account }: Call, owner: Account, number: number, update: Update): ApiRecord<'EventUpdate'> {
  const { type, key, lacks } = update;
  const zone = account.timeZone;
  // Falls back to the whole event when the sent state has no occurrence under this key.
  const sent = instanceAt(update.event, key) ?? update.event;
  const event = findEvent(owner.mailbox, update.event.uid);
  const current = event && instanceAt(event, key);
  // Without a current occurrence there are no details to ask isHidden about, so everyone but the
  // owner gets empty texts and no attendee.
  const isSecret = current ? isHidden(event, current.details, account) : account !== owner;
  const text = (value: string) => (isSecret ? '' : value);
  // An update about one occurrence ends with it; one about the whole event ends with the latest of
  // its last instances. When lastInstances gives nothing, totalEnd stays empty.
  const last = key === undefined ? lastInstances(update.event) : [sent];
  const ends = last?.map(({ times }) => spanOf(times, zone).end) ?? [];
  // The empty start of a damaged update must come after writeTimes, whose value it overrides. An
  // update whose occurrence is gone still gets the event's ids, but no occurrenceId, and counts as
  // obsolete.
  return {
    id: updateId(owner, number),
    eventId: event ? idOf(event) : '',
    eventFolderId: event?.folder.id ?? '',
    occurrenceId: current && lacks !== 'occurrenceId' ? occurrenceId({ event, key: current.key }) : '',
    isException: key !== undefined,
    seqNumber: sent.details.seqNumber,
    isObsolete: !current,
    deliveryTime: writeStamp(update.deliveredAt, zone),
    type,
    summary: text(sent.details.summary),
    location: text(sent.details.location),
    ...writeTimes(sent.times, zone),
    ...(lacks === 'start' ? { start: '' } : {}),
    totalEnd: ends.length > 0 ? writeStamp(Math.max(...ends), zone) : '',
    description: text(type === 'EUpdateReply' ? (update.comment ?? '') : sent.details.description),
    attendee: isSecret ? {} : attendeeRecord(update.sender, zone),
    actions: update.actions,
  };
}
