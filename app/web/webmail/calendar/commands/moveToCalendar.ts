/*
 * Reduces the selection to the records that have to move, lets the editor's checks and then a
 * question about series stop the whole move, and only after that writes the new `folderId` to each
 * record.
 */
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { ownersOf } from './EventSelection.ts';
import type { EventWrites } from './EventWrites.ts';
import type { EditorFeature } from './editorSeam.ts';
import { ask, moveSeriesQuestion } from './questions.ts';

export interface MoveParts extends Pick<EditorFeature, 'controlDataBeforeMoveToCalendar'> {
  writes: EventWrites;
}

/** Moves occurrences to another calendar: a series as a whole, an exception alone. */
export async function moveToCalendar(
  { calendars, messages }: CalendarContext,
  { writes, controlDataBeforeMoveToCalendar }: MoveParts,
  given: readonly Occurrence[],
  folderId: string,
): Promise<void> {
  // Two selected occurrences of one series would write the series twice, so only the first is
  // kept. Records that are already in the target calendar drop out.
  const records = ownersOf(given).filter(
    (record, place, all) =>
      record.folderId !== folderId && all.findIndex((other) => isSameEvent(other, record)) === place,
  );
  // The checks run once, with the last record's folder and values. If no record is left, the move
  // ends here without a question.
  const last = records.at(-1);
  const [to, from] = [calendars.get(folderId)?.folder, last?.t_getFolderRecord()?.folder];
  if (!last || !to || !from || !(await controlDataBeforeMoveToCalendar(to, from, last.getData()))) return;
  const seriesCount = records.filter((record) => record.get('isRecurrent')).length;
  if (seriesCount > 0 && (await ask(messages(), moveSeriesQuestion(seriesCount))) !== 'yes') return;
  await Promise.all(
    records.map((record) => {
      const modification = record.get('isRecurrent') ? 'modifyAll' : 'modifyThis';
      return writes.updateEvent(record, { folderId, modification }, { selectUpdated: true });
    }),
  );
}

function isSameEvent(one: Occurrence, other: Occurrence): boolean {
  // Records that aren't recurrent match only themselves, even when they share an `eventId`.
  return one === other || (one.get('isRecurrent') && one.get('eventId') === other.get('eventId'));
}
