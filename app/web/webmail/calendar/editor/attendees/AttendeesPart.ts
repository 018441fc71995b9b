/*
 * Connects the attendee list with the form. Events of the guest field, the Where field, the times
 * and the grid change the list or the availability; `#refresh` then requests what is needed and
 * `#show` hands the result to the views. `fill` starts an event, `follow` takes in a newer record
 * and `close` lets go of it. The room is matched after each reload of the list, since that forgets
 * which row belongs to the location.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { areSameDays } from '../../../../ui/dates/days.ts';
import { msg } from '../../../frame/application/Msg.ts';
import { tr } from '../../../locale/translate.ts';
import type { EventAttendee, OccurrenceValues } from '../../data/occurrenceFields.ts';
import type { EventTimes } from '../../data/times.ts';
import { type EditedEvent, EditorPart, type Invalid, isTouched } from '../EditorPart.ts';
import type { EditorPanel } from '../form/EditorPanel.ts';
import type { StartEndFields } from '../times/StartEndFields.ts';
import { AttendeeList } from './AttendeeList.ts';
import { AttendeesField } from './AttendeesField.ts';
import { FreeBusyPanel } from './FreeBusyPanel.ts';
import { MeetingAvailability } from './MeetingAvailability.ts';

/** After the last key in the Where field, in milliseconds. */
const ROOM_MATCH_DELAY = 80;

const findText = () => tr('Find meeting time…', 'calendar');

/** Guests, the room that the Where field names, their statuses, and the availability grid. */
export class AttendeesPart extends EditorPart {
  readonly field = new AttendeesField();
  readonly grid = new FreeBusyPanel();
  readonly showHideFreeBusy = new Button({
    itemId: 'showHideFreeBusy',
    cls: 'showHideFreeBusy',
    iconCls: 'findTime',
    isFlat: true,
    run: () => this.#toggleGrid(),
  });

  readonly #panel: EditorPanel;
  readonly #times: StartEndFields;
  readonly #list = new AttendeeList();
  readonly #availability = this.own(new MeetingAvailability());
  readonly #roomMatch = this.timer(() => this.#matchRoom());
  /**
   * Undefined before `fill` and after `close`. Rooms aren't matched and nothing is shown then.
   */
  #event: EditedEvent | undefined;

