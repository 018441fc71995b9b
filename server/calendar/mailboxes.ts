import type { Mailbox } from '../world/folder.ts';
import type { World } from '../world/world.ts';
import type { Write } from '../world/write.ts';
import { isResource } from './attendees.ts';
import { allDetails, type EventContent, guestsOf, type StoredEvent } from './event.ts';
import { guestCopy } from './guestCopy.ts';
import { findEvent, withdrawObsolete } from './inbox.ts';
import { isEmpty, withoutInstance } from './series.ts';

// How events are stored, in the writer's own mailbox and in those of the guests.

/** Gives a stored event new content. A series of which no occurrence is left goes. */
export function saveEvent(write: Write, event: StoredEvent, content: EventContent): void {
  if (isEmpty(content)) {
    write.remove(event);
    return;
  }
  const { uid, details, times, rule, exceptions, deleted, isPartial, declinedFrom } = content;
  Object.assign(event, { uid, details, times, rule, exceptions, deleted, isPartial, declinedFrom });
  write.changed(event);
}

/** A new copy goes into the guest's default calendar. */
export function saveCopy(write: Write, mailbox: Mailbox, old: StoredEvent | undefined, copy: EventContent): void {
  const content = isResource(mailbox) ? withoutCancelled(copy) : copy;
  const calendar = mailbox.find('FSubDefault', 'FCalendar');
  if (old && content) saveEvent(write, old, content);
  else if (old) write.remove(old);
  else if (calendar && content && !isEmpty(content)) write.add<StoredEvent>(calendar, content);
}

/**
 * Lets the guests' copies follow the organizer's event, without an update for their inboxes.
 * @param formerly the event before it was cut short, when it may have had more guests
 */
export function updateCopies(
  world: World,
  original: EventContent,
  { except, formerly }: { except?: Mailbox; formerly?: EventContent },
): void {
  for (const mailbox of guestMailboxes(world, original, formerly)) {
    const old = mailbox === except ? undefined : findEvent(mailbox, original.uid);
    if (!old || old.details.isCancelled) continue;
    const copy = guestCopy(original, mailbox.user, { old, isPartial: old.isPartial });
    inWriteOfItsOwn(world, (write) => {
      saveCopy(write, mailbox, old, copy);
      const owner = world.accounts.get(mailbox.user);
      if (owner) withdrawObsolete(world, write, owner, original.uid);
    });
  }
}

/** The mailboxes of all guests on this server, of any occurrence of these events. */
export function guestMailboxes(world: World, ...events: (EventContent | undefined)[]): Mailbox[] {
  const guests = events.flatMap((event) => (event ? allDetails(event).flatMap(guestsOf) : []));
  return [...new Set(guests.flatMap(({ user }) => (user && world.mailbox(world.domain, user)) || []))];
}

/**
 * What a write causes elsewhere needs a watermark of its own: the writer's window may show that calendar too, and would
 * drop the notice as an echo.
 */
export function inWriteOfItsOwn(world: World, change: (write: Write) => void): void {
  const write = world.write();
  change(write);
  write.done();
}

/** A room has no user who would remove them. */
function withoutCancelled(copy: EventContent): EventContent | undefined {
  if (copy.details.isCancelled) return undefined;
  const gone = [...copy.exceptions].filter(([, { details }]) => details.isCancelled);
  return gone.reduce((rest, [key]) => withoutInstance(rest, key), copy);
}
