/*
 * Carries a guest's answer from their own copy to the organizer and on to the other guests.
 * `answer` first saves or removes the guest's copy, then writes the same answer into the
 * organizer's event together with a reply in the inbox, and last has the other copies updated from
 * that event. `changeDetails` does the work for both events, on one occurrence or on the whole.
 * When the organizer's account or event can't be found, only the guest's copy changes.
 */
import type { World } from '../world/world.ts';
import type { Write } from '../world/write.ts';
import {
  type Attendee,
  type Details,
  type EventContent,
  guestIn,
  mapDetails,
  organizerOf,
  type StoredEvent,
} from './event.ts';
import { freeBusyAfter } from './guestCopy.ts';
import { addUpdate, findEvent } from './inbox.ts';
import { inWriteOfItsOwn, saveEvent, updateCopies } from './mailboxes.ts';
import { instanceAt, withException, withoutInstance } from './series.ts';
import type { Span } from './times.ts';

export interface Answer {
  status: Attendee['partStatus'];
  comment?: string;
  /**
   * Written even when absent, so a later answer without a proposal clears an earlier one.
   */
  proposal?: Span;
  /** The answered item is removed from the guest's calendar. */
  removes?: boolean;
}

/**
 * A guest's answer, in their own copy, the organizer's event and inbox, and the other guests' copies.
 * @param key the one occurrence that is answered
 */
export function answer(world: World, write: Write, copy: StoredEvent, key: number | undefined, given: Answer): void {
  const { mailbox } = copy.folder;
  const { status: partStatus, proposal, comment } = given;
  const withAnswer = (details: Details): Details => {
    const guest = guestIn(details, mailbox.user);
    // Cancelled occurrences and those without this guest stay as they are when a whole series is
    // answered.
    if (!guest || details.isCancelled) return details;
    return {
      ...details,
      attendees: details.attendees.map((one) => (one === guest ? { ...one, partStatus, proposal } : one)),
    };
  };
  // The guest's own calendar also takes its free or busy state from the answer, which the
  // organizer's event doesn't.
  const inOwnCopy = (details: Details) =>
    details.isCancelled ? details : { ...withAnswer(details), freeBusy: freeBusyAfter(partStatus) };

  // an answer for the series doesn't restore the occurrences that the guest has deleted
  const declined = key === undefined ? copy.deleted : new Set<number>();
  const organizer = world.accounts.get(organizerOf(copy.details)?.user ?? '');
  if (!given.removes) saveEvent(write, copy, changeDetails(copy, key, inOwnCopy));
  else if (key === undefined) write.remove(copy);
  else saveEvent(write, copy, withoutInstance(copy, key));

  const original = organizer && findEvent(organizer.mailbox, copy.uid);
  if (!organizer || !original) return;
  const changed = changeDetails(original, key, withAnswer);
  // These come last in the merged map, so they replace the answered versions: an exception whose
  // key the guest deleted keeps its former answer in the organizer's event.
  const kept = [...original.exceptions].filter(([at]) => declined.has(at));
  const answered = { ...changed, exceptions: new Map([...changed.exceptions, ...kept]) };
  // A guest may be invited to some exceptions only, so their entry is looked for there too.
  // Without one, the organizer's event is left unsaved.
  const details = [instanceAt(answered, key), ...answered.exceptions.values()].flatMap((one) => one?.details ?? []);
  const sender = details.map((one) => guestIn(one, mailbox.user)).find(Boolean);
  if (!sender) return;
  inWriteOfItsOwn(world, (own) => {
    saveEvent(own, original, answered);
    // The entry found may be one that the answer skipped, so the status and proposal are set again
    // for the reply.
    const reply = { event: answered, key, sender: { ...sender, partStatus, proposal }, comment };
    addUpdate(world, own, organizer, { type: 'EUpdateReply', actions: [], ...reply });
  });
  updateCopies(world, answered, { except: mailbox });
}

/** Changes one occurrence, which becomes an exception, or the whole event. */
function changeDetails(
  event: EventContent,
  key: number | undefined,
  change: (details: Details) => Details,
): EventContent {
  if (key === undefined) return mapDetails(event, change);
  // A key that names no occurrence leaves the event unchanged.
  const instance = instanceAt(event, key);
  return instance ? withException(event, key, { ...instance, details: change(instance.details) }) : event;
}
