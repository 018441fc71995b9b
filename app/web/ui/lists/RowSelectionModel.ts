import { unseenUntil } from '../unasked.ts';
import type { ListData, ListRecord } from './ListData.ts';
import { type Direction, type RowRef, type SelectionConfig, SelectionModel } from './SelectionModel.ts';

export interface RowSelectionConfig extends SelectionConfig {
  /** When nothing of the selection survives a reload, the row that took its place is selected. */
  autoselect?: boolean;
  /** Removed records simply leave the selection; otherwise a neighbour may take their place. */
  pruneRemoved?: boolean;
}

/** The selection of a flat list, which outlives reloads and pages. */
export class RowSelectionModel<R extends ListRecord = ListRecord> extends SelectionModel<R> {
  static readonly alias: string = 'rowselmodel';

  readonly autoselect: boolean;
  readonly pruneRemoved: boolean;
  /** The row around which successive Shift ranges turn. */
  protected rangeCenter: R | undefined;
  /** What the list shows, and whether a filter has left nothing selected there. */
  #shown: { listKey?: string; folderId?: string; isFiltered: boolean } = { isFiltered: false };
  /** `setSelection` has put something back that isn't announced yet. */
  #isPutBack = false;

  constructor({ autoselect = false, pruneRemoved = false, ...config }: RowSelectionConfig = {}) {
    super({ mode: 'MULTI', ...config });
    this.autoselect = autoselect;
    this.pruneRemoved = pruneRemoved;
  }

  /** Puts a remembered selection back. The next reload finds its records again, and announces them. */
  setSelection(records: readonly R[], isByUser = false): void {
    this.#isPutBack = true;
    this.isUnasked = false;
    this.isByUser = isByUser;
    this.replaceSelection(records, this.getLastFocused());
  }

  /**
   * Finds the selected records again by id. While a row has the focus, a change is always announced, so listeners
   * compare ids.
   */
  override refresh(): void {
    if (!this.store) return;
    const before = this.getSelection();
    const focusedBefore = this.getLastFocused();
    const after = this.pruneRemoved
      ? []
      : before.map((record) => this.findInStoreData(record)).filter((record) => record !== undefined);
    const hasSurvivors = after.length > 0;
    this.isByUser &&= hasSurvivors;
    // nothing takes the place of what a filter has taken out: a mail that opened there would be marked as read
    const isFilled = !this.#isFiltered(before.length > 0) && !hasSurvivors;

    let focused = focusedBefore && this.findInStoreData(focusedBefore);
    // a row that the user took out of the selection stays out: what comes next may be the Delete key
    const wasSelected = focusedBefore !== undefined && before.includes(focusedBefore);
    let isSelected = wasSelected || (!hasSurvivors && (!focused || before.length > 0) && this.autoselect);
    // a list that opens isn't one that a row has just left, and may be one in which nothing is selected unasked
    const isPlaceTaken = !this.#isPutBack || this.selectsFirst();
    if (focusedBefore && !focused && isFilled && isPlaceTaken && this.autoselect) {
      focused = this.#successor(before);
    }
    if (!focused && isFilled && this.selectsFirst()) {
      focused = this.storeData()?.getAt(0);
      isSelected = true;
    }
    if (!hasSurvivors && focused) this.unseenUntil = unseenUntil();

    const selected = focused && isSelected ? [...after.filter((record) => record !== focused), focused] : after;
    const isChanged = this.isSelectionChanged(before, selected);
    if (isChanged) this.isUnasked = unseenUntil() > 0;
    this.replaceSelection(selected, focused ?? selected.at(-1));
    const isOwed = this.#isPutBack;
    this.#isPutBack = false;
    if (focused || isChanged || isOwed) this.announce();
  }

  /** Whether the first row is selected when nothing else suggests itself. */
  protected selectsFirst(): boolean {
    return this.autoselect;
  }

  override selectRange(start: RowRef<R>, end: RowRef<R>, keepExisting = false, direction?: Direction): void {
    const center = this.rangeCenter;
    if (center && start === this.getLastFocused() && this.findInStoreData(center) === center) {
      super.selectRange(center, end, keepExisting, direction);
      return;
    }
    this.rangeCenter = typeof start === 'number' ? undefined : start;
    super.selectRange(start, end, keepExisting, direction);
  }

  override doMultiSelect(records: R | readonly R[], keepExisting = false, suppressEvent = false): void {
    const list = Array.isArray(records) ? (records as readonly R[]) : undefined;
    const center = this.rangeCenter;
    if (center && !list?.includes(center)) this.rangeCenter = undefined;
    // the row farthest from the center is the one to go on from, on whichever side it lies
    const isBackward = center !== undefined && list !== undefined && list.length > 1 && list.at(-1) === center;
    super.doMultiSelect(isBackward ? [...list].reverse() : records, keepExisting, suppressEvent);
  }

  protected override rangeStart(): RowRef<R> {
    const focused = this.getLastFocused();
    const selection = this.getSelection();
    return focused && this.rangeCenter && selection.at(-1) === focused ? focused : selection[0];
  }

  protected override onStoreRemove(records: readonly R[]): void {
    if (this.pruneRemoved) super.onStoreRemove(records);
    else if (!this.isLocked()) this.refresh();
  }

  // --- replaceable

  /** The list in which positions count. */
  protected storeData(): ListData<R> | undefined {
    return this.store;
  }

  protected findInStoreData(record: R): R | undefined {
    return this.storeData()?.getById(record.id);
  }

  protected override find(record: R): R | undefined {
    return this.findInStoreData(record);
  }

  protected isRecordInStoreFolder(folderId: string | undefined): boolean {
    return folderId === this.store?.getFolder?.()?.id;
  }

  protected isRecordOnCurrentPage({ index = 0 }: R): boolean {
    const { currentPage = 1, pageSize = 0 } = this.store ?? {};
    return (pageSize > 0 ? Math.floor(Math.max(index, 0) / pageSize) + 1 : 1) === currentPage;
  }

  protected isSelectionChanged(before: readonly R[], after: readonly R[]): boolean {
    if (before.length !== after.length) return true;
    const now = new Set(after);
    return before.some((record) => !now.has(record));
  }

  /**
   * Whether a filter or search has come or gone since something was selected: an arrival must not open by itself either.
   * Another folder has a selection of its own. It is known before its list is, so only a new list is compared.
   */
  #isFiltered(hadSelection: boolean): boolean {
    const { listKey } = this.store ?? {};
    const shown = this.#shown;
    if (listKey !== shown.listKey) {
      const folderId = this.store?.getFolder?.()?.id;
      const isSameFolder = folderId === undefined || folderId === shown.folderId;
      this.#shown = { listKey, folderId, isFiltered: Boolean(shown.listKey) && isSameFolder };
    } else if (hadSelection) shown.isFiltered = false;
    return this.#shown.isFiltered;
  }

  /** The record that is now at the position of the first selected one of this page, or the last record. */
  #successor(selected: readonly R[]): R | undefined {
    const data = this.storeData();
    if (!data) return undefined;
    const { currentPage = 1, pageSize = 0 } = this.store ?? {};
    const gone = selected.find((one) => this.isRecordInStoreFolder(one.folderId) && this.isRecordOnCurrentPage(one));
    if (!gone && !this.selectsFirst()) return undefined; // another folder or page: no row has taken its place
    const place = (gone?.index ?? 0) - (pageSize > 0 ? (currentPage - 1) * pageSize : 0);
    return data.getAt(Math.min(Math.max(place, 0), data.getCount() - 1));
  }
}
