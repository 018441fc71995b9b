import { fieldEncode } from './display.ts';
import type { Slot } from './fields.ts';
import type { Model } from './Model.ts';

/**
 * The values of one record. Conversions and display twins are computed when they are first read, and again only when
 * something that they read has changed.
 */
export class RecordValues {
  #converted: unknown[] | undefined;
  #displayed: unknown[] | undefined;
  /** What the conversion that is running has read, while that is being recorded. */
  #reads: Set<Slot> | undefined;
  /** The same for the fields whose dependencies differ from record to record. */
  #weakReads: Map<Slot, Set<Slot>> | undefined;
  readonly #record: Model;

  constructor(
    record: Model,
    /** By the position of the field; no result of a conversion is ever among them. */
    public stored: unknown[],
  ) {
    this.#record = record;
  }

  read(slot: Slot): unknown {
    this.#reads?.add(slot);
    if (!slot.convert) return this.#input(slot);
    const known = this.#converted?.[slot.position];
    return known === undefined ? this.#convert(slot) : known;
  }

  display(slot: Slot): unknown {
    const value = this.read(slot);
    const known = this.#displayed?.[slot.position];
    if (known !== undefined) return known;
    this.#displayed ??= [];
    return (this.#displayed[slot.position] = fieldEncode(value, slot));
  }

  write(slot: Slot, value: unknown): void {
    this.stored[slot.position] = value;
    this.#invalidate(slot);
  }

  #input(slot: Slot): unknown {
    const value = this.stored[slot.position];
    return value === undefined ? slot.defaultValue : value;
  }

  #convert(slot: Slot): unknown {
    const isRecording = slot.weakDependencies || (slot.persist === false && !slot.isRecorded);
    const outer = this.#reads;
    const reads = isRecording ? new Set<Slot>() : undefined;
    this.#reads = reads; // a conversion inside another one keeps what it reads to itself
    let value: unknown;
    try {
      value = slot.convert?.(this.#input(slot), this.#record);
    } finally {
      this.#reads = outer;
    }
    if (reads && slot.weakDependencies) {
      this.#weakReads ??= new Map();
      this.#weakReads.set(slot, reads);
    } else if (reads) {
      slot.isRecorded = true;
      for (const read of reads) read.dependents.add(slot);
    }
    this.#converted ??= [];
    return (this.#converted[slot.position] = value);
  }

  /** Forgets what was computed from a field, directly or through others. */
  #invalidate(slot: Slot, done = new Set<Slot>()): void {
    if (done.has(slot)) return;
    done.add(slot);
    if (this.#converted) this.#converted[slot.position] = undefined;
    if (this.#displayed) this.#displayed[slot.position] = undefined;
    for (const dependent of slot.dependents) this.#invalidate(dependent, done);
    for (const [dependent, reads] of this.#weakReads ?? []) if (reads.has(slot)) this.#invalidate(dependent, done);
  }
}