  constructor(panel: EditorPanel, times: StartEndFields) {
    super();
    this.#panel = panel;
    this.#times = times;
    const { field, grid } = this;
    const { location } = panel.fields;
    panel.attendeesContainer.add(field);
    panel.attendeesContainer.add(this.showHideFreeBusy);
    panel.fbContainer.add(grid);

    this.listen(field, 'addrow', (people) => {
      this.#list.add(people);
      this.#changed();
      // New guests are appended, and `#changed` has already passed their rows to the field.
      field.scrollToEnd();
    });
    this.listen(field, 'removerow', ({ emailAddress }) => {
      this.#list.remove(emailAddress);
      this.#changed();
    });
    // Each change starts the delay anew, so a room is looked up when typing pauses. A pick below
    // needs no delay and counts as chosen.
    this.listen(location, 'change', () => this.#roomMatch.restart(ROOM_MATCH_DELAY));
    this.listen(location, 'select', () => this.#matchRoom(true));
    this.listen(location, 'load', () => this.#matchRoom());
    this.listen(location, 'resourceiconright', () => this.#event?.rights.canInvite === true);
    this.listen(times, 'timechange', (changed) => this.#onTimeChange(changed));
    this.listen(grid, 'datechanged', (_, day) => this.#showDay(day));
    this.#availability.on('load', () => this.#show());
  }

  fill(event: EditedEvent): void {
    const { record, rights } = event;
    // Clears the former event first, including a pending room match. The list has to be loaded
    // before `#take`, which matches the room against it.
    this.close();
    this.field.reset(!rights.isCreator);
    this.#list.load(record.get('attendees'), rights.isCreator);
    this.#take(event);
    // Not awaited: the rooms may come later, and the field's 'load' event then matches again.
    if (rights.canInvite) void this.#panel.fields.location.loadRooms();
  }

  follow(event: EditedEvent): void {
    // Unlike `reset`, this leaves the text in the input and an unfolded list as they are.
    this.field.setReadOnly(!event.rights.isCreator);
    this.#list.follow(event.record.get('attendees'), event.rights.isCreator);
    this.#take(event);
  }

  restore({ attendees }: OccurrenceValues): void {
    if (attendees) this.#list.restore(attendees);
    this.#matchRoom();
  }

  getValues(): OccurrenceValues {
    const event = this.#event;
    // An unchanged list may still hold a row for a room that the location merely names, so the
    // record's own attendees are returned. A new event has its list returned in any case.
    const isAsStored = event && !event.rights.isNew && !this.#list.isDirty();
    return { attendees: isAsStored ? event.record.get('attendees') : this.#list.all };
  }

  getChanges(): OccurrenceValues {
    return this.#list.isDirty() ? { attendees: this.#list.all } : {};
  }

  override isChanged(): boolean {
    // Text in the input counts before it has become a guest, so it isn't lost unnoticed.
    return this.#list.isDirty() || this.field.peopleCombo.isDirty();
  }

  override commit(): void {
    // A room typed less than 80 ms ago is still waiting for its match and would be missing from
    // what is saved.
    this.#roomMatch.flush();
    this.field.addTyped();
  }

  override validate(): Invalid {
    return { count: this.field.peopleCombo.validate() ? 0 : 1 };
  }

  override exchangeOrganizer(organizer: EventAttendee): void {
    this.#list.exchangeOrganizer(organizer);
    this.#changed();
  }

  override close(): void {
    this.#event = undefined;
    this.#roomMatch.cancel();
    this.#availability.reset();
    this.grid.setDay(undefined);
    this.field.reset(false);
  }

  /**
   * The order matters: `#matchRoom` reads the rights from `#event`, and its refresh needs the
   * meeting's new time.
   */
  #take(event: EditedEvent): void {
    this.#event = event;
    this.#availability.setMeeting(this.#times.getValues(), event.record);
    this.#matchRoom();
  }

  /** Always by what Where holds now, also when the list of rooms comes late. */
  #matchRoom(isPicked = false): void {
    // This run does the work of a pending one.
    this.#roomMatch.cancel();
    const rights = this.#event?.rights;
    if (!rights) return;
    const { location } = this.#panel.fields;
    const isChosen = isPicked || isTouched(location);
    // For a stored text and a user who can't invite, the offered rooms aren't consulted. The list
    // still finds a booked room by its name.
    const room = isChosen || rights.canInvite ? location.getResourceByValue() : undefined;
    this.#list.setLocation(location.getValue(), room, isChosen);
    this.#changed();
  }

  #onTimeChange(times: EventTimes): void {
    if (!this.#event) return;
    const availability = this.#availability;
    availability.setMeeting(times, this.#event.record);
    // An open grid moves to the day of the new start; `#showDay` refreshes as well.
    if (availability.day) this.#showDay(times.start);
    else this.#refresh();
  }

  #toggleGrid(): void {
    const times = this.#times.getTimes();
    // Closing works with any times. Opening needs valid ones, and an end equal to the start will
    // do.
    if (this.#availability.day) this.#showDay(undefined);
    else if (times && times.end >= times.start) {
      this.#showDay(times.start);
      this.grid.el.scrollIntoView({ block: 'nearest' });
    } else {
      const text = tr(
        "'Find meeting time' cannot be used because the start or end time of the event is not valid. Set valid event times first.",
        'calendar',
      );
      msg().alert(findText(), text);
    }
  }

  #showDay(day: Date | undefined): void {
    const availability = this.#availability;
    availability.setDay(day);
    this.#refresh();
    // Comes after the refresh, which gives the grid its day and meeting. On a day other than that
    // of the start there is nothing to reveal.
    if (day && availability.meeting && areSameDays(day, availability.meeting.start)) this.grid.revealMeeting();
  }

  /**
   * For changes of the list. A new time or another day calls `#refresh` alone, as the attendees
   * are the same.
   */
  #changed(): void {
    this.#refresh();
    this.notifyChange();
  }

  #refresh(): void {
    if (this.#event?.rights.canInvite) {
      // The Where field shows a status for the offered rooms too, so they are asked about along
      // with the guests.
      const rooms = this.#panel.fields.location.rooms.map(({ address }) => this.#participant(address));
      this.#availability.load([...this.#list.listed, ...rooms], this.#list.organizerFirst);
    }
    // Draws at once with what is known; the availability's 'load' event draws again.
    this.#show();
  }

  #show(): void {
    if (!this.#event) return;
    const { canInvite, isCreator } = this.#event.rights;
    const [list, availability] = [this.#list, this.#availability];
    const { day, meeting } = availability;
    const listed = list.listed.map((attendee) => ({ attendee, status: availability.statusOf(attendee) }));
    const rows = list.organizerFirst.map((attendee) => ({ attendee, intervals: availability.intervalsOf(attendee) }));
    // The creator needs the input even without guests. Others see the field only if it has
    // somebody to list.
    this.#panel.attendeesContainer.setVisible(isCreator || (list.hasAttendees && listed.length > 0));
    this.#panel.fields.location.setPartStatuses(({ address }) => availability.statusOf(this.#participant(address)));
    this.field.setRows(listed, day !== undefined);
    this.grid.setDay(day && meeting && { day, meeting, rows });
    // While the grid is open the button stays, even if the last guest is removed, since it also
    // closes the grid.
    this.showHideFreeBusy.setVisible(day !== undefined || (canInvite && list.hasAttendees));
    this.showHideFreeBusy.setText(day ? tr('Hide meeting times', 'calendar') : findText());
  }

  /** A booked room has its answer. */
  #participant(emailAddress: string): EventAttendee {
    return this.#list.get(emailAddress) ?? { emailAddress };
  }
}
