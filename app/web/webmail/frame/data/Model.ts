// biome-ignore-all lint/complexity/noThisInStatic: `this` is the derived class, which has fields and a proxy of its own

import { type Field, getDisplayField, Schema, type Slot } from './fields.ts';
import { isSameDeep } from './mapping.ts';
import { nextOrder, Operation, type OperationOptions, type RecordProxy } from './Operation.ts';
import { RecordValues } from './RecordValues.ts';

/** What a record class offers besides its instances. */
export interface ModelClass<R extends Model = Model> {
  new (data?: never, source?: RecordSource): R;
  readonly fields: Readonly<Record<string, Field>>;
  readonly idProperty: string;
  readonly proxy: RecordProxy;
  from<T extends Model>(this: ModelClass<T>, raw: object): T;
}

export interface RecordSource {
  /** The record's id, where the data doesn't hold it. */
  id?: string;
  /** The server's object that the record was made of. It marks the values as known to the server. */
  raw?: object;
}

/** What a record reports to the stores that hold it. */
export interface RecordStore {
  afterEdit(record: Model, names: readonly string[]): void;
  afterCommit(record: Model, names: readonly string[]): void;
  afterReject(record: Model, names: readonly string[]): void;
  afterIdChange(record: Model, oldId: string): void;
  /** The server has deleted the record. */
  afterDestroy(record: Model): void;
}

export interface WriteOptions<R extends Model> extends OperationOptions {
  success?(record: R, operation: Operation<R>): void;
  failure?(record: R, operation: Operation<R>): void;
  callback?(record: R, operation: Operation<R>): void;
}

/** The values at the moment of a write, so that exactly these count as saved when the answer comes. */
export interface Snapshot {
  readonly values: readonly unknown[];
  readonly order: number;
}

const schemas = new WeakMap<object, Schema>();
const proxies = new WeakMap<object, RecordProxy>();
let newRecords = 0;

/**
 * A record of the client: typed fields whose conversions run when they are first read, and what is yet to be saved.
 *
 *     interface NoteFields { id: string; text: string; color?: string; title: string }
 *     class Note extends Model<NoteFields> {
 *       static override readonly fields: Fields<NoteFields> = {
 *         id: {},
 *         text: { defaultValue: '' },
 *         color: {},
 *         title: { persist: false, convert: (_, note) => note.get('text').split('\n')[0] },
 *       };
 *     }
 *
 * A value changed in place (a list that grows) leaves no trace: `set` a new one.
 */
export class Model<F extends object = object> {
  static readonly fields: Readonly<Record<string, Field>> = {};
  static readonly idProperty: string = 'id';

  /** The server access that all records and stores of the class share, made by `createProxy` at first use. */
  static get proxy(): RecordProxy {
    let proxy = proxies.get(this);
    if (!proxy) proxies.set(this, (proxy = this.createProxy()));
    return proxy;
  }

  protected static createProxy(): RecordProxy {
    throw new Error(`The records of ${this.name} have no server access.`);
  }

  /** Makes a record of the server's data. Unlike with `new`, the server is known to hold these values. */
  static from<R extends Model>(this: ModelClass<R>, raw: object): R {
    return new this(raw as never, { raw }); // the conversions turn what isn't yet in the client's form
  }

  /** Not saved yet: the server doesn't know the record. */
  phantom: boolean;
  /** A request that creates or removes the record is under way. */
  sending = false;
  /** The position in the whole result, earlier pages included, as counted by the first store of the record. */
  index = -1;
  /** The data that the record was made of, as it was. */
  raw: object;

  readonly #schema: Schema;
  #id: string;
  readonly #values: RecordValues;
  /** The values as last loaded or saved, while they differ from the present ones. */
  #saved: readonly unknown[] | undefined;
  #isKnownToServer: boolean;
  #savedOrder = 0;
  #createdOrder = 0;
  #view: F | undefined;
  #stores: RecordStore[] = [];
  #edits = 0;
  #edited: Set<string> | undefined;

