import { environment } from '../environment.ts';
import { Source } from '../Source.ts';
import { noteNewSubject } from '../secondClicks.ts';
import { shortcutLetter } from '../shortcuts.ts';
import type { ListData, ListRecord } from './ListData.ts';
import type {
  Direction,
  RowRef,
  SelectionConfig,
  SelectionEvents,
  SelectionMode,
  SelectionView,
} from './selectionTypes.ts';

export type * from './selectionTypes.ts';

/** Which records of a list are selected, and in which order they were; drawn or not makes no difference. */
export class SelectionModel<R extends ListRecord = ListRecord> extends Source {
  declare readonly events: SelectionEvents<R>;

  readonly mode: SelectionMode;
  readonly allowDeselect: boolean;
  readonly wraps: boolean;

  protected view: SelectionView<R> | undefined;
  #store: ListData<R> | undefined;
  #unbind: (() => void)[] = [];
  #selected = new Set<R>();
  #lastFocused: R | undefined;
  #isLocked = false;
  /** How often something was chosen. What the list does to the selection by itself doesn't count. */
  protected choices = 0;
  /** How many removals are under way, what was selected before each of them, and the choices until the last began. */
  readonly #removals = { count: 0, selected: new Set<R>(), choices: 0 };
  /** What is selected came by the deeds of others, and the user hasn't chosen anything since. */
  isUnasked = false;
  /** The user has selected all this himself. What the list has selected gives way to what he adds. */
  isByUser = false;
  /** Others have removed what was selected, and until then the user may not have seen what took its place. */
  protected unseenUntil = 0;
  /** Pressed, but selected alone only when the button is released without a drag. */
  #pressed: R | undefined;

  constructor({ mode = 'SINGLE', allowDeselect = false, wraps = false }: SelectionConfig = {}) {
    super();
    this.wraps = wraps;
    this.mode = mode;
    this.allowDeselect = allowDeselect;
  }

  /** The list whose records are selected; another one starts without a selection. */
  get store(): ListData<R> | undefined {
    return this.#store;
  }

