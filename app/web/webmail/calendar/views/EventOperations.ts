import { addDays, startOfDay } from '../../../ui/dates/days.ts';
import type { Occurrence } from '../data/Occurrence.ts';

export interface OccurrenceSource {
  /** What the checked calendars have in the range. */
  t_getEventsRange(start: Date, end: Date): readonly Occurrence[];
}

/** Picks the occurrences that a grid shows. */
export class EventOperations {
  readonly #store: OccurrenceSource;

  constructor(store: OccurrenceSource) {
    this.#store = store;
  }

  /** From the start of one day up to that of another, in display order, whatever the store's own order is. */
  t_getEvents(start: Date, end = addDays(start, 1)): Occurrence[] {
    return this.#store
      .t_getEventsRange(start, startOfDay(end))
      .filter(({ parentRecord }) => !parentRecord)
      .map(sortKey)
      .sort((a, b) => a.start - b.start || b.end - a.end || compare(a.summary, b.summary))
      .map(({ record }) => record);
  }
}

function sortKey(record: Occurrence) {
  return {
    record,
    start: record.getStartWithTravelTime().getTime(),
    end: record.end.getTime(),
    summary: record.get('summary').toLowerCase(),
  };
}

const compare = (a: string, b: string): number => (a < b ? -1 : Number(a > b));
