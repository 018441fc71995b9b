import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import type { Person } from './Person.ts';

export interface PeopleEvents extends SourceEvents {
  /** A person of the roster has another status, name or photo: who shows this person draws again. */
  update: [person: Person];
  /** Contacts have arrived or changed: anybody may have another name or photo. */
  addressbookchange: [];
}

/** A contact of the user's address book, as far as it names somebody. */
export interface ContactNames {
  firstName?: string;
  middleName?: string;
  surName?: string;
  commonName?: string;
}

/**
 * What the client knows of people by their addresses. `providers` in `main.ts` says whom to ask;
 * without that nobody is known.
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