  bind(store: ListData<R> | undefined, view = this.view): void {
    this.view = view;
    if (store === this.#store) return;
    for (const off of this.#unbind) off();
    this.#unbind = [];
    if (this.#store) this.replaceSelection([], undefined);
    this.#store = store;
    if (!store) return;
    this.#unbind = [
      this.listen(store, 'remove', (_, records) => this.onStoreRemove(records)),
      this.listen(store, 'clear', () => this.onStoreClear()),
    ];
  }

  // --- what is selected

  getSelection(): R[] {
    return [...this.#selected];
  }

  /** What a command is meant for: not the neighbour of what others have just removed. */
  getMeant(): R[] {
    return performance.now() < this.unseenUntil ? [] : this.getSelection();
  }

  getCount(): number {
    return this.#selected.size;
  }

  hasSelection(): boolean {
    return this.#selected.size > 0;
  }

  isSelected(row: RowRef<R>): boolean {
    const record = this.recordAt(row);
    return record !== undefined && this.#selected.has(record);
  }

  /** Of the selected records, the one that was selected last. */
  getLastSelected(): R | undefined {
    return [...this.#selected].at(-1);
  }

  /** The row at which the keys go on. */
  getLastFocused(): R | undefined {
    return this.#lastFocused;
  }

  /** While locked, neither user nor list change the selection. */
  setLocked(isLocked: boolean): void {
    this.#isLocked = isLocked;
  }

  isLocked(): boolean {
    return this.#isLocked;
  }

  // --- changing it

  select(rows: RowRef<R> | readonly R[], keepExisting = false, suppressEvent = false): void {
    const records = isList(rows) ? rows : this.recordAt(rows);
    if (records) this.doMultiSelect(records, keepExisting, suppressEvent);
  }

  /** Selects for the user, who may add to what he has selected before. */
  choose(records: R | readonly R[], adds = false): void {
    this.select(records, adds && (this.isByUser || this.mode === 'SIMPLE'));
    this.isByUser = true;
  }

  deselect(rows: RowRef<R> | readonly R[], suppressEvent = false): void {
    if (this.#isLocked) return;
    if (!suppressEvent) this.choices++;
    const before = this.#selected.size;
    for (const record of isList(rows) ? rows : [this.recordAt(rows)]) {
      if (record && this.#selected.has(record)) this.#drop(record, suppressEvent);
    }
    if (this.#selected.size !== before && !suppressEvent) this.announce();
  }

  selectAll(suppressEvent = false): void {
    if (this.mode === 'SINGLE' || this.#isLocked) return;
    this.choices++;
    const before = this.#selected.size;
    for (const record of this.#store?.getRange() ?? []) this.#take(record, suppressEvent);
    this.isByUser = true;
    if (this.#selected.size !== before && !suppressEvent) this.announce();
  }

  deselectAll(suppressEvent = false): void {
    this.deselect(this.getSelection(), suppressEvent);
  }

  /**
   * Selects all rows from one to another. A range that is selected already is deselected when the rest is kept; only
   * the row at which the direction ends then stays.
   */
  selectRange(start: RowRef<R>, end: RowRef<R>, keepExisting = false, direction?: Direction): void {
    const store = this.#store;
    if (!store || this.#isLocked) return;
    const [from, to] = [this.positionOf(start), this.positionOf(end)];
    if (from < 0 || to < 0) return;
    const records = store.getRange(Math.min(from, to), Math.max(from, to));
    if (keepExisting && records.every((record) => this.#selected.has(record))) {
      const stays = direction === 'up' ? records[0] : direction === 'down' ? records.at(-1) : undefined;
      this.deselect(records.filter((record) => record !== stays));
    } else this.doMultiSelect(records, keepExisting);
    this.isByUser = true;
  }

  /** Selects in this order; the last record takes the focus. */
  doMultiSelect(records: R | readonly R[], keepExisting = false, suppressEvent = false): void {
    if (this.#isLocked) return;
    const wanted = isList(records) ? records.slice(this.mode === 'SINGLE' ? -1 : 0) : [records];
    const keeps = keepExisting && this.mode !== 'SINGLE';
    // a listener that refuses the only record keeps the present selection
    const isAsked = wanted.length === 1 && !keeps && !suppressEvent;
    for (const record of isAsked ? wanted : []) {
      if (this.#selected.has(record)) continue;
      if (!this.ask('beforeselect', this, record, this.positionOf(record))) return;
    }
    if (!suppressEvent) this.choices++;
    this.isUnasked = false;
    let changes = 0;
    if (!keeps && this.#selected.size > 0) {
      const stay = new Set(wanted);
      for (const record of this.getSelection()) {
        if (stay.has(record)) continue;
        this.#drop(record, suppressEvent);
        changes++;
      }
    }
    for (const record of wanted) {
      if (this.#take(record, suppressEvent, isAsked)) changes++;
    }
    if (!keeps) this.#selected = new Set(wanted.filter((record) => this.#selected.has(record)));
    const last = wanted.at(-1);
    if (last === undefined || this.#selected.has(last)) this.setLastFocused(last, suppressEvent);
    if (changes > 0 && !suppressEvent) this.announce();
  }

  /** `suppressFocus` leaves the view's scroll position alone. */
  setLastFocused(record: R | undefined, suppressFocus = false): void {
    const before = this.#lastFocused;
    this.#lastFocused = record;
    if (before !== record && before) this.view?.onRowFocus(before, false, false);
    if (record) this.view?.onRowFocus(record, true, !suppressFocus);
  }

  /** Replaces the selection at once, without questions or events. */
  protected replaceSelection(records: readonly R[], focused: R | undefined): void {
    const before = this.#selected;
    this.#selected = new Set(records);
    for (const record of before) if (!this.#selected.has(record)) this.view?.onRowDeselect(record);
    for (const record of this.#selected) this.view?.onRowSelect(record);
    const focusedBefore = this.#lastFocused;
    this.#lastFocused = focused;
    if (focusedBefore && focusedBefore !== focused) this.view?.onRowFocus(focusedBefore, false, false);
    if (focused) this.view?.onRowFocus(focused, true, false);
  }

  protected announce(): void {
    this.fire('selectionchange', this, this.getSelection());
  }

  // --- what the list does

  /**
   * Sees a removal through. Rows that come back because it was refused are selected again, unless something was chosen
   * since: otherwise the next Delete would hit the neighbour that took their place. Removals that overlap are seen
   * through together, since the list may be loaded anew for all of them at once.
   */
  async duringRemoval<T>(remove: () => Promise<T>): Promise<T> {
    const removals = this.#removals;
    if (removals.count === 0 || removals.choices !== this.choices) removals.selected.clear();
    for (const record of this.#selected) removals.selected.add(record);
    removals.count++;
    noteNewSubject();
    try {
      const removal = remove();
      removals.choices = this.choices;
      return await removal;
    } finally {
      removals.count--;
      if (removals.count === 0 && removals.choices === this.choices) this.#selectReturned([...removals.selected]);
    }
  }

  #selectReturned(removed: readonly R[]): void {
    const returned = removed.map((record) => this.find(record)).filter((record) => record !== undefined);
    if (returned.some((record) => !this.#selected.has(record))) this.choose(returned);
  }

  /** Finds the selected records again after the list was drawn anew. */
  refresh(): void {
    if (!this.#store) return;
    const before = this.getSelection();
    const after = before.map((record) => this.find(record)).filter((record) => record !== undefined);
    const focused = this.#lastFocused && this.find(this.#lastFocused);
    this.replaceSelection(after, focused);
    if (after.length !== before.length || after.some((record, n) => record !== before[n])) this.announce();
  }

  protected onStoreRemove(records: readonly R[]): void {
    if (this.#isLocked) return;
    const gone = new Set(records);
    const stay = this.getSelection().filter((record) => !gone.has(record));
    const focused = this.#lastFocused && gone.has(this.#lastFocused) ? undefined : this.#lastFocused;
    const hasChanged = stay.length !== this.#selected.size;
    this.replaceSelection(stay, focused);
    if (hasChanged) this.announce();
  }

  protected onStoreClear(): void {
    const had = this.hasSelection();
    this.replaceSelection([], undefined);
    if (had) this.announce();
  }

  // --- what the user does

  /** The pointer was pressed on a row. One of several selected rows is left as it is: a drag may take them all. */
  press(record: R, event: MouseEvent): void {
    this.#pressed = undefined;
    this.unseenUntil = 0; // what follows is meant for this row
    if (event.button !== 0 || (environment.isMac && event.ctrlKey) || this.#isLocked) return;
    const adds = environment.isMac ? event.metaKey : event.ctrlKey;
    const isSelected = this.#selected.has(record);
    if (this.mode === 'SINGLE') {
      if (isSelected && (this.allowDeselect || adds)) this.deselect(record);
      else this.choose(record);
    } else if (this.mode === 'SIMPLE') {
      if (isSelected) this.deselect(record);
      else this.choose(record, true);
    } else if (isSelected && !adds && this.#selected.size > 1) this.#pressed = record;
    else if (event.shiftKey && this.#lastFocused) this.selectRange(this.#lastFocused, record, adds && this.isByUser);
    else if (isSelected && adds) this.deselect(record);
    else this.choose(record, adds);
  }

  /** The pointer was released: what `press` left undone is done now. */
  release(event: MouseEvent): void {
    const record = this.#pressed && this.find(this.#pressed); // the list may have been loaded since
    this.#pressed = undefined;
    if (!record || !this.isSelected(record)) return;
    if (event.shiftKey) this.selectRange(this.rangeStart(), record);
    else this.choose(record);
  }

  /** A drag has begun: its row becomes part of the selection, and releasing the button no longer changes that. */
  startDrag(pressed: R): readonly R[] {
    const record = this.find(pressed) ?? pressed; // the list may have been loaded since
    if (!this.#pressed && !this.isSelected(record)) this.choose(record, this.mode !== 'SINGLE');
    this.#pressed = undefined;
    return this.getSelection();
  }

  /** Where a range begins that ends at one of the selected rows. */
  protected rangeStart(): RowRef<R> {
    return this.getSelection()[0];
  }

  /** Moves the selection, or with Ctrl only the focus. True when the key had a meaning here. */
  handleKey(event: KeyboardEvent): boolean {
    const count = this.#store?.getCount() ?? 0;
    if (event.altKey || count === 0) return false;
    const at = this.#lastFocused ? this.positionOf(this.#lastFocused) : -1;
    switch (event.key) {
      case 'ArrowDown':
        this.moveTo(this.wraps ? (at + 1) % count : Math.min(at + 1, count - 1), event);
        return true;
      case 'ArrowUp':
        this.moveTo(this.wraps && at <= 0 ? count - 1 : Math.max(at - 1, 0), event);
        return true;
      case 'Home':
        this.moveTo(0, event);
        return true;
      case 'End':
        this.moveTo(count - 1, event);
        return true;
      case 'PageDown':
        this.onKeyPageDown(event);
        return true;
      case 'PageUp':
        this.onKeyPageUp(event);
        return true;
      case ' ':
        if (this.#lastFocused) this.#toggleFocused(event);
        return true;
      default:
        if (shortcutLetter(event) !== 'a' || this.mode === 'SINGLE') return false;
        this.selectAll();
        return true;
    }
  }

  onKeyPageDown(event: KeyboardEvent): void {
    this.#movePage(1, event);
  }

  onKeyPageUp(event: KeyboardEvent): void {
    this.#movePage(-1, event);
  }

  protected moveTo(position: number, event: KeyboardEvent): void {
    const record = this.recordAt(position);
    if (!record) return;
    const isFree = this.mode !== 'SINGLE';
    if (event.shiftKey && isFree) this.selectRange(this.#lastFocused ?? record, record, event.ctrlKey && this.isByUser);
    else if (event.ctrlKey && isFree) this.setLastFocused(record);
    else this.choose(record);
  }

  /** The row that a page key reaches from `start`, where `end` is what the number of rows in the view gives. */
  protected getOnePageIndex(start: number, end: number): number {
    if (Math.abs(end - start) <= 1) return end;
    const edges = (index: number) => this.view?.getRowEdges?.(index);
    const height = this.view?.getVisibleHeight?.() ?? 0;
    const first = edges(start);
    if (!first) return end;
    const step = end < start ? 1 : -1;
    for (let index = end; index !== start; index += step) {
      const last = edges(index);
      if (last && (step > 0 ? first.bottom - last.top : last.bottom - first.top) <= height) return index;
    }
    return start - step;
  }

  #movePage(direction: 1 | -1, event: KeyboardEvent): void {
    const rows = this.view?.getRowsVisible() ?? 0;
    const count = this.#store?.getCount() ?? 0;
    if (rows === 0 || count === 0) return;
    const start = this.#lastFocused ? Math.max(this.positionOf(this.#lastFocused), 0) : 0;
    const end = this.getOnePageIndex(start, Math.min(Math.max(start + direction * rows, 0), count - 1));
    const record = this.recordAt(end);
    if (!record) return;
    if (event.shiftKey && this.mode !== 'SINGLE') {
      this.selectRange(record, start, event.ctrlKey && this.isByUser, direction < 0 ? 'up' : 'down');
      this.setLastFocused(record);
    } else if (event.ctrlKey && this.mode !== 'SINGLE') this.setLastFocused(record);
    else this.choose(record);
  }

  #toggleFocused(event: KeyboardEvent): void {
    const record = this.#lastFocused;
    if (!record) return;
    const toggles = this.mode === 'SIMPLE' || event.ctrlKey;
    if (toggles && this.isSelected(record)) this.deselect(record);
    else this.choose(record, toggles);
  }

  // --- for derived classes

  /** What the list holds now in place of a record that it held before. */
  protected find(record: R): R | undefined {
    return this.#store?.getById(record.id);
  }

  protected recordAt(row: RowRef<R>): R | undefined {
    return typeof row === 'number' ? this.#store?.getAt(row) : row;
  }

  protected positionOf(row: RowRef<R>): number {
    return typeof row === 'number' ? row : (this.#store?.indexOf(row) ?? -1);
  }

  #take(record: R, isSilent: boolean, isAsked = false): boolean {
    if (this.#selected.has(record)) return false;
    const index = isSilent ? -1 : this.positionOf(record);
    if (!isSilent && !isAsked && !this.ask('beforeselect', this, record, index)) return false;
    this.#selected.add(record);
    this.isByUser = false; // `choose`, `selectAll` and `selectRange` then say that it was the user
    this.view?.onRowSelect(record);
    if (!isSilent) this.fire('select', this, record, index);
    return true;
  }

  #drop(record: R, isSilent: boolean): void {
    const index = isSilent ? -1 : this.positionOf(record);
    this.#selected.delete(record);
    this.view?.onRowDeselect(record);
    if (!isSilent) this.fire('deselect', this, record, index);
  }
}

function isList<R extends ListRecord>(rows: RowRef<R> | readonly R[]): rows is readonly R[] {
  return Array.isArray(rows);
}
