import { nextOrder } from '../../frame/data/Operation.ts';
import type { Occurrence } from './Occurrence.ts';

type Test = (loaded: Occurrence) => boolean;

/**
 * Answers overtake each other and the user's writes. This log keeps what has become known while reads are in flight,
 * so that a late answer can't bring an older state back. Everything is ordered by when a read was sent, never by a clock.
 */
export class ReadLog {
  readonly #inFlight = new Set<number>();
  #facts: { order: number; covers: Test }[] = [];
  /** The last read that brought a record, and when its last write was answered. */
  readonly #read = new WeakMap<Occurrence, number>();
  readonly #written = new WeakMap<Occurrence, number>();
  /** The first read that brought an id. */
  readonly #appeared = new Map<string | undefined, number>();

  get isReading(): boolean {
    return this.#inFlight.size > 0;
  }

  /** Runs a read, from its request to the end of its merge. */
  async track<T>(read: (order: number) => Promise<T>): Promise<T> {
    const order = nextOrder();
    this.#inFlight.add(order);
    try {
      return await read(order);
    } finally {
      this.#inFlight.delete(order);
      const oldest = Math.min(...this.#inFlight);
      this.#facts = this.#facts.filter((fact) => fact.order > oldest);
    }
  }

  noteRead(record: Occurrence, order: number): void {
    this.#read.set(record, order);
    this.noteIds([record.id, record.get('eventId')], order);
  }

  /** Of occurrences, events or calendars. */
  noteIds(ids: Iterable<string | undefined>, order: number): void {
    for (const id of ids) if (!this.#appeared.has(id)) this.#appeared.set(id, order);
  }

  /** Whether the last read that brought the record didn't know the id yet. A new record may only have been written. */
  hasAppearedSince(id: string | undefined, record: Occurrence): boolean {
    const known = this.#read.get(record) ?? this.#written.get(record) ?? 0;
    return (this.#appeared.get(id) ?? Number.POSITIVE_INFINITY) > known;
  }

  /**
   * The time of the answer is used, not of the request: a read that was sent after the write may still have overtaken
   * it.
   */
  noteWritten(record: Occurrence): void {
    this.#written.set(record, nextOrder());
  }

  isReadSince(record: Occurrence, order: number): boolean {
    return (this.#read.get(record) ?? 0) > order;
  }

  isWrittenSince(record: Occurrence, order: number): boolean {
    return (this.#written.get(record) ?? 0) > order;
  }

  /** All that passes the test is known as of this read, or as of now: what earlier reads bring of it is outdated. */
  noteSettled(covers: Test, order = nextOrder()): void {
    if (this.isReading) this.#facts.push({ order, covers });
  }

  isOutdated(loaded: Occurrence, order: number): boolean {
    return this.#facts.some((fact) => fact.order > order && fact.covers(loaded));
  }
}
