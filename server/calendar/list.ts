import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Call } from '../api/call.ts';
import { foldersNamed } from '../api/itemList.ts';
import { fold } from '../api/query.ts';
import type { Folder } from '../world/folder.ts';
import { readStamp } from '../world/zone.ts';
import type { Details, Instance, StoredEvent } from './event.ts';
import { eventsIn, instancesWithin, type Occurrence, occurrenceOf, occurrencesBetween } from './occurrences.ts';
import { isHidden } from './record.ts';
import { exceptionsOf, instanceAt, nearestRegular } from './series.ts';
import { DAY, spanOf } from './times.ts';

type Matcher = (event: StoredEvent, details: Details) => boolean;

const searchTexts = new WeakMap<Details, string>();

/**
 * The occurrences that a query asks for. Conditions on `start` and `end` together mean every occurrence that overlaps
 * that range. Without a range, a series counts once, and so does each of its exceptions.
 */
export function listOccurrences(
  call: Call,
  folderIds: readonly string[],
  query: ApiRecord<'SearchQuery'>,
): Occurrence[] {
  const calendars = foldersNamed(call, folderIds, 'FCalendar');
  const zone = call.account.timeZone;
  const valuesOf = (name: string) =>
    (query.conditions ?? []).filter(({ fieldName }) => fieldName === name).map(({ value }) => String(value ?? ''));
  const [start, end, searchTime] = ['start', 'end', 'searchTime'].map((name) =>
    readStamp(valuesOf(name)[0] ?? '', zone),
  );
  const matches = matcher(call, valuesOf('QUICKSEARCH'));

  if (start !== undefined && end !== undefined) {
    const found = occurrencesBetween(calendars, { start, end }, zone).filter((one) => matches(one.event, one.details));
    return searchTime === undefined ? found : comingFirst(found, searchTime);
  }
  const now = searchTime ?? start ?? call.world.clock.now();
  const hits = search(calendars, matches, now, zone);
  return comingFirst(
    hits.filter((hit) => hit.end >= (start ?? hit.end) && (end === undefined || hit.start < end)),
    now,
  );
}

/** Every word must occur in what the user may read. */
function matcher({ account }: Call, texts: string[]): Matcher {
  const words = texts.flatMap((text) => fold(text).split(/\s+/)).filter(Boolean);
  return (event, details) => {
    if (words.length === 0) return true;
    if (isHidden(event, details, account)) return false;
    const text = searchTexts.get(details) ?? fold(`${details.summary}\n${details.location}\n${details.description}`);
    searchTexts.set(details, text);
    return words.every((word) => text.includes(word));
  };
}

function search(calendars: Folder[], matches: Matcher, now: number, zone: string): Occurrence[] {
  const hits: Occurrence[] = [];
  for (const event of calendars.flatMap((calendar) => [...eventsIn(calendar).values()])) {
    const regular = matches(event, event.details) ? nextOrLast(event, now, zone) : undefined;
    if (regular) hits.push(occurrenceOf(event, regular, zone));
    for (const exception of exceptionsOf(event)) {
      if (matches(event, exception.details)) hits.push(occurrenceOf(event, exception, zone));
    }
  }
  return hits;
}

/** Of the occurrences that are no exceptions, the first that hasn't ended, else the last. */
function nextOrLast(event: StoredEvent, now: number, zone: string): Instance | undefined {
  if (!event.rule) return instanceAt(event, undefined);
  const running = instancesWithin(event, { start: now, end: now + 1 }, zone).find(({ isException }) => !isException);
  if (running) return running;
  // the series' clock may be up to a day behind UTC
  let next = nearestRegular(event, now - DAY, 'next');
  while (next && spanOf(next.times, zone).start < now) next = nearestRegular(event, next.times.start + 1000, 'next');
  return next ?? nearestRegular(event, now + DAY, 'previous');
}

/** What hasn't ended by start, then the past, latest first. */
function comingFirst(occurrences: Occurrence[], now: number): Occurrence[] {
  const isPast = ({ start, end }: Occurrence) => end <= now && start < now;
  const coming = occurrences.filter((one) => !isPast(one)).sort((a, b) => a.start - b.start);
  return [...coming, ...occurrences.filter(isPast).sort((a, b) => b.start - a.start)];
}
