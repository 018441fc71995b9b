import * as certificates from './areas/certificates.ts';
import * as changes from './areas/changes.ts';
import * as common from './areas/common.ts';
import * as folders from './areas/folders.ts';
import * as mails from './areas/mails.ts';
import * as people from './areas/people.ts';
import * as session from './areas/session.ts';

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
export const ENUMS = {
  ...common.enums,
  ...certificates.enums,
  ...mails.enums,
  ...folders.enums,
  ...session.enums,
  ...changes.enums,
  ...people.enums,
} as const;

/** The fields of every record, in the order of the wire. */
export const RECORDS = {
  ...common.records,
  ...certificates.records,
  ...mails.records,
  ...folders.records,
  ...session.records,
  ...changes.records,
  ...people.records,
} as const;

export const METHODS = {
  ...common.methods,
  ...certificates.methods,
  ...mails.methods,
  ...folders.methods,
  ...session.methods,
  ...changes.methods,
  ...people.methods,
} as const;

interface Kinds {
  string: string;
  /** A whole number. */
  int: number;
  number: number;
  boolean: boolean;
  /** A date as text, `20260131T090500+0100` or a part of it; empty when there is none. */
  date: string;
  /** A record without a fixed list of members. */
  object: Record<string, unknown>;
  /** Any value, handed on as it came. */
  json: unknown;
}

export type RecordName = keyof typeof RECORDS;
export type EnumName = keyof typeof ENUMS;
export type MethodName = keyof typeof METHODS;

/** One value of an enumeration. The server may know more values than this client: they pass through unchanged. */
export type ApiEnum<N extends EnumName> = (typeof ENUMS)[N][number];

/** A record as it travels; any field may be missing. */
export type ApiRecord<N extends RecordName> = {
  -readonly [F in keyof (typeof RECORDS)[N]]?: ValueOf<(typeof RECORDS)[N][F]>;
} & (N extends keyof UnlistedFields ? UnlistedFields[N] : unknown);

/** Members that the server sends beside a record's fields; they can't be asked for by name. */
interface UnlistedFields {
  /** The server made this plain text from the mail's HTML. */
  DisplayableMimePart: { converted?: boolean };
}

type ValueOf<T> = T extends `${infer Of}[]`
  ? ValueOf<Of>[]
  : T extends keyof Kinds
    ? Kinds[T]
    : T extends RecordName
      ? ApiRecord<T>
      : T extends EnumName
        ? ApiEnum<T>
        : never;

type Members<T> = {
  -readonly [K in keyof T as T[K] extends `${string}?` ? never : K]: ValueOf<T[K]>;
} & {
  -readonly [K in keyof T as T[K] extends `${string}?` ? K : never]?: T[K] extends `${infer Of}?` ? ValueOf<Of> : never;
};

/** What a method takes. */
export type Params<M extends MethodName> = Members<(typeof METHODS)[M]['input']>;

/** What a method answers when nothing failed. */
export type Result<M extends MethodName> = Members<(typeof METHODS)[M]['output']>;

/** The names of a record's fields in the order of the wire, as a query's `fields` takes them. */
export function fieldsOf<N extends RecordName>(record: N): (keyof (typeof RECORDS)[N] & string)[] {
  // `Object.keys` forgets the names that the table states.
  return Object.keys(RECORDS[record]) as (keyof (typeof RECORDS)[N] & string)[];
}
