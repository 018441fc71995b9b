import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import type { Person } from './Person.ts';

export interface PeopleEvents extends SourceEvents {
  /** The status, name or photo of a person in the roster has changed: redraw this person. */
  update: [person: Person];
  /** Contacts have arrived or changed: redraw all people. */
  addressbookchange: [];
}

/** The names of a contact in the user's address book. */
export interface ContactNames {
  firstName?: string;
  middleName?: string;
  surName?: string;
  commonName?: string;
}

/**
 * What the client knows of people by their addresses. `providers` in `main.ts` connects it with contacts and chat;
 * without them everybody is unknown.
 */
class People extends Source {
  declare readonly events: PeopleEvents;

  /** The chat's live record of a person. */
  getByEmail: (address: string) => Person | undefined = () => undefined;
  /** The photo in the address book. */
  getPhotoUrl: (address: string) => string | undefined = () => undefined;
  /** The contacts that hold an address. */
  getContacts: (address: string) => readonly ContactNames[] = () => [];
}

export const people = new People();
