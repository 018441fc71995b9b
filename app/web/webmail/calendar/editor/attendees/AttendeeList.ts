import { shownText } from '../../../frame/utils/texts.ts';
import type { EventAttendee } from '../../data/occurrenceFields.ts';
import type { Room } from '../form/rooms.ts';

/** An address is the same in any letter case. */
export const addressKey = (address = ''): string => address.trim().toLowerCase();

/** By an organizer's row, the guest that he was before his calendar was chosen. A refused save brings back the same rows. */
const guestRows = new WeakMap<EventAttendee, EventAttendee[]>();

const keyOf = ({ emailAddress }: EventAttendee) => addressKey(emailAddress);

/**
 * Everybody who takes part in the edited event, each address once: the organizer, the guests, and the room that the
 * Where field names. The attendee field, the availability grid and what is saved are three views of it.
 */
export class AttendeeList {
  #rows = new Map<string, EventAttendee>();
  /** What the server holds. */
  #stored = new Map<string, EventAttendee>();
  #isCreator = false;
  #locationKey: string | undefined;
  /** The stored location names a room that isn't booked. Its row is no change until the user chooses the room. */
  #isLocationImplied = false;

  /** In the order in which they are saved. */
  get all(): EventAttendee[] {
    return [...this.#rows.values()];
  }

  /** Those whom the attendee field lists: neither the user as organizer nor the room of the location. */
  get listed(): EventAttendee[] {
    return this.all.filter((row) => keyOf(row) !== this.#locationKey && !(this.#isCreator && isOrganizer(row)));
  }

  get organizerFirst(): EventAttendee[] {
    const { all } = this;
    return [...all.filter(isOrganizer), ...all.filter((row) => !isOrganizer(row))];
  }

  /** Rooms are attendees too. */
  get hasAttendees(): boolean {
    return this.all.some((row) => !isOrganizer(row));
  }

  get(address: string): EventAttendee | undefined {
    return this.#rows.get(addressKey(address));
  }

  /** Compares who takes part; the order, names and answers are ignored. */
  isDirty(): boolean {
    const keys = this.#chosenKeys;
    return keys.length !== this.#stored.size || keys.some((key) => !this.#stored.has(key));
  }

  /** Begins anew with what the server holds. `setLocation` follows. */
  load(stored: readonly EventAttendee[], isCreator: boolean): void {
    this.#stored = byAddress(stored);
    this.#isCreator = isCreator;
    this.#reset(this.#stored.values());
  }

  /** The server's list has changed: whom the user has added or removed stays so. `setLocation` follows. */
  follow(stored: readonly EventAttendee[], isCreator: boolean): void {
    const before = this.#stored;
    const added = this.#chosenKeys.flatMap((key) => (before.has(key) ? [] : (this.#rows.get(key) ?? [])));
    const kept = stored.filter((row) => this.#rows.has(keyOf(row)) || !before.has(keyOf(row)));
    this.#stored = byAddress(stored);
    this.#isCreator = isCreator;
    this.#reset([...kept, ...added]);
  }

  /** Shows a list that the server has refused, as a change. `setLocation` follows. */
  restore(attendees: readonly EventAttendee[]): void {
    this.#reset(attendees);
  }

  /** An address that is there already makes no second row. */
  add(people: readonly Pick<EventAttendee, 'displayName' | 'emailAddress'>[]): void {
    for (const { displayName = '', emailAddress } of people) {
      if (emailAddress) this.#put({ displayName, emailAddress, role: 'RoleRequiredAttendee', isNotified: false });
    }
  }

  remove(address: string | undefined): void {
    this.#rows.delete(addressKey(address));
  }

  /** Removes the former organizer, and the new one from among the guests until he gives way again. */
  exchangeOrganizer(organizer: EventAttendee): void {
    const key = keyOf(organizer);
    const stored = this.#stored.get(key);
    const next = stored && isOrganizer(stored) ? stored : organizer;
    const guests = this.all.flatMap((row) => (isOrganizer(row) ? (guestRows.get(row) ?? []) : row));
    const asGuest = guests.filter((row) => keyOf(row) === key);
    guestRows.set(next, asGuest);
    this.#rows = byAddress([next, ...guests]);
  }

  /**
   * Books the room in the Where field, in place of the previous one.
   * @param room the offered room with this name; a booked room is also known without the list of rooms
   * @param isChosen the text is the user's, and not the stored one
   */
  setLocation(text: string, room: Room | undefined, isChosen: boolean): void {
    const next = room ? roomRow(room) : this.#roomNamed(text);
    const key = next && keyOf(next);
    if (key === this.#locationKey) this.#isLocationImplied &&= !isChosen;
    else {
      if (this.#locationKey !== undefined) this.#rows.delete(this.#locationKey);
      const present = key === undefined ? undefined : this.#rows.get(key);
      // a room that the user has invited like a guest stays a guest
      const staysGuest = present !== undefined && isChosen && present.role !== 'RoleRoom';
      this.#locationKey = staysGuest ? undefined : key;
      this.#isLocationImplied = key !== undefined && !present && !isChosen && !this.#stored.has(key);
      if (next) this.#put(next);
    }
  }

  get #chosenKeys(): string[] {
    return [...this.#rows.keys()].filter((key) => !this.#isLocationImplied || key !== this.#locationKey);
  }

  /** An attendee who is removed and added again is still in the server's list, with the same answer. */
  #put(row: EventAttendee): void {
    const key = keyOf(row);
    const stored = this.#stored.get(key);
    if (!this.#rows.has(key)) this.#rows.set(key, stored && !isOrganizer(stored) ? stored : row);
  }

  #roomNamed(text: string): EventAttendee | undefined {
    const name = addressKey(text);
    if (name === '') return undefined;
    return [...this.#rows.values(), ...this.#stored.values()].find(
      (row) => row.role === 'RoleRoom' && (addressKey(row.displayName) === name || keyOf(row) === name),
    );
  }

  #reset(rows: Iterable<EventAttendee>): void {
    this.#rows = byAddress(rows);
    this.#locationKey = undefined;
    this.#isLocationImplied = false;
  }
}

export const isOrganizer = ({ role }: EventAttendee): boolean => role === 'RoleOrganizer';

/** The name as it is shown, or else the address. */
export const nameOf = ({ displayName, emailAddress = '' }: EventAttendee): string =>
  shownText(displayName) || emailAddress;

const roomRow = ({ name, address }: Room): EventAttendee => ({
  displayName: name,
  emailAddress: address,
  role: 'RoleRoom',
  isNotified: false,
});

function byAddress(rows: Iterable<EventAttendee>): Map<string, EventAttendee> {
  const found = new Map<string, EventAttendee>();
  for (const row of rows) if (!found.has(keyOf(row))) found.set(keyOf(row), row);
  return found;
}
