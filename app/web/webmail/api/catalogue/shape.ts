import * as assistant from './areas/assistant.ts';
import * as calendar from './areas/calendar.ts';
import * as certificates from './areas/certificates.ts';
import * as changes from './areas/changes.ts';
import * as chat from './areas/chat.ts';
import * as common from './areas/common.ts';
import * as contacts from './areas/contacts.ts';
import * as filters from './areas/filters.ts';
import * as folders from './areas/folders.ts';
import * as integration from './areas/integration.ts';
import * as mails from './areas/mails.ts';
import * as notes from './areas/notes.ts';
import * as people from './areas/people.ts';
import * as session from './areas/session.ts';
import * as tasks from './areas/tasks.ts';

/**
 * What the server speaks, as tables: every type, the call operations and the server's check of parameters come from
 * them. Nothing here touches a page or a connection, so client and server share it.
 *
 * The type of a field, input or output is written as a text:
 * - a plain kind (see `Kinds`), the name of a record, or the name of an enumeration (`PriorityType`, `mails.Color`);
 * - `[]` behind it makes a list, `[][]` a list of lists;
 * - `?` at the end says that an input or output may be missing. Fields of records may always be: reads name the fields
 *   they want, and writes carry only what changed.
 */
export const METHODS = {
  ...common.methods,
  ...certificates.methods,
  ...mails.methods,
  ...folders.methods,
  ...session.methods,
  ...calendar.methods,
  ...contacts.methods,
  ...tasks.methods,
  ...changes.methods,
  ...notes.methods,
  ...people.methods,
  ...filters.methods,
  ...integration.methods,
  ...chat.methods,
} as const;

/** Called like the others, but no part of the groupware's own interfaces. */
export const ASSISTANT_METHODS = assistant.methods;

/** The fields of every record, in the order of the wire. */
export const RECORDS = {
  ...common.records,
  ...certificates.records,
  ...mails.records,
  ...folders.records,
  ...session.records,
  ...calendar.records,
  ...contacts.records,
  ...tasks.records,
  ...changes.records,
  ...notes.records,
  ...people.records,
  ...filters.records,
  ...integration.records,
  ...chat.records,
} as const;

/** Objects in answers that are no records: nobody asks for their fields by name. */
export const PLAIN_OBJECTS = { ...integration.plainObjects, ...assistant.plainObjects } as const;

export const ENUMS = {
  ...common.enums,
  ...certificates.enums,
  ...mails.enums,
  ...folders.enums,
  ...session.enums,
  ...calendar.enums,
  ...contacts.enums,
  ...tasks.enums,
  ...changes.enums,
  ...notes.enums,
  ...people.enums,
  ...filters.enums,
  ...integration.enums,
  ...chat.enums,
} as const;

/** What the conditions and orderings of a query may name, by the interface that takes the query. */
export const SEARCH_FIELDS = {
  Mails: mails.searchFields,
  Events: calendar.eventSearchFields,
  Occurrences: calendar.occurrenceSearchFields,
  Contacts: contacts.searchFields,
  Tasks: tasks.searchFields,
  Notes: notes.searchFields,
} as const;

/** The plain kinds of values and what they are in the code. */
export interface Kinds {
  string: string;
  /** A whole number. */
  int: number;
  number: number;
  boolean: boolean;
  /** A date as text, `20260131T090500+0100` or a part of it; empty when there is none. */
  date: string;
  /** An object without a fixed list of members. */
  object: Record<string, unknown>;
  /** Any value, handed on as it came. */
  json: unknown;
}

type Methods = typeof METHODS & typeof ASSISTANT_METHODS;
type Records = typeof RECORDS;
type PlainObjects = typeof PLAIN_OBJECTS;

export type MethodName = keyof Methods;
export type RecordName = keyof Records;
export type EnumName = keyof typeof ENUMS;

/** What a method takes. */
export type Params<M extends MethodName> = Members<Methods[M]['input']>;

/** What a method answers when nothing failed. */
export type Result<M extends MethodName> = Members<Methods[M]['output']>;

/** A record as it travels; any field may be missing. */
export type ApiRecord<N extends RecordName> = Fields<Records[N]> &
  (N extends keyof UnlistedFields ? UnlistedFields[N] : unknown);

/** One value of an enumeration. The server may know more values than this client: they pass through unchanged. */
export type ApiEnum<N extends EnumName> = (typeof ENUMS)[N][number];

/** Members that the server sends beside a record's fields; a query can't ask for them. */
interface UnlistedFields {
  /** The server made this plain text from the mail's HTML. */
  DisplayableMimePart: { converted?: boolean };
}

type Fields<T> = { -readonly [F in keyof T]?: ValueOf<T[F]> };

type Members<T> = {
  -readonly [K in keyof T as T[K] extends `${string}?` ? never : K]: ValueOf<T[K]>;
} & {
  -readonly [K in keyof T as T[K] extends `${string}?` ? K : never]?: T[K] extends `${infer Of}?` ? ValueOf<Of> : never;
};

/** The type that a text of the tables stands for. */
export type ValueOf<T> = T extends `${infer Of}[]`
  ? ValueOf<Of>[]
  : T extends keyof Kinds
    ? Kinds[T]
    : T extends RecordName
      ? ApiRecord<T>
      : T extends EnumName
        ? ApiEnum<T>
        : T extends keyof PlainObjects
          ? Fields<PlainObjects[T]>
          : never;

/** The names of a record's fields in the order of the wire, as a query's `fields` takes them. */
export function fieldsOf<N extends RecordName>(record: N): (keyof Records[N] & string)[] {
  // `Object.keys` forgets the names that the table states.
  return Object.keys(RECORDS[record]) as (keyof Records[N] & string)[];
}
