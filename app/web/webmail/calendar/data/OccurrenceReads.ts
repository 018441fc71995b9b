import { errorsOf, listErrors } from '../../api/calls/CallResponse.ts';
import type { Quiet } from '../../api/calls/types.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { Occurrence } from './Occurrence.ts';
import { OccurrenceList } from './OccurrenceList.ts';
import { ReadLog } from './ReadLog.ts';
import { type RangeQuery, readByIds, readRange } from './reads.ts';
import type { OccurrenceStoreEvents, RangeOutcome } from './storeTypes.ts';
import { overlaps } from './times.ts';

/** The reading half of the store: merges answers, which may come in any order, and cross the user's writes. */
export abstract class OccurrenceReads extends OccurrenceList {
  declare readonly events: OccurrenceStoreEvents;

  protected readonly log = new ReadLog();
  readonly #toReadAgain = new Set<Occurrence>();
  #quickSearchWords: readonly string[] = [];

  /** Whether a write of the stored record is unanswered. */
  protected abstract isWriting(record: Occurrence): boolean;

  /** Whether a loaded occurrence is one that the user is creating or deleting just now. */
  protected abstract isWithheld(loaded: Occurrence): boolean;

  override isLoading(): boolean {
    return this.log.isReading;
  }

  /** Reads a range, merges the answer and drops what it no longer holds. A failure drops nothing. */
  loadRange(query: Omit<RangeQuery, 'words'>): Promise<RangeOutcome> {
    return this.log.track(async (order) => {
      const answer = await readRange({ ...query, words: this.#quickSearchWords });
      const folderIds = new Set(answer?.folderIds);
      const failedIds = [...query.folderIds, ...(query.msFolderIds ?? [])].filter((id) => !folderIds.has(id));
      if (!answer) return { failedIds, count: 0, microsoftErrors: [] };
      this.log.noteIds(folderIds, order);
      const covers = (record: Occurrence) => overlaps(record, query) && folderIds.has(record.folderId);
      const { known, added } = this.#takeIn(answer.records, order);
      const missing = this.allRecords.filter((record) => covers(record) && !record.parentRecord && !known.has(record));
      const dropped = missing.filter((record) => this.#mayChange(record, order));
      this.log.noteSettled(covers, order);
      this.remove(dropped, true);
      if (added.length > 0) this.onMerge(added);

      const count = answer.records.length;
      this.fire('afterload', query.start, query.end, count + dropped.length > 0);
      return { failedIds, count, microsoftErrors: answer.microsoftErrors };
    });
  }

  /**
   * Reads occurrences by id and gives the stored ones: an empty list when the server has none of them, and nothing after a
   * failure, which is shown unless `quiet`. `record` is the stored occurrence that a single answer replaces, even under
   * another id.
   */
  async t_loadById(ids: readonly string[], record?: Occurrence, quiet?: Quiet): Promise<Occurrence[] | undefined> {
    const found = await this.refresh(ids, record, quiet);
    if (found?.length) this.fire('idloaded', found);
    return found;
  }

  /** The same without `idloaded`, on which a whole series is read again. */
  refresh(ids: readonly string[], record?: Occurrence, quiet?: Quiet): Promise<Occurrence[] | undefined> {
    return this.log.track(async (order) => {
      const { resultSet, response } = await readByIds(ids, quiet);
      if (!resultSet) {
        const isGone = listErrors(errorsOf(response?.decoded)).some(({ code }) => code === ErrorCodeNoSuchEntity);
        if (isGone && record && this.#mayChange(record, order)) this.forget([record]);
        return isGone ? [] : undefined;
      }
      const { known, added } = this.#takeIn(resultSet.records, order, resultSet.total === 1 ? record : undefined);
      if (added.length > 0) this.onMerge(added);
      return [...known, ...added];
    });
  }

  /** Takes out occurrences that the server no longer has. Reads that are in flight don't bring them back. */
  forget(records: readonly Occurrence[]): void {
    const ids = new Set(records.map(({ id }) => id));
    this.log.noteSettled(({ id }) => ids.has(id));
    this.remove(records, true);
  }

  // The quick search: its words go to the server with every range that is read

  addQuickSearchFilter(searchText: string): void {
    if (searchText) this.#quickSearchWords = searchText.split(/\s/);
  }

  disableQuickSearch(): void {
    this.#quickSearchWords = [];
  }

  isQuickSearchEnabled(): boolean {
    return this.#quickSearchWords.length > 0;
  }

  getQuickSearchText(): string {
    return this.#quickSearchWords.join(' ');
  }

  /** Updates the stored ones in place, and gives them and the new ones, which are yet to be added. */
  #takeIn(records: readonly Occurrence[], order: number, replaced?: Occurrence) {
    const known = new Set<Occurrence>();
    const added = new Map<string, Occurrence>();
    for (const loaded of records) {
      const stored = this.getById(loaded.id) ?? this.#predecessorOf(loaded, replaced);
      if (stored && !this.#mayChange(stored, order)) {
        known.add(stored);
        continue;
      }
      if (this.log.isOutdated(loaded, order)) continue;
      if (stored) {
        known.add(stored);
        stored.takeLoaded(loaded);
        this.log.noteRead(stored, order);
      } else if (!this.isWithheld(loaded)) {
        added.set(loaded.id, loaded);
        this.log.noteRead(loaded, order);
      }
    }
    return { known, added: [...added.values()] };
  }

  /** A new record has the id of its event until a read brings that of the occurrence. */
  #predecessorOf(loaded: Occurrence, replaced?: Occurrence): Occurrence | undefined {
    return replaced && this.has(replaced) ? replaced : this.getById(loaded.get('eventId') ?? '');
  }

  /** False when the record is newer than the read. If a write is the reason, the read's news is fetched again after it. */
  #mayChange(record: Occurrence, order: number): boolean {
    if (this.log.isReadSince(record, order)) return false;
    if (!this.isWriting(record) && !this.log.isWrittenSince(record, order)) return true;
    void this.#readAgain(record);
    return false;
  }

  async #readAgain(record: Occurrence): Promise<void> {
    if (this.#toReadAgain.has(record)) return;
    this.#toReadAgain.add(record);
    await this.whenWritten([record]);
    this.#toReadAgain.delete(record);
    if (this.has(record) && !record.phantom) await this.refresh([record.id], record, true);
  }
}
