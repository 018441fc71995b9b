import { EditConflicts, type EditQuestions } from '../../common/items/EditConflicts.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventAttendee, OccurrenceFields, OccurrenceValues } from '../data/occurrenceFields.ts';

/** Sees to it that the event editor overwrites nothing unasked that others have written since it opened. */
export class EventConflicts {
  readonly #opened: OccurrenceFields;
  readonly #conflicts: EditConflicts;

  constructor(record: Occurrence, questions: Pick<EditQuestions, 'askAboutConflict'>) {
    this.#opened = savedValues(record);
    this.#conflicts = new EditConflicts(record.id, { ...this.#opened }, questions);
  }

  /** Gives what is to be written, or nothing when the user goes on editing. */
  settle(values: OccurrenceValues, record: Occurrence): Promise<OccurrenceValues | undefined> {
    const current = savedValues(record);
    const { attendees } = this.#opened;
    // a guest's reply is no change of the list
    const hasSameGuests = addressesOf(current.attendees) === addressesOf(attendees);
    return this.#conflicts.settle(values, { ...current, ...(hasSameGuests && { attendees }) });
  }
}

/** Without what the user has changed and the server hasn't accepted yet. */
const savedValues = (record: Occurrence) => (record.savedVersion() ?? record).getData();

const addressesOf = (attendees: readonly EventAttendee[]) =>
  attendees
    .map(({ emailAddress = '' }) => emailAddress.toLowerCase())
    .sort()
    .join();
