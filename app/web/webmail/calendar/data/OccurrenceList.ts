import { Store } from '../../frame/data/Store.ts';
import { getCalendarFolders } from './calendarFolders.ts';
import { createLinkedRecords, markOwner } from './dayParts.ts';
import { Occurrence } from './Occurrence.ts';
import { type DateRange, overlaps } from './times.ts';

const TIMES = ['start', 'end', 'isAllDay'];

/**
 * The loaded occurrences as a list: found by range, and split into day parts while a list of days shows them. The parts
 * follow changes of their occurrences, and are never saved.
 */
export class OccurrenceList extends Store<Occurrence> {
  readonly #parts = new Map<Occurrence, Occurrence[]>();
  #listedDays: DateRange | undefined;

  constructor(storeId: string) {
    super({ model: Occurrence, storeId, undoRefused: true, filterOnLoad: false, sortOnFilter: false });
  }

  // Queries

  /** What overlaps the range: of one calendar, of all with `ignoreFolder`, or else of the checked ones. */
  t_getEventsRange(start: Date, end: Date, ignoreFolder = false, folderId?: string): Occurrence[] {
    const range = { start, end };
    const found = this.allRecords.filter((record) => overlaps(record.parentRecord ?? record, range));
    if (ignoreFolder) return found;
    const folderIds = new Set(folderId === undefined ? getCalendarFolders().t_getCheckedFolderIds() : [folderId]);
    return found.filter((record) => folderIds.has(record.folderId));
  }

  /** Of all calendars, without day parts. */
  getEventsOutOfRange(start: Date, end: Date): Occurrence[] {
    return this.allRecords.filter((record) => !record.parentRecord && !overlaps(record, { start, end }));
  }

  // Day parts

  /** The days for which parts are made; without any there are no parts. */
  setListedDays(days: DateRange | undefined): void {
    this.#listedDays = days;
    this.#remakeParts(this.allRecords.filter((record) => record.get('isLinked') === 'parent'));
  }

  getLinkedChilds(owner: Occurrence): Occurrence[] {
    return this.#parts.get(owner)?.filter((part) => this.has(part)) ?? [];
  }

  has(record: Occurrence): boolean {
    return record.stores.includes(this);
  }

  // Records come, change and go

  override insert(position: number, records: Occurrence | readonly Occurrence[]): void {
    const added = [records].flat();
    for (const record of added) markOwner(record);
    super.insert(position, added);
    this.#remakeParts(added);
  }

  override putBack(record: Occurrence, position: number): void {
    super.putBack(record, position);
    this.#remakeParts([record]);
  }

  /** With `isLocal` the records only leave the list. */
  override remove(records: Occurrence | readonly Occurrence[], isLocal = false): void {
    const leaving = [records].flat();
    super.remove(leaving, isLocal);
    super.remove(this.#takeParts(leaving), true);
  }

  override removeAll(silent = false): void {
    this.#parts.clear();
    super.removeAll(silent);
  }

  override afterEdit(record: Occurrence, names: readonly string[]): void {
    this.#follow(record, names);
    super.afterEdit(record, names);
  }

  override afterCommit(record: Occurrence, names: readonly string[]): void {
    this.#follow(record, names);
    super.afterCommit(record, names);
  }

  override afterReject(record: Occurrence, names: readonly string[]): void {
    this.#follow(record, names);
    super.afterReject(record, names);
  }

  protected override onMerge(added: readonly Occurrence[]): void {
    super.onMerge([...added, ...this.#makeParts(added)]);
  }

  #follow(record: Occurrence, names: readonly string[]): void {
    if (record.parentRecord || names.length === 0) return;
    const isMoved = names.some((name) => TIMES.includes(name));
    if (isMoved || this.#parts.has(record)) this.#remakeParts([record]);
  }

  #remakeParts(owners: readonly Occurrence[]): void {
    super.remove(this.#takeParts(owners), true);
    const parts = this.#makeParts(owners);
    if (parts.length > 0) super.onMerge(parts);
  }

  #makeParts(records: readonly Occurrence[]): Occurrence[] {
    const days = this.#listedDays;
    return records.flatMap((record) => {
      if (!markOwner(record) || !days) return [];
      const parts = createLinkedRecords(record, days);
      this.#parts.set(record, parts);
      return parts;
    });
  }

  #takeParts(owners: readonly Occurrence[]): Occurrence[] {
    const parts = owners.flatMap((owner) => this.#parts.get(owner) ?? []);
    for (const owner of owners) this.#parts.delete(owner);
    return parts;
  }
}
