import type { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceStore } from '../data/OccurrenceStore.ts';

/**
 * Returns a function that finds the occurrence's record later on. One that was moved out of the loaded days comes back
 * as another record. A change of "Future Events" even gives it another id: then it is the occurrence of a series that
 * has newly appeared at the same time in the same calendar.
 */
export function trackOccurrence(store: OccurrenceStore, record: Occurrence): () => Occurrence | undefined {
  const inItsPlace = () =>
    store
      .t_getEventsRange(record.start, record.end, false, record.folderId)
      .filter((other) => !other.parentRecord && !other.phantom && other.get('isRecurrent'))
      .filter(({ start, end }) => start.getTime() === record.start.getTime() && end.getTime() === record.end.getTime());
  const isRecurrent = record.get('isRecurrent');
  const knownSeries = new Set(isRecurrent ? inItsPlace().map((other) => other.get('eventId')) : []);
  return () =>
    store.getById(record.id) ??
    (isRecurrent ? inItsPlace().find((other) => !knownSeries.has(other.get('eventId'))) : undefined);
}
