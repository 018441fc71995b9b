import { startOfDay } from '../../../ui/dates/days.ts';
import type { ListData, ListDataEvents } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';
import { placeIn } from '../../frame/data/sorting.ts';
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { DateRange } from '../data/times.ts';

/** An occurrence, or one day of it, with the values that it had when the rows were last ordered. */
export interface AgendaRow {
  readonly record: Occurrence;
  /** When it begins on its day. */
  readonly time: number;
}

/**
 * The rows of the agenda: what the store holds of the checked calendars on the listed days, in their order. The store
 * keeps its own order, and may hold more.
 */
export class AgendaRows extends Source implements ListData<Occurrence> {
  declare readonly events: ListDataEvents<Occurrence>;

  readonly #context: Pick<CalendarContext, 'store' | 'calendars'>;
  #days: DateRange | undefined;
  /** Undefined after a change; computed at the next use. */
  #rows: readonly AgendaRow[] | undefined = [];
  #places = new Map<string, number>();
  #isRefreshDue = false;

  /** `reload` runs when the user tries again after a failed load. */
  constructor(
    context: Pick<CalendarContext, 'store' | 'calendars'>,
    readonly reload: () => unknown,
  ) {
    super();
    this.#context = context;
    const follow = () => this.#days && this.#outdate();
    this.listen(context.store, 'datachanged', follow);
    this.listen(context.store, 'update', follow);
    this.listen(context.calendars, 'change', follow);
  }

  get days(): DateRange | undefined {
    return this.#days;
  }

  /** Never changed in place. */
  get all(): readonly AgendaRow[] {
    return this.#rows ?? this.#collect();
  }

  setDays(days: DateRange | undefined): void {
    const before = this.#days;
    if (days?.start.getTime() === before?.start.getTime() && days?.end.getTime() === before?.end.getTime()) return;
    this.#days = days;
    this.#outdate();
    this.#context.store.setListedDays(days);
  }

  /** The index of the first row at or after a moment; the number of rows when there is none. */
  indexAt(moment: Date | number): number {
    const time = Number(moment);
    return placeIn(this.all, (row) => row.time < time);
  }

  countBetween(start: Date, end: Date): number {
    return this.indexAt(end) - this.indexAt(start);
  }

  /** The rows of the first so many days from a day on that have any. */
  firstDays(from: Date, dayCount: number): Occurrence[][] {
    const days = new Map<string, Occurrence[]>();
    for (const { record } of this.all.slice(this.indexAt(from))) {
      const name = this.getGroupString(record);
      if (days.get(name)?.push(record)) continue;
      if (days.size === dayCount) break;
      days.set(name, [record]);
    }
    return [...days.values()];
  }

  // --- what a list reads

  getCount(): number {
    return this.all.length;
  }

  getAt(position: number): Occurrence | undefined {
    return this.all[position]?.record;
  }

  getById(id: string): Occurrence | undefined {
    const rows = this.all;
    return rows[this.#places.get(id) ?? -1]?.record;
  }

  indexOf(record: Occurrence): number {
    return this.getById(record.id) === record ? (this.#places.get(record.id) ?? -1) : -1;
  }

  getRange(start = 0, end = this.getCount() - 1): Occurrence[] {
    return this.all.slice(start, end + 1).map(({ record }) => record);
  }

  isLoading(): boolean {
    return this.#context.store.isLoading();
  }

  getGroupString(record: Occurrence): string {
    const day = record.getDisplayStart();
    return `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;
  }

  /** All changes of a turn make one `refresh`. */
  #outdate(): void {
    this.#rows = undefined;
    if (this.#isRefreshDue) return;
    this.#isRefreshDue = true;
    queueMicrotask(() => {
      this.#isRefreshDue = false;
      this.fire('refresh', this);
    });
  }

  #collect(): readonly AgendaRow[] {
    const { store, calendars } = this.#context;
    const [start, end] = [Number(this.#days?.start), Number(this.#days?.end)];
    const checked = new Set(calendars.checkedIds);
    const rows: SortableRow[] = [];
    for (const record of this.#days ? store.allRecords : []) {
      const time = record.getDisplayStart().getTime();
      if (time >= start && time < end && checked.has(record.folderId)) rows.push(sortableRow(record, time));
    }
    rows.sort(groupSort);
    this.#places = new Map(rows.map(({ record }, place) => [record.id, place]));
    return (this.#rows = rows);
  }
}

/** A row with all that orders it, read once and not in each comparison. */
function sortableRow(record: Occurrence, time: number) {
  return {
    record,
    time,
    rank: rankOf(record),
    travel: record.get('travelMinutes'),
    end: record.end.getTime(),
    name: record.get('summary').toLowerCase(),
  };
}

type SortableRow = ReturnType<typeof sortableRow>;

function groupSort(one: SortableRow, other: SortableRow): number {
  return (
    one.time - other.time ||
    other.rank - one.rank ||
    other.travel - one.travel ||
    (one.rank === 0 && one.end - other.end) ||
    Number(one.name > other.name) - Number(one.name < other.name)
  );
}

/** All-day events come first, then those from midnight to midnight. */
function rankOf(record: Occurrence): number {
  if (record.isAllDay) return 2;
  return isMidnight(record.getDisplayStart()) && isMidnight(record.end) ? 1 : 0;
}

const isMidnight = (time: Date) => time.getHours() === 0 && time.getTime() === startOfDay(time).getTime();
