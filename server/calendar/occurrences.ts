import type { Account } from '../world/account.ts';
import type { Folder } from '../world/folder.ts';
import { itemId } from '../world/ids.ts';
import type { World } from '../world/world.ts';
import { readStamp } from '../world/zone.ts';
import { EVENTS, type EventContent, type Instance, type StoredEvent } from './event.ts';
import { instanceAt, instancesStarting } from './series.ts';
import { DAY, lengthOf, MINUTE, overlaps, type Span, spanOf, writeDigits } from './times.ts';

/** An occurrence with the moments between which it lasts for its reader: an all-day one to the end of its last day. */
export interface Occurrence extends Instance, Span {
  event: StoredEvent;
}

export const eventsIn = (calendar: Folder) => calendar.itemsOf<StoredEvent>(EVENTS);

/**
 * Every occurrence of these calendars that overlaps the range, by start. Looks at no rights and hides nothing.
 * @param zone the reader's, which says when all-day events begin and end
 */
export function occurrencesBetween(calendars: Iterable<Folder>, range: Span, zone: string): Occurrence[] {
  const found: Occurrence[] = [];
  for (const calendar of calendars) {
    for (const event of eventsIn(calendar).values()) {
      for (const instance of instancesWithin(event, range, zone)) found.push(occurrenceOf(event, instance, zone));
    }
  }
  return found.sort((a, b) => a.start - b.start);
}

/** The occurrences of one event that overlap the range. */
export function instancesWithin(event: EventContent, range: Span, zone: string): Instance[] {
  // no zone is a day away from UTC
  const [from, to] = [range.start - DAY, range.end + DAY];
  return instancesStarting(event, from - lengthOf(event.times), to).filter(
    ({ times }) => times.start < to && times.start + lengthOf(times) >= from && overlaps(spanOf(times, zone), range),
  );
}

/** The occurrence that an id names, if the user may read its calendar. An event's id gives its first occurrence. */
export function findOccurrence(world: World, id: string, reader: Account): Occurrence | undefined {
  const item = world.item(id, reader);
  const event = item && eventsIn(item.folder).get(item.number);
  if (!event) return undefined;
  const digits = /#(\d+)$/.exec(id)?.[1];
  const key = digits?.length === 12 ? readStamp(`${digits.slice(0, 8)}T${digits.slice(8)}Z`, 'UTC') : undefined;
  const instance = instanceAt(event, key);
  // the id from before an event got or lost its rule names nothing
  if (!instance || (digits !== undefined && digits !== keyText(instance.key))) return undefined;
  return occurrenceOf(event, instance, reader.timeZone);
}

export function occurrenceOf(event: StoredEvent, instance: Instance, zone: string): Occurrence {
  const { details, times, key, isException } = instance;
  const { start, end } = spanOf(times, zone);
  return { event, details, times, key, isException, start, end };
}

export function occurrenceId({ event, key }: Pick<Occurrence, 'event' | 'key'>): string {
  return `${itemId('occurrence', event.folder.id, event.number)}#${keyText(key)}`;
}

/** The moment at which the occurrence's reminder is due, if it has one. */
export function reminderTimeOf({ details: { reminder }, start }: Occurrence): number | undefined {
  return reminder.isSet ? start - reminder.minutesBeforeStart * MINUTE : undefined;
}

const keyText = (key: number | undefined) => (key === undefined ? '0' : writeDigits(key).replace('T', '').slice(0, 12));
