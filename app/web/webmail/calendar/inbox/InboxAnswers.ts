import * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { parseDate } from '../../locale/parseDate.ts';
import type { Invitation, InvitationAnswers } from '../commands/InvitationAnswers.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { CalendarInbox } from './CalendarInbox.ts';
import type { InboxEntry } from './InboxEntry.ts';

/** Carries out what the user decides about an entry, in the list itself or elsewhere in the calendar. */
export class InboxAnswers {
  readonly #list: CalendarInbox;
  readonly #calendar: InvitationAnswers;

  constructor(list: CalendarInbox, calendar: InvitationAnswers) {
    this.#list = list;
    this.#calendar = calendar;
  }

  /** After a failure the entry stays, with its comment, unless the event is gone. */
  async answer(entry: InboxEntry, status: api.PartStatus): Promise<void> {
    if (entry.isBusy) return;
    // an update that arrives meanwhile hasn't been answered
    const { update } = entry;
    const id = (update.isException ? update.occurrenceId : update.eventId) ?? '';
    this.#list.setBusy(entry, true);
    const { errors, ok, uncertain } = await api.attempt(
      api.Occurrences.setPartStatus({ id, response: { status, message: entry.replyComment } }),
    );
    if (ok) entry.noteAnswered(update);
    else if (uncertain) void this.#list.pair([entry]);
    const isGone = errors.some(({ code }) => code === ErrorCodeNoSuchEntity);
    const dismissal = (ok || isGone) && this.#list.dismiss(update.mailIds);
    this.#list.setBusy(entry, false);
    await Promise.all([dismissal, ok && this.#calendar.onPartStatusSet(invitationOf(entry), status)]);
  }

  acknowledge(entry: InboxEntry): Promise<void> {
    this.#calendar.onAcknowledged(invitationOf(entry));
    return this.#list.dismiss(entry.update.mailIds);
  }

  /** Removes a cancelled meeting from the calendar; its entry follows by `removeNotification`. */
  async deleteEvent(entry: InboxEntry): Promise<void> {
    if (entry.isBusy) return;
    this.#list.setBusy(entry, true);
    await this.#calendar.declineEvent(invitationOf(entry));
    const isGone = this.#list.entries.includes(entry) && (await this.#list.pair([entry])).length > 0;
    const dismissal = isGone && this.#list.dismiss(entry.update.mailIds);
    this.#list.setBusy(entry, false);
    await dismissal;
  }

  /** The editor has answered: an exception alone, any other occurrence for its whole event. */
  noteAnswered(record: Occurrence): Promise<void> {
    const entries = record.get('isException')
      ? this.#ofException(record)
      : this.#ofEvent(record).filter(({ update }) => !update.isException);
    for (const entry of entries) entry.noteAnswered(entry.update);
    return this.#dismiss(entries);
  }

  /** The user has deleted an occurrence. The invitation to a series outlasts single ones. */
  removeNotification(record: Occurrence, scope: api.ModificationType): Promise<void> {
    const isOfSeries = record.get('isRecurrent') || record.get('isException');
    const isWhole = !isOfSeries || scope === 'modifyAll' || scope === 'modifyMasterEvent';
    return this.#dismiss(isWhole ? this.#ofEvent(record) : this.#ofException(record));
  }

  #ofEvent(record: Occurrence): InboxEntry[] {
    return this.#list.entries.filter(({ update }) => update.eventId === record.get('eventId'));
  }

  #ofException({ id }: Occurrence): InboxEntry[] {
    return this.#list.entries.filter(({ update }) => update.isException && update.occurrenceId === id);
  }

  #dismiss(entries: readonly InboxEntry[]): Promise<void> {
    return this.#list.dismiss(entries.flatMap(({ update }) => update.mailIds));
  }
}

function invitationOf({ update, event }: InboxEntry): Invitation {
  const { type = 'EUpdateRequest', isException = false, eventId = '', occurrenceId = '', eventFolderId = '' } = update;
  // a corrupted update has no times: days that are never loaded make the calendar ask for the occurrence
  const [start, end] = [update.start, update.end].map((text) => parseDate(text, event?.isAllDay ? 'isoDate' : 'iso'));
  const times = start && end ? { start, end } : { start: new Date(0), end: new Date(0) };
  const paired = event && { id: event.id, isCancelled: event.isCancelled };
  return { type, isException, eventId, occurrenceId, eventFolderId, ...times, event: paired };
}
