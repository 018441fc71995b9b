import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import type { EventAttendee } from '../../data/occurrenceFields.ts';
import type { DateRange, EventTimes } from '../../data/times.ts';
import { isSameRange } from '../times/timeRules.ts';
import { Availability } from './Availability.ts';
import { type AttendeeStatus, type BusyInterval, dayOf, isReply, spanOf, statusDuring } from './status.ts';

export interface MeetingAvailabilityEvents extends SourceEvents {
  /** An answer has come. */
  load: [];
}

type Participant = Pick<EventAttendee, 'emailAddress' | 'partStatus'>;

/**
 * What is known of guests and rooms at the meeting's time, and on the day that the grid shows. Statuses are derived
 * whenever they are asked for, never stored. A meeting within one day shares that day's request with the grid.
 */
export class MeetingAvailability extends Source {
  declare readonly events: MeetingAvailabilityEvents;

  #meeting: DateRange | undefined;
  /** Replies were given for the time that the server holds. */
  #areRepliesValid = true;
  #ofMeeting: Availability | undefined;
  #ofDay: Availability | undefined;

  get meeting(): DateRange | undefined {
    return this.#meeting;
  }

  /** The grid's day; missing while the grid is closed. */
  get day(): DateRange | undefined {
    return this.#ofDay?.range;
  }

  setMeeting(times: EventTimes, stored: EventTimes): void {
    const meeting = spanOf(times);
    this.#areRepliesValid = isSameRange(meeting, spanOf(stored));
    if (this.#meeting && isSameRange(meeting, this.#meeting)) return;
    this.#meeting = meeting;
    const day = dayOf(meeting.start);
    this.#use(this.#covering(meeting.end <= day.end ? day : meeting), this.#ofDay);
  }

  setDay(day: Date | undefined): void {
    this.#use(this.#ofMeeting, day && this.#covering(dayOf(day)));
  }

  /** Drops all that is known, and all answers that are still to come. */
  reset(): void {
    this.#meeting = undefined;
    this.#use(undefined, undefined);
  }

  /** Asks for what is missing: the status of `marked`, and the shown day of `rows`. */
  load(marked: readonly Participant[], rows: readonly Participant[]): void {
    const addresses = (people: readonly Participant[]) => people.map(({ emailAddress = '' }) => emailAddress);
    this.#ofDay?.load(addresses(rows));
    this.#ofMeeting?.load(addresses(marked.filter((one) => !this.#replyOf(one))));
  }

  statusOf(participant: Participant): AttendeeStatus {
    const intervals = this.#ofMeeting?.of(participant.emailAddress);
    const availability = intervals && this.#meeting && statusDuring(this.#meeting, intervals);
    return this.#replyOf(participant) ?? availability ?? 'NotLoadedYet';
  }

  intervalsOf({ emailAddress }: Participant): readonly BusyInterval[] | undefined {
    return this.#ofDay?.of(emailAddress);
  }

  #replyOf({ partStatus }: Participant): AttendeeStatus | undefined {
    return this.#areRepliesValid && isReply(partStatus) ? partStatus : undefined;
  }

  #covering(range: DateRange): Availability {
    const known = [this.#ofMeeting, this.#ofDay].find((one) => one && isSameRange(one.range, range));
    known?.expire();
    if (known) return known;
    const fresh = this.own(new Availability(range));
    fresh.on('load', () => this.fire('load'));
    return fresh;
  }

  #use(ofMeeting: Availability | undefined, ofDay: Availability | undefined): void {
    for (const former of [this.#ofMeeting, this.#ofDay])
      if (former !== ofMeeting && former !== ofDay) former?.destroy();
    this.#ofMeeting = ofMeeting;
    this.#ofDay = ofDay;
  }
}
