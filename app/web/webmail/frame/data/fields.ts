import type { Model } from './Model.ts';

/**
 * One field of a record class. `{}` is a plain field: stored as given, sent to the server as it is.
 *
 * The functions are written as methods so that they may name the type they expect, as in
 * `convert: (value: string | Address[]) => …`.
 */
export interface Field<V = unknown, F extends object = object> {
  /** Read while nothing is stored. Lists and objects are shared by all records, so they are frozen. */
  defaultValue?: V;
  /**
   * Makes the value as read from the stored one, at the first read. With `persist: false` or `weakDependencies` it runs
   * again when a field that it read has changed, otherwise only when its own value has.
   */
  convert?(value: unknown, record: Model<F>): V | undefined;
  /** `false`: a field of the client alone, which is never sent. */
  persist?: boolean;
  /** What the server gets in place of the value. */
  deconvert?(value: unknown): unknown;
  /** Gives the field a display twin: the value escaped for text that is joined as markup, or what a function makes. */
  toDisplay?: boolean | DisplayFunction;
  /** The twin is the value itself, because it is markup already. */
  noDisplayConversion?: boolean;
  /** The fields that `convert` reads differ from record to record. */
  weakDependencies?: boolean;
}

// a method's parameter may be narrower than declared, a function's may not
type DisplayFunction = { call(value: unknown): unknown }['call'];

/** The fields of a record class, in order. A field that may be missing is optional in `F`. */
export type Fields<F extends object> = { readonly [K in keyof F]-?: Field<Exclude<F[K], undefined>, F> };

/** Prefix of the display twins' names: templates address them by it. */
export const DISPLAY_PREFIX = '_display_';

const displayNames = new Map<string, string>();

export function getDisplayField(name: string): string {
  let displayName = displayNames.get(name);
  if (displayName === undefined) displayNames.set(name, (displayName = DISPLAY_PREFIX + name));
  return displayName;
}

/** A field as the records of one class work with it. */
export interface Slot extends Field {
  readonly name: string;
  readonly position: number;
  /** Fields whose conversion has read this one, in any record of the class. */
  readonly dependents: Set<Slot>;
  /** Whether the dependencies of this field are known for the whole class. */
  isRecorded: boolean;
}

/** What all records of one class share. */
export class Schema {
  readonly slots: readonly Slot[];
  readonly #byName = new Map<string, Slot>();

  constructor(fields: Readonly<Record<string, Field>>) {
    this.slots = Object.entries(fields).map(([name, field], position) => {
      if (typeof field.defaultValue === 'object') Object.freeze(field.defaultValue);
      const slot = { ...field, name, position, dependents: new Set<Slot>(), isRecorded: false };
      this.#byName.set(name, slot);
      return slot;
    });
  }

  slot(name: string): Slot | undefined {
    return this.#byName.get(name);
  }
}
