import { nthDayFrom } from '../../../ui/dates/days.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { overlaps } from '../data/times.ts';

export interface EventSelectionEvents extends SourceEvents {
  /** Of the grids' selection. */
  change: [record: Occurrence | undefined, previous: Occurrence | undefined];
}

/** The agenda's list, which keeps a selection of its own, with day parts among its rows. */
export interface ListSelection {
  getSelection(): readonly Occurrence[];
  select(record: Occurrence): void;
}

/** What the commands are meant for. In the grids that is one occurrence, and only as long as it is on screen. */
export class EventSelection extends Source {
  declare readonly events: EventSelectionEvents;

  /** Set by the agenda when it is made. */
  agenda: ListSelection | undefined;

  readonly #context: CalendarContext;
  #record: Occurrence | undefined;

  constructor(context: CalendarContext) {
    super();
    this.#context = context;
    const check = () => {
      if (this.#record && !this.#isShown(this.#record)) this.clear();
    };
    this.listen(context.navigation, 'beforeswitch', () => this.clear());
    this.listen(context.navigation, 'rangechange', check);
    this.listen(context.calendars, 'change', check);
    this.listen(context.store, 'datachanged', check);
    this.listen(context.store, 'update', check);
  }

  /** The selected occurrence; in the agenda the first one. */
  get record(): Occurrence | undefined {
    return this.records[0];
  }

  /** Never day parts, but the occurrences to which they belong. */
  get records(): Occurrence[] {
    const list = this.#list;
    if (list) return ownersOf(list.getSelection());
    return this.#record ? [this.#record] : [];
  }

  select(record: Occurrence): void {
    const list = this.#list;
    if (list) list.select(record);
    else this.#set(this.#isShown(record) ? record : undefined);
  }

  clear(): void {
    this.#set(undefined);
  }

  get #list(): ListSelection | undefined {
    return this.#context.navigation.viewType === 'agendaView' ? this.agenda : undefined;
  }

  #set(record: Occurrence | undefined): void {
    const previous = this.#record;
    if (record === previous) return;
    this.#record = record;
    this.fire('change', record, previous);
  }

  #isShown(record: Occurrence): boolean {
    const { store, calendars, navigation } = this.#context;
    const start = navigation.days[0]?.t_date;
    if (!start || !store.has(record) || !calendars.isChecked(record.folderId)) return false;
    return overlaps(record, { start, end: nthDayFrom(start, navigation.days.length) });
  }
}

/** Each occurrence once, with the owners in place of their day parts. */
export function ownersOf(records: readonly Occurrence[]): Occurrence[] {
  return [...new Set(records.map((record) => record.parentRecord ?? record))];
}
