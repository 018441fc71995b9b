import { startOfDay } from '../../../ui/dates/days.ts';
import type * as api from '../../api/api.ts';
import { Model } from '../../frame/data/Model.ts';
import { shownText } from '../../frame/utils/texts.ts';
import type { CalendarNode } from '../folders/CalendarNode.ts';
import { findCalendar } from './calendarFolders.ts';
import { EventProxy } from './EventProxy.ts';
import { type EventAttendee, type OccurrenceFields, occurrenceFields } from './occurrenceFields.ts';
import { partStatusOf } from './partStatus.ts';
import { addMinutes, describeTimes, type EventTimes, lastDayOf, minutesBetween, t_isEventMultiday } from './times.ts';

/** The shortest travel time that is drawn, in minutes. */
const SHORTEST_TRAVEL = 30;

/**
 * One instance of an event, single or of a series. The object stays the same while it is in the store: reads update it
 * in place, and it keeps its identity when the server gives it another id. Views key their boxes by the object.
 */
export class Occurrence extends Model<OccurrenceFields> implements EventTimes {
  static override readonly fields = occurrenceFields;

  protected static override createProxy(): EventProxy {
    return new EventProxy(Occurrence);
  }

  static getAttendeeCountWithoutCreator(attendees: readonly EventAttendee[]): number {
    return attendees.filter(({ role }) => role !== 'RoleOrganizer').length;
  }

  /** On a day part: the occurrence of which it shows one day. */
  parentRecord: Occurrence | undefined;

  get start(): Date {
    return this.get('start');
  }

  /** Of an all-day occurrence: the midnight that begins its last day. */
  get end(): Date {
    return this.get('end');
  }

  /** As views show it; the field has the whole text. */
  get shownSummary(): string {
    return shownText(this.get('summary'));
  }

  get shownLocation(): string {
    return shownText(this.get('location'));
  }

  get isAllDay(): boolean {
    return this.get('isAllDay');
  }

  get folderId(): string {
    return this.get('folderId');
  }

  /** The day under which lists group it. */
  get groupStart(): Date {
    return this.getDisplayStart(true);
  }

  /** False for a new record until its occurrence has been read: it has none, or the id of its event. */
  hasOwnId(): boolean {
    return !this.phantom && this.id !== this.get('eventId');
  }

  /** The server completes a new event in many ways, but not in these. */
  override isLike(listed: Occurrence): boolean {
    return (
      this.folderId === listed.folderId &&
      this.start.getTime() === listed.start.getTime() &&
      this.end.getTime() === listed.end.getTime() &&
      this.get('summary') === listed.get('summary')
    );
  }

  // Rights

  t_isCreator(): boolean {
    return this.get('access') === 'EAccessCreator';
  }

  t_isInvitee(): boolean {
    return this.get('access') === 'EAccessInvitee';
  }

  isPrivate(): boolean {
    return this.get('isPrivate') === true;
  }

  t_isCancelled(): boolean {
    return this.get('isCancelled');
  }

  t_getFolderRecord(): CalendarNode | undefined {
    return findCalendar(this.folderId);
  }

  /** By the rights on its calendar; without one in the tree it is read-only. */
  t_isReadOnly(): boolean {
    return this.t_getFolderRecord()?.folder.isAccessReadOnly() ?? true;
  }

  /** The server doesn't have it, and must never get its id. */
  isOfMicrosoft(): boolean {
    return this.t_getFolderRecord()?.folder.placeType === 'FPlaceMicrosoft';
  }

  isInPublishedFolder(): boolean {
    return this.t_getFolderRecord()?.folder.published ?? false;
  }

  /** Whether the user may change or delete it at all; guests may, except for its times. */
  isWriteable(): boolean {
    return this.get('access') !== 'EAccessReadOnly' && !this.isInPublishedFolder();
  }

  /** False for another user's private event, of which only the times are known. */
  isPublic(): boolean {
    return !this.isPrivate() || this.get('access') !== 'EAccessReadOnly';
  }

  t_isDraggable(): boolean {
    const folder = this.t_getFolderRecord()?.folder;
    if (!folder || folder.published || !this.t_isCreator()) return false;
    return !this.isPrivate() || folder.isPlaceMailbox();
  }

  /** Of a series, and not changed apart from it. */
  followsSeries(): boolean {
    return this.get('isRecurrent') && !this.get('isException');
  }

  // Attendees

  /** The reply of the calendar's owner; true for a cancelled occurrence, null when the owner isn't invited. */
  getMyPartStatus(calendar = this.t_getFolderRecord()): api.PartStatus | true | null {
    if (this.t_isCancelled()) return true;
    return partStatusOf(this.get('attendees'), calendar?.folder.emailAddress);
  }

  t_isResponded(calendar?: CalendarNode): boolean {
    return this.getMyPartStatus(calendar) !== 'PartNotResponded';
  }

  /** The people, without rooms and equipment. */
  t_getAttendees(): EventAttendee[] {
    return this.get('attendees').filter(({ role }) => role !== 'RoleRoom' && role !== 'RoleEquipment');
  }

  t_getAttendeeCountWithoutCreator(): number {
    return Occurrence.getAttendeeCountWithoutCreator(this.get('attendees'));
  }

  // Times

  t_isMultiday(): boolean {
    return t_isEventMultiday(this);
  }

  /** In minutes of the wall clock. */
  t_getLength(): number {
    return minutesBetween(this.start, this.end);
  }

  /** The time by which lists sort it. An occurrence of several days is sorted by its last one. */
  getDisplayStart(justDay = false): Date {
    if (this.get('isLinked') === 'parent') return lastDayOf(this);
    return justDay ? startOfDay(this.start) : this.start;
  }

  /** The minutes of travel that are drawn: at least half an hour, but beginning no earlier than 00:01. */
  getAdjustedTravelTime(): number {
    const given = this.get('travelMinutes');
    if (!(given > 0)) return 0;
    const travel = Math.max(given, SHORTEST_TRAVEL);
    const sinceMidnight = this.start.getHours() * 60 + this.start.getMinutes();
    return travel <= sinceMidnight ? travel : Math.max(sinceMidnight - 1, 0);
  }

  getStartWithTravelTime(): Date {
    const travel = this.getAdjustedTravelTime();
    return travel === 0 ? this.start : addMinutes(this.start, -travel);
  }

  humanizeEventTimeInfo(excludeSetOutTime = false): string {
    return this.getTimeInfoLines(excludeSetOutTime).join(' ');
  }

  /** The same text in parts, for a line each. */
  getTimeInfoLines(excludeSetOutTime = false): string[] {
    return describeTimes(this, excludeSetOutTime ? 0 : this.get('travelMinutes'));
  }

  /** Makes up for times that are missing or in the wrong order. That is no change to be saved. */
  repairTimes(): void {
    const { start, end }: Partial<EventTimes> = this;
    if (!start) this.put('start', end ?? new Date(0));
    if (!end || end < this.start) this.put('end', this.start);
  }
}
