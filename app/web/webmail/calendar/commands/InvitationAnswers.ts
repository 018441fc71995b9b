import type * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { RangeLoader } from '../loading/RangeLoader.ts';
import type { EventEditing } from './EventEditing.ts';
import type { EventRemoval } from './EventRemoval.ts';

/** An entry of the list of invitations, as far as the calendar needs it. */
export interface Invitation {
  type: api.EventUpdateType;
  isException: boolean;
  eventId: string;
  occurrenceId: string;
  eventFolderId: string;
  start: Date;
  end: Date;
  /** The occurrence with which the list has paired it. */
  event?: { id?: string; isCancelled?: boolean };
}

export interface InvitationParts {
  loader: RangeLoader;
  removal: EventRemoval;
  editing: EventEditing;
}

/** Applies the user's answers in the list of invitations to the calendar. */
export class InvitationAnswers {
  readonly #context: CalendarContext;
  readonly #parts: InvitationParts;

  constructor(context: CalendarContext, parts: InvitationParts) {
    this.#context = context;
    this.#parts = parts;
  }

  /** The server has accepted the answer. */
  async onPartStatusSet(entry: Invitation, status: api.PartStatus): Promise<void> {
    if (status === 'PartDeclined') return this.declineEvent(entry);
    this.#closeEditorOf(entry);
    const record = this.findEventByNotification(entry);
    if (record) await this.#context.store.t_loadById([record.id], record);
  }

  /** The user has taken note of the entry. */
  onAcknowledged(entry: Invitation): void {
    if (entry.event?.isCancelled) this.#closeEditorOf(entry);
  }

  /** Removes a declined or cancelled meeting. */
  async declineEvent(entry: Invitation): Promise<void> {
    const { store, calendars } = this.#context;
    const { eventFolderId } = entry;
    if (!this.findEventByNotification(entry)) {
      const mayBeThere =
        !calendars.isChecked(eventFolderId) || this.#parts.loader.isOutOfLoadedRange(entry, eventFolderId);
      // days count as loaded as soon as they are requested
      if (mayBeThere || store.isLoading())
        await store.refresh([entry.occurrenceId], undefined, [ErrorCodeNoSuchEntity]);
    }
    const record = this.findEventByNotification(entry);
    if (record) await this.#parts.removal.removeEventFromStore([record], scopeOf(entry));
  }

  findEventByNotification({ type, isException, eventId, occurrenceId }: Invitation): Occurrence | undefined {
    const { store } = this.#context;
    if (isException) {
      const record = store.getById(occurrenceId);
      return record?.get('isException') ? record : undefined;
    }
    const ofEvent = store.allRecords.filter((record) => !record.parentRecord && record.get('eventId') === eventId);
    // an exception is always removed alone, and the series would stay
    return ofEvent.find((record) => !record.get('isException')) ?? (type === 'EUpdateCancel' ? ofEvent[0] : undefined);
  }

  #closeEditorOf({ event }: Invitation): void {
    const { editing } = this.#parts;
    if (event?.id !== undefined && editing.record?.id === event.id) editing.close();
  }
}

function scopeOf({ event, isException }: Invitation): api.ModificationType {
  if (event?.isCancelled) return 'modifyAll';
  return isException ? 'modifyThis' : 'modifyMasterEvent';
}
