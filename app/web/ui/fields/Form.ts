import { type Off, Source, type SourceEvents } from '../Source.ts';
import type { Field, SetOptions } from './Field.ts';

export type FieldMap = Readonly<Record<string, Field>>;

/** The values of a form's fields by their names. */
export type FormValues<F extends FieldMap> = { [K in keyof F]: ReturnType<F[K]['getValue']> };

/** Values for some of the fields; `null` and `undefined` empty theirs. */
export type Filling<F extends FieldMap> = { readonly [K in keyof F]?: FormValues<F>[K] | null };

/** A record that keeps its fields in `data`. */
export interface FilledRecord<F extends FieldMap> {
  readonly data: Filling<F>;
  getData(): object;
}

export interface FormEvents extends SourceEvents {
  change: [form: Form, field: Field];
  dirtychange: [form: Form, isDirty: boolean];
  validitychange: [form: Form, isValid: boolean];
}

/**
 * Fields that are filled, validated and read together. The component around them places them on the screen.
 *
 *     readonly form = this.own(new Form({
 *       summary: new TextField({ label: 'Title', allowBlank: false }),
 *       isPrivate: new Checkbox({ boxLabel: 'Private' }),
 *     }));
 *
 *     form.load(event);              // wrong types don't compile
 *     event.set(form.changes);
 *
 * A field that is disabled or hidden has no value: its key is missing in what is read.
 */
export class Form<F extends FieldMap = FieldMap> extends Source {
  declare readonly events: FormEvents;

  readonly fields: F;
  readonly #known = new Map<string, Field>();
  readonly #listening = new Map<Field, Off[]>();
  #wasDirty = false;
  #wasValid: boolean | undefined;
  #isFilling = false;

  constructor(fields: F) {
    super();
    this.fields = fields;
    for (const [name, field] of Object.entries(fields)) this.add(name, field);
  }

  // --- its fields

  /** Adds a field later, such as one more phone number. */
  add<T extends Field>(name: string, field: T): T {
    const before = this.#known.get(name);
    if (before === field) return field;
    if (before) this.remove(name);
    field.name = name;
    this.#known.set(name, field);
    if (!field.owner) this.own(field); // until a container takes it over
    this.#listening.set(field, [
      this.listen(field, 'change', () => this.fire('change', this, field)),
      this.listen(field, 'dirtychange', () => this.#notifyStates()),
      this.listen(field, 'validitychange', () => this.#notifyStates()),
      this.listen(field, 'destroy', () => this.remove(name)),
    ]);
    return field;
  }

  remove(name: string): void {
    const field = this.#known.get(name);
    if (!field) return;
    this.#known.delete(name);
    for (const undo of this.#listening.get(field) ?? []) undo();
    this.#listening.delete(field);
    this.#notifyStates();
  }

  getFields(): Field[] {
    return [...this.#known.values()];
  }

  // --- values in

  /** Fills the named fields in the given order. Their new values count as unchanged. */
  load(record: Filling<F> | FilledRecord<F>): void {
    this.#fill(record, { initial: true });
  }

  /** The same as changes that are yet to be saved. */
  setValues(record: Filling<F> | FilledRecord<F>): void {
    this.#fill(record, {});
  }

  reset(): void {
    for (const field of this.getFields()) field.reset();
  }

  resetOriginalValue(): void {
    for (const field of this.getFields()) field.resetOriginalValue();
  }

  // --- values out

  get values(): Partial<FormValues<F>> {
    return this.#read((field) => !isOff(field));
  }

  /** Only what differs from what was loaded. */
  get changes(): Partial<FormValues<F>> {
    return this.#read((field) => !isOff(field) && field.isDirty());
  }

  /** Those of disabled and hidden fields too. */
  get allValues(): FormValues<F> {
    return this.#read(() => true) as FormValues<F>; // nothing is left out
  }

  // --- verdicts

  isDirty(): boolean {
    return this.getFields().some((field) => counts(field) && field.isDirty());
  }

  /** Shows at each field what is wrong there. */
  isValid(): boolean {
    return this.getInvalidCount() === 0;
  }

  /** The number of fields that are wrong; each of them shows it. */
  getInvalidCount(): number {
    return this.getFields().filter((field) => isPart(field) && !field.validate()).length;
  }

  /** The same verdict without a sign on the screen, as for a button that waits for it. */
  hasInvalidField(): boolean {
    return this.getFields().some((field) => isPart(field) && !field.isValid());
  }

  clearInvalid(): void {
    for (const field of this.getFields()) field.clearInvalid();
  }

  #fill(record: Filling<F> | FilledRecord<F>, options: SetOptions): void {
    const values: Readonly<Record<string, unknown>> = isRecord(record) ? record.data : record;
    this.#isFilling = true;
    try {
      for (const name of Object.keys(values)) this.#known.get(name)?.setValue(values[name], options);
    } finally {
      this.#isFilling = false;
    }
    this.#notifyStates();
  }

  #read(isWanted: (field: Field) => boolean): Partial<FormValues<F>> {
    const wanted = [...this.#known].filter(([, field]) => counts(field) && isWanted(field));
    // the names are those of `F`, each with the value of its own field
    return Object.fromEntries(wanted.map(([name, field]) => [name, field.getValue()])) as Partial<FormValues<F>>;
  }

  /** When many fields change together, one event is raised for all. */
  #notifyStates(): void {
    if (this.#isFilling) return;
    const isDirty = this.isDirty();
    if (isDirty !== this.#wasDirty) {
      this.#wasDirty = isDirty;
      this.fire('dirtychange', this, isDirty);
    }
    const isValid = !this.hasInvalidField();
    if (isValid !== this.#wasValid) {
      this.#wasValid = isValid;
      this.fire('validitychange', this, isValid);
    }
  }
}

function isRecord<F extends FieldMap>(record: Filling<F> | FilledRecord<F>): record is FilledRecord<F> {
  return typeof (record as Partial<FilledRecord<F>>).getData === 'function';
}

function isOff(field: Field): boolean {
  return field.hidden || field.el.closest('[data-disabled]') !== null;
}

function isPart(field: Field): boolean {
  return field.isFormField !== false;
}

/** Has a value that the form gives; others are only checked. */
function counts(field: Field): boolean {
  return isPart(field) && !field.name.startsWith('ignore:');
}