  constructor(data: Partial<F> = {}, source: RecordSource = {}) {
    const type = new.target as unknown as ModelClass; // a class that is being constructed has these members
    let schema = schemas.get(type);
    if (!schema) schemas.set(type, (schema = new Schema(type.fields)));
    this.#schema = schema;

    const values = data as Readonly<Record<string, unknown>>;
    this.#values = new RecordValues(
      this,
      schema.slots.map((slot) => values[slot.name]),
    );
    const id = source.id ?? values[type.idProperty];
    this.phantom = id === undefined || id === null;
    this.#id = this.phantom ? `new-${++newRecords}` : String(id);
    this.raw = source.raw ?? data;
    this.#isKnownToServer = source.raw !== undefined;
  }

  /** Never absent: a new record has one of its own until the server gives it another. */
  get id(): string {
    return this.#id;
  }

  /** Sets the id that the server has given. That isn't a change to be saved. */
  setId(id: string): void {
    if (this.#idSlot) this.#replace(this.#idSlot, id);
    else this.#changeId(id);
  }

  get<K extends keyof F & string>(name: K): F[K] {
    return this.value(name) as F[K]; // the class's fields are declared with the types of `F`
  }

  /** Sets a value without change tracking: no event, and nothing to save. */
  put(name: string, value: unknown): void {
    const slot = this.#schema.slot(name);
    if (slot) this.#replace(slot, value);
  }

  /** The same for code that has the field's name as a text only. */
  value(name: string): unknown {
    const slot = this.#schema.slot(name);
    return slot && this.#values.read(slot);
  }

  /** Changes one field or several, with one event to the stores. */
  set<K extends keyof F & string>(name: K, value: F[K]): void;
  set(values: Partial<F>): void;
  set(what: string | Partial<F>, value?: unknown): void {
    const values = typeof what === 'string' ? { [what]: value } : what;
    this.beginEdit();
    for (const [name, next] of Object.entries(values)) {
      if (!this.#write(name, next)) continue;
      this.#edited ??= new Set();
      this.#edited.add(name);
    }
    this.endEdit();
  }

  /** Holds back the notice of changes until as many `endEdit`. */
  beginEdit(): void {
    this.#edits++;
  }

  endEdit(silent = false): void {
    if (this.#edits === 0 || --this.#edits > 0) return;
    const names = [...(this.#edited ?? [])];
    this.#edited = undefined;
    if (!silent && names.length > 0) for (const store of [...this.#stores]) store.afterEdit(this, names);
  }

  /** The names of the fields with unsaved values. */
  get changedNames(): string[] {
    const saved = this.#saved;
    if (!saved) return [];
    return this.#schema.slots.filter((slot) => this.#isChanged(slot, saved)).map((slot) => slot.name);
  }

  get dirty(): boolean {
    return this.changedNames.length > 0;
  }

  getChanges(): Partial<F> {
    return Object.fromEntries(this.changedNames.map((name) => [name, this.value(name)])) as Partial<F>;
  }

  /** Whether the record may be sent. */
  isValid(): boolean {
    return true;
  }

  /** Takes the present values as saved. */
  commit(silent = false): void {
    this.accept(this.snapshot(), silent);
  }

  /** The state that is being sent; `accept` takes it when the server has. */
  snapshot(): Snapshot {
    return { values: [...this.#values.stored], order: nextOrder() };
  }

  /** Takes the values of a snapshot as saved: what has changed since stays to be saved. */
  accept(sent: Snapshot, silent = false): void {
    if (this.phantom) this.#createdOrder = sent.order;
    this.phantom = false;
    if (sent.order < this.#savedOrder) return; // the answer to a later write was here first
    const names = this.changedNames;
    this.#savedOrder = sent.order;
    this.#isKnownToServer = true;
    const saved = [...sent.values];
    if (this.#idSlot) saved[this.#idSlot.position] = this.#values.stored[this.#idSlot.position];
    this.#saved = saved.every((value, position) => value === this.#values.stored[position]) ? undefined : saved;
    if (!silent) for (const store of [...this.#stores]) store.afterCommit(this, names);
  }

  /** Whether it was saved by a write that was sent later than a read, whose answer is older then. */
  isSavedSince(order: number): boolean {
    return this.#savedOrder > order;
  }

  /** The same for the write that created it: the answer to the read may lack the record. */
  isCreatedSince(order: number): boolean {
    return this.#createdOrder > order;
  }

  /** Goes back to the values as last loaded or saved. */
  reject(silent = false): void {
    const names = this.changedNames;
    for (const name of names) {
      const slot = this.#schema.slot(name);
      if (slot) this.#store(slot, this.#saved?.[slot.position]);
    }
    this.#saved = undefined;
    if (!silent) for (const store of [...this.#stores]) store.afterReject(this, names);
  }

  /** Undoes the changes of a write that the server refused. What was changed again since stays to be saved. */
  undo(sent: Snapshot): void {
    const saved = this.#saved;
    if (!saved) return;
    const slots = this.#schema.slots.filter(
      (slot) => this.#isChanged(slot, saved) && !this.#isChanged(slot, sent.values),
    );
    for (const slot of slots) this.#store(slot, saved[slot.position]);
    const names = slots.map(({ name }) => name);
    for (const store of [...this.#stores]) store.afterReject(this, names);
  }

  isChangedSince(sent: Snapshot): boolean {
    return this.#schema.slots.some((slot) => this.#isChanged(slot, sent.values));
  }

  /**
   * Whether the server may have made a listed record from this new one. Only plain values are compared: it completes
   * lists and objects.
   */
  isLike(listed: this): boolean {
    const pairs = this.#schema.slots
      .filter((slot) => slot.name in listed.raw && slot.persist !== false && slot !== this.#idSlot)
      .map(({ name }) => [this.value(name), listed.value(name)])
      .filter((pair) => pair.every((value) => value !== undefined && value !== null && typeof value !== 'object'));
    return pairs.length > 0 && pairs.every(([own, other]) => own === other);
  }

  /** Takes the values of a newer read of the same item. Unsaved changes stay, and so do fields that only the client has. */
  takeLoaded(loaded: this): void {
    const unsaved = this.changedNames;
    const names: string[] = [];
    for (const slot of this.#schema.slots) {
      const value = loaded.#values.stored[slot.position];
      if (value === undefined && slot.persist === false) continue;
      if (unsaved.includes(slot.name)) this.#saved = this.#saved?.with(slot.position, value);
      else if (!isSameDeep(this.#values.stored[slot.position], value)) {
        this.#replace(slot, value);
        names.push(slot.name);
      }
    }
    this.raw = loaded.raw;
    if (names.length > 0) for (const store of [...this.#stores]) store.afterCommit(this, names);
  }

  /** Takes over the unsaved changes of another record for the same thing. */
  takeChanges(other: this): void {
    for (const name of other.changedNames)
      this.#write(name, other.#values.stored[other.#schema.slot(name)?.position ?? -1]);
  }

  /** The record as the server holds it; absent when that isn't known, as for one made from values of the client. */
  savedVersion(): this | undefined {
    if (!this.#isKnownToServer) return undefined;
    const copy = this.copy();
    if (this.#saved) copy.#values.stored = [...this.#saved];
    copy.#saved = undefined;
    return copy;
  }

  /** A record of its own with the same values and unsaved changes, in no store. */
  copy(id = this.#id): this {
    const type = this.constructor as ModelClass<this>;
    const copy = new type(undefined, { id, raw: this.raw });
    copy.#values.stored = [...this.#values.stored];
    copy.#saved = this.#saved;
    copy.#isKnownToServer = this.#isKnownToServer && id === this.#id;
    copy.phantom = this.phantom;
    copy.index = this.index;
    if (id !== this.#id) copy.setId(id);
    return copy;
  }

  /** Every field's value under its name, in order. */
  getData(): F {
    return Object.fromEntries(this.#schema.slots.map((slot) => [slot.name, this.#values.read(slot)])) as F;
  }

  /** The fields and display twins as members. Writing one is `put`; writing a twin does nothing. */
  get data(): F {
    this.#view ??= this.#makeView();
    return this.#view;
  }

  getDisplayField(name: string): string {
    return getDisplayField(name);
  }

  /** The value escaped for text that is joined as markup; nothing for a field without a display twin. */
  getDisplay(name: keyof F & string): unknown {
    const slot = this.#schema.slot(name);
    return slot?.toDisplay ? this.#values.display(slot) : undefined;
  }

  /** All fields for text that is joined as markup. Only those with a display twin are escaped. */
  getDisplayData(): Record<string, unknown> {
    const values = this.#schema.slots.map((slot) => [
      slot.name,
      slot.toDisplay ? this.#values.display(slot) : this.#values.read(slot),
    ]);
    return Object.fromEntries(values.filter(([, value]) => value !== undefined));
  }

  /** The stores in which the record lies; the first one numbers it. */
  get stores(): readonly RecordStore[] {
    return this.#stores;
  }

  join(store: RecordStore): void {
    if (!this.#stores.includes(store)) this.#stores.push(store);
  }

  unjoin(store: RecordStore): void {
    this.#stores = this.#stores.filter((other) => other !== store);
  }

  /**
   * Creates or updates the record on the server. The request has been sent when this returns; the promise never
   * rejects, the operation says whether the server accepted.
   */
  save(options: WriteOptions<this> = {}): Promise<Operation<this>> {
    return this.#request(this.phantom ? 'create' : 'update', options);
  }

  /** Deletes the record on the server and takes it out of its stores. One that was never saved needs nothing. */
  destroy(options: WriteOptions<this> = {}): void {
    if (!this.phantom) void this.#request('destroy', options);
  }

  #request(action: 'create' | 'update' | 'destroy', options: WriteOptions<this>): Promise<Operation<this>> {
    const operation = new Operation<this>(action, [this], options);
    const { proxy } = this.constructor as ModelClass;
    const scope = options.scope ?? this;
    return new Promise((resolve) => {
      const finish = () => {
        const { successful } = operation;
        if (successful && action === 'destroy') for (const store of [...this.#stores]) store.afterDestroy(this);
        if (successful) options.success?.call(scope, this, operation);
        else options.failure?.call(scope, this, operation);
        options.callback?.call(scope, this, operation);
        resolve(operation);
      };
      proxy.doRequest(operation, finish, this);
    });
  }

  /** Stores a value; false when it is the present one. */
  #write(name: string, value: unknown): boolean {
    const slot = this.#schema.slot(name);
    if (!slot) return false;
    const stored = this.#values.stored[slot.position];
    if (isSame(stored, value) || (value !== undefined && isSame(this.#values.read(slot), value))) return false;
    this.#saved ??= [...this.#values.stored];
    this.#store(slot, value);
    return true;
  }

  #store(slot: Slot, value: unknown): void {
    this.#values.write(slot, value);
    if (slot === this.#idSlot && value !== undefined && value !== null) this.#changeId(String(value));
  }

  get #idSlot(): Slot | undefined {
    return this.#schema.slot((this.constructor as ModelClass).idProperty);
  }

  #changeId(id: string): void {
    const oldId = this.#id;
    this.#id = id;
    if (id !== oldId) for (const store of [...this.#stores]) store.afterIdChange(this, oldId);
  }

  #isChanged(slot: Slot, saved: readonly unknown[]): boolean {
    if (slot.persist === false || slot === this.#idSlot) return false;
    return !isSame(saved[slot.position], this.#values.stored[slot.position]);
  }

  #makeView(): F {
    const view = Object.defineProperty({}, '__model', { value: this });
    for (const slot of this.#schema.slots) {
      Object.defineProperty(view, slot.name, {
        enumerable: true,
        get: () => this.#values.read(slot),
        set: (value: unknown) => this.#replace(slot, value),
      });
      if (slot.toDisplay) {
        Object.defineProperty(view, getDisplayField(slot.name), {
          enumerable: true,
          get: () => this.#values.display(slot),
          set: () => undefined,
        });
      }
    }
    return view as F;
  }

  #replace(slot: Slot, value: unknown): void {
    if (this.#saved) this.#saved = this.#saved.with(slot.position, value);
    this.#store(slot, value);
  }
}

function isSame(first: unknown, second: unknown): boolean {
  if (first instanceof Date && second instanceof Date) return first.getTime() === second.getTime();
  return first === second;
}
