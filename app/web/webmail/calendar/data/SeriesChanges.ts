import { addDays, daysBetween } from '../../../ui/dates/days.ts';
import type * as api from '../../api/api.ts';
import { isUncertain } from '../../api/calls/attempt.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { movedDays } from './movedRule.ts';
import type { Occurrence } from './Occurrence.ts';
import type { OccurrenceValues } from './occurrenceFields.ts';
import type { Refusal } from './storeTypes.ts';
import type { EventTimes } from './times.ts';

/** Where an occurrence takes place: in which series and calendar, and when. With the title that it has there. */
export interface Place extends EventTimes {
  eventId: string | undefined;
  folderId: string;
  summary: string;
}

interface SeriesChange {
  /** The occurrence that the user has changed, with the others. */
  record: Occurrence;
  formerEventId: string | undefined;
  /** The first occurrence that follows; all of them without it. */
  from: Date | undefined;
  /** The day from which the days to the other occurrences are counted. */
  day: Date;
  to: EventTimes & { folderId: string; summary?: string };
  /** When the answer came. */
  answered?: number;
  /** No usable answer came: the record has its former values again, and the server perhaps the new ones. */
  isLost?: boolean;
}

/**
 * The user's own changes of whole series. They give the other occurrences new ids, and may give them another event, time
 * and calendar, which is known here before a read brings them.
 */
export class SeriesChanges {
  readonly #changes: SeriesChange[] = [];

  /** A write is about to change the record's series. The result takes the outcome. */
  begin(
    record: Occurrence,
    {
      start = record.start,
      end = record.end,
      isAllDay = record.isAllDay,
      folderId = record.folderId,
      summary,
    }: OccurrenceValues,
    scope: api.ModificationType,
  ): (refusal: Refusal | undefined) => void {
    const hasOtherDays = movedDays(record.get('rule').preciseBy ?? {}, record.start, start) !== undefined;
    const change: SeriesChange = {
      record,
      formerEventId: record.get('eventId'),
      from: scope === 'modifyAllFollowing' ? record.start : undefined,
      day: hasOtherDays ? record.start : start,
      to: { start, end, isAllDay, folderId, summary },
    };
    this.#changes.push(change);
    return (refusal) => {
      change.answered = nextOrder();
      change.isLost = refusal && isUncertain(refusal.error);
      if (refusal && !change.isLost) this.#changes.splice(this.#changes.indexOf(change), 1);
    };
  }

  /** Where the occurrence should be by now. `isKnownSince`: whether it was read after that time. */
  placeOf(record: Occurrence, isKnownSince: (order: number) => boolean): Place {
    const { start, end, isAllDay, folderId } = record;
    let place: Place = {
      start,
      end,
      isAllDay,
      folderId,
      eventId: record.get('eventId'),
      summary: record.get('summary'),
    };
    for (const { record: changed, formerEventId, from, day, to, answered, isLost } of this.#changes) {
      if (place.eventId !== formerEventId || (from && place.start < from)) continue;
      if (changed === record ? !isLost : answered !== undefined && isKnownSince(answered)) continue;
      const days = changed === record ? 0 : daysBetween(day, place.start);
      const { summary = place.summary } = to;
      const eventId = changed.get('eventId');
      place = { ...to, start: addDays(to.start, days), end: addDays(to.end, days), eventId, summary };
    }
    return place;
  }
}
