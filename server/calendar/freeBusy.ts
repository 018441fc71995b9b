/*
 * Turns a user's calendar into intervals of busy time, and tests whether a booking collides with
 * others in its folder. Both paths expand events through occurrencesBetween and rate each
 * occurrence with statusDuring, so an occurrence that availability leaves out can't block a
 * booking either.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { World } from '../world/world.ts';
import { writeStamp } from '../world/zone.ts';
import { mailboxAt } from './attendees.ts';
import { guestIn, type StoredEvent } from './event.ts';
import { instancesWithin, type Occurrence, occurrencesBetween } from './occurrences.ts';
import { instanceAt } from './series.ts';
import { DAY, type Span, spanOf } from './times.ts';

type Interval = ApiRecord<'FreeBusyInterval'>;

/** How far ahead a series is compared with a room's bookings. */
const HORIZON = 400 * DAY;

/** When a user isn't free, by their default calendar. Needs no right on it, because it contains times only. */
export function availabilityOf(world: World, address: string, range: Span, zone: string): Interval[] {
  const interval = (status: Interval['status'], { start, end }: Span) => ({
    status,
    start: writeStamp(Math.max(start, range.start), zone),
    end: writeStamp(Math.min(end, range.end), zone),
  });
  const calendar = mailboxAt(world, address)?.find('FSubDefault', 'FCalendar');
  // Keeps an unknown address apart from a user who is free throughout, for whom the list is empty.
  if (!calendar) return [interval('NotAvailable', range)];
  return occurrencesBetween([calendar], range, zone).flatMap((occurrence) => {
    const status = statusDuring(occurrence);
    return status === 'Free' ? [] : [interval(status, occurrence)];
  });
}

/** Whether nothing else in a room's calendar collides with this booking, or with one of its occurrences. */
export function isFree(world: World, booking: StoredEvent, key: number | undefined): boolean {
  const zone = world.timeZone;
  const first = instanceAt(booking, key);
  if (!first) return true;
  const span = spanOf(first.times, zone);
  const isSeries = key === undefined && booking.rule !== undefined;
  // Occurrences of a series that are already over can't make a room refuse it.
  const from = Math.max(span.start, world.clock.now());
  const range = isSeries ? { start: from, end: from + HORIZON } : span;
  const wanted = isSeries ? instancesWithin(booking, range, zone).map(({ times }) => spanOf(times, zone)) : [span];
  // Spans that only touch don't collide: 10–11 and 11–12 fail 12 > 11 && 11 > 11. The booking is
  // excluded by identity, so callers must pass the stored object, not a copy.
  return !occurrencesBetween([booking.folder], range, zone).some(
    (other) =>
      other.event !== booking &&
      statusDuring(other) !== 'Free' &&
      wanted.some(({ start, end }) => start < other.end && end > other.start),
  );
}

function statusDuring({ event, details, start, end }: Occurrence): Interval['status'] {
  // Only a guest's copy is judged by the answer of the mailbox's user; other events go by their
  // own freeBusy.
  const answer = event.isGuestCopy ? guestIn(details, event.folder.mailbox.user)?.partStatus : undefined;
  if (details.isCancelled || answer === 'PartDeclined' || start === end || details.freeBusy === 'Free') return 'Free';
  return answer === 'PartNotResponded' ? 'Tentative' : details.freeBusy;
}
