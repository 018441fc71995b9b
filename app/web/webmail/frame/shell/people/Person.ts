/** What is drawn of a person. */
export interface PersonFields {
  displayName: string;
  email: string;
  /** In the chat: `available`, `away`, `dnd`, `invisible`, `offline`; empty while it isn't known. */
  status: string;
  photoUrl: string;
  /** Stands where there is no photo, in place of the initials: `groupPhoto`. */
  icon: string | undefined;
}

/** A person to draw: a live record of the chat's roster, or a `PlainPerson`. */
export interface Person {
  /** Not saved yet, so that there is nothing to show. */
  readonly phantom?: boolean;
  get<K extends keyof PersonFields>(name: K): PersonFields[K] | undefined;
}

/** A person with fixed values, made to be drawn once. */
export class PlainPerson implements Person {
  readonly #fields: PersonFields;

  constructor(
    fields: Partial<PersonFields>,
    readonly phantom = false,
  ) {
    this.#fields = { displayName: '', email: '', status: '', photoUrl: '', icon: undefined, ...fields };
  }

  get<K extends keyof PersonFields>(name: K): PersonFields[K] {
    return this.#fields[name];
  }

  set<K extends keyof PersonFields>(name: K, value: PersonFields[K]): void {
    this.#fields[name] = value;
  }
}
