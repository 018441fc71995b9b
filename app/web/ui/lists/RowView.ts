import { Component } from '../Component.ts';
import { type Markup, nothing } from '../render.ts';
import { partSeenAt } from '../unasked.ts';
import type { ClickTable } from './clickTable.ts';
import { EmptyListText } from './EmptyListText.ts';
import type { Line } from './Lines.ts';
import type { ListData, ListRecord } from './ListData.ts';
import { ListLoadMask } from './ListLoadMask.ts';
import { RowPainter } from './RowPainter.ts';
import { RowSelectionModel } from './RowSelectionModel.ts';
import { type RowUpdate, RowUpdates } from './RowUpdates.ts';
import './RowView.css';
import { relay, SELECTION_EVENTS } from './relay.ts';
import { watchKeys } from './rowKeys.ts';
import { watchPointer } from './rowPointer.ts';
import type { RowViewConfig, RowViewEvents } from './rowViewTypes.ts';
import type { SelectionModel } from './SelectionModel.ts';
import type { RowRef, SelectionView } from './selectionTypes.ts';

export type * from './rowViewTypes.ts';

let rowIds = 0;

/**
 * A list of records, one row each. Changes of the store are drawn as they come: single rows where that is enough.
 *
 *     new RowView({ store: people, label: 'People', row: (person) => html`<b>${person.name}</b>` })
 *
 * Other classes of a row, such as the mark of an open menu, are set by `addRowCls`, which outlasts redraws.
 */
export class RowView<R extends ListRecord = ListRecord> extends Component implements SelectionView<R> {
  static override readonly alias: string = 'dataview';
  static override readonly cls: string = 'rowView';
  declare readonly events: RowViewEvents<R>;

  readonly selection: SelectionModel<R>;
  readonly isSelectable: boolean;
  /** The record on which the primary button went down, unless a listener refused: where a drag may begin. */
  pressed: R | undefined;

  protected readonly config: RowViewConfig<R>;
  protected readonly painter: RowPainter<R>;
  readonly #emptyText: EmptyListText;
  readonly #updates = this.own(new RowUpdates<R>({ draw: (updates) => this.#drawUpdates(updates) }));
  readonly #mask: ListLoadMask | undefined;
  readonly #focusTimer = this.timer(() => this.#bringIntoView());
  readonly #marks = new Map<string, Set<string>>();
  readonly #folded = new Set<string>();
  #store: ListData<R> | undefined;
  #unbind: (() => void)[] = [];
  #isBlocked = false;
  #owesRefresh = false;
  #startsAtTop = false;
  #toFocus: R | undefined;

  constructor(config: RowViewConfig<R> = {}) {
    super(config);
    this.config = config;
    this.isSelectable = config.selectable ?? true;
    this.#emptyText = new EmptyListText(this.el, config.emptyText, config.deferEmptyText);
    this.painter = new RowPainter<R>(this, {
      store: () => this.#store,
      markup: ({ group, index, record }) => (record ? this.row(record, index) : group?.title),
      cls: (line) => this.#lineCls(line),
      decorate: (element, line) => this.#decorate(element, line),
      lines: { groupTitle: config.groupTitle, isCollapsed: (name) => this.#folded.has(name) },
      kindOf: config.isVirtual ? (record) => config.rowKind?.(record) ?? '' : undefined,
      scrolled: (...range) => this.fire('userscroll', this, ...range),
    });
    this.el.append(this.painter.body, this.#emptyText.el);
    if (config.loadMask !== false) {
      this.#mask = new ListLoadMask(this, config.loadMask, {
        appeared: () => this.fire('slowload', this),
        ended: () => {
          if (this.rendered) this.#emptyText.update();
          this.fire('loadend', this);
        },
      });
    }
    this.selection = this.own(config.selection ?? new RowSelectionModel<R>());
    relay(this.selection, this, SELECTION_EVENTS);
    this.#setRoles();
    watchPointer<R>(this);
    watchKeys<R>(this, config.keys);
    if (config.store) this.bindStore(config.store);
  }

  /** What has the focus, and is the list for screen readers: it may hold nothing but rows. */
  get list(): HTMLElement {
    return this.el;
  }

  // --- the data

  get store(): ListData<R> | undefined {
    return this.#store;
  }

  /** Shows another list of records; none empties the view. */
  bindStore(store: ListData<R> | undefined): void {
    if (store === this.#store) return;
    for (const off of this.#unbind) off();
    this.#unbind = [];
    this.#store = store;
    this.#emptyText.bind(store);
    this.selection.bind(store, this);
    this.#mask?.watch(store);
    if (store) {
      this.#unbind = [
        this.listen(store, 'refresh', () => this.refresh()),
        this.listen(store, 'clear', () => this.refresh()),
        this.listen(store, 'add', (_, records) => this.onAdd(records)),
        this.listen(store, 'remove', (_, records) => this.onRemove(records)),
        this.listen(store, 'update', (_, record, operation, names) => this.onUpdate(record, operation, names)),
        this.listen(store, 'load', (_, __, successful) => this.#onLoad(successful)),
      ];
    }
    if (this.rendered) this.refresh();
  }

  /** Draws all rows anew. Scroll position, focus and selection stay. */
  refresh(): void {
    this.#owesRefresh = this.#isBlocked;
    if (this.#isBlocked) return;
    this.#updates.clear();
    this.update();
    this.selection.refresh();
    this.fire('refresh', this);
  }

  /** While blocked, only single rows are drawn; what is owed then is drawn at the end. */
  blockRefresh(isBlocked: boolean): void {
    this.#isBlocked = isBlocked;
    if (!isBlocked && this.#owesRefresh) this.refresh();
  }

  /** A record has changed: its row is drawn at the end of the burst, with the names of all fields that changed in it. */
  onUpdate(record: R, _operation?: string, names?: readonly string[]): void {
    if (this.rendered) this.#updates.add(record.id, record, names);
  }

  /** Whether so many changed rows are drawn sooner by drawing all. */
  repaintView(updates: number): boolean {
    return updates > Math.max((this.#store?.getCount() ?? 0) / 3, 1);
  }

  protected onAdd(_records: readonly R[]): void {
    this.#redrawLines();
  }

  protected onRemove(records: readonly R[]): void {
    for (const { id } of records) this.#marks.delete(id);
    this.#redrawLines();
  }

  /** Draws one row. Derived classes may look at the names first. */
  protected updateRow(record: R, _names: readonly string[]): void {
    this.painter.redraw(record);
  }

  // --- rows and records

  /** The row's element; none while it isn't drawn. */
  getNode(row: RowRef<R>): HTMLElement | undefined {
    const record = this.#recordAt(row);
    return record && this.painter.elementOf(record);
  }

  /** The drawn rows from top to bottom. */
  getNodes(): HTMLElement[] {
    return [...this.painter.body.querySelectorAll<HTMLElement>(':scope > .listRow')];
  }

  /** The record in whose row a node lies. */
  getRecord(node: Node | null): R | undefined {
    return this.painter.find(node)?.line.record;
  }

  /** The line, a row or a group's title, in which a node lies. */
  lineOf(node: Node | null): { line: Line<R>; element: HTMLElement } | undefined {
    return this.painter.find(node);
  }

  /** A mark that outlives redraws, until it is taken away or the record has left. */
  addRowCls(row: RowRef<R>, cls: string): void {
    this.#mark(row, (marks) => marks.add(cls));
  }

  removeRowCls(row: RowRef<R>, cls: string): void {
    this.#mark(row, (marks) => marks.delete(cls));
  }

  get clicks(): ClickTable<[record: R]> {
    return this.config.clicks ?? {};
  }

  setEmptyText(text: Markup): void {
    this.#emptyText.emptyText = text;
    if (this.rendered) this.#emptyText.update();
  }

  /** A list that failed to load and has no rows tries again. */
  retryLoad(): void {
    this.#emptyText.retry();
  }

  /** The text of a list that failed to load and has no rows; by default a general one. */
  setErrorText(text?: Markup): void {
    this.#emptyText.errorText = text;
    if (this.rendered) this.#emptyText.update();
  }

  /** The load mask can be seen. */
  get isLoadSlow(): boolean {
    return this.#mask?.isSeen ?? false;
  }

  // --- groups

  get foldsGroups(): boolean {
    return this.config.foldsGroups ?? false;
  }

  collapseGroup(name: string): void {
    if (this.painter.lines.groups.some((group) => group.name === name)) this.setGroupFolded(name, true);
  }

  expandGroup(name: string): void {
    this.setGroupFolded(name, false);
  }

  isGroupFolded(name: string): boolean {
    return this.#folded.has(name);
  }

  /** Also for a group that has no records yet. */
  setGroupFolded(name: string, isFolded: boolean): void {
    if (isFolded === this.#folded.has(name)) return;
    if (isFolded) this.#folded.add(name);
    else this.#folded.delete(name);
    this.#redrawLines(true);
  }

  /** What the user's click or key on a title does. */
  toggleGroup(name: string): void {
    if (this.#folded.has(name)) this.expandGroup(name);
    else this.collapseGroup(name);
    this.fire('grouptoggle', this, name, this.#folded.has(name));
  }

  // --- scrolling

  /** Scrolls a row into view; of several calls in one burst only the last one is carried out. */
  focusRow(row: RowRef<R>): void {
    this.#toFocus = this.#recordAt(row);
    this.#focusTimer.start(1);
  }

  /** Scrolls as little as it takes to show a row, or puts it at the top. */
  scrollToRow(row: RowRef<R>, place: 'nearest' | 'top' = 'nearest'): void {
    const index = typeof row === 'number' ? row : (this.#store?.indexOf(row) ?? -1);
    const edges = index < 0 ? undefined : this.painter.edgesOf(index, true);
    if (!edges) return;
    const { clientHeight, scrollTop } = this.el;
    if (place === 'top' || edges.top < scrollTop) this.setScrollTop(edges.top);
    else if (edges.bottom > scrollTop + clientHeight) {
      this.setScrollTop(Math.min(edges.bottom - clientHeight, edges.top));
    }
  }

  setScrollTop(top: number): void {
    this.painter.scrollTo(top);
  }

  scrollByDeltaX(delta: number): void {
    this.el.scrollLeft += delta;
  }

  scrollByDeltaY(delta: number): void {
    this.setScrollTop(this.el.scrollTop + delta);
  }

  /** The next redraw begins at the top, as for another folder. */
  clearSavedScroll(): void {
    this.#startsAtTop = true;
  }

  /** The next redraw of a virtual list puts this record at the top; by default the record at the top stays there. */
  setPivotRecord(record: R): void {
    this.painter.setPivot(record);
  }

  /** The first and the last record in view; -1 in an empty list. */
  getVisibleRange(): { first: number; last: number } {
    return this.painter.visible();
  }

  /** Whether a press was meant for a part of the row that has a use of its own, and so leaves the selection alone. */
  isForPart(row: Element, event: MouseEvent): boolean {
    const record = this.getRecord(row);
    return record !== undefined && this.takesPress(partSeenAt(row, event), record);
  }

  /** Whether this element of a row has a use of its own. */
  protected takesPress(target: Element, _record: R): boolean {
    if (this.disabled || this.config.selectsOnPress === false) return true;
    return target.closest('a, button, input, select, textarea, [contenteditable]') !== null;
  }

  // --- what the selection asks for

  onRowSelect(record: R): void {
    this.painter.updateClasses(record);
  }

  onRowDeselect(record: R): void {
    this.painter.updateClasses(record);
  }

  onRowFocus(record: R, hasFocus: boolean, brings: boolean): void {
    this.painter.updateClasses(record);
    this.#nameActive();
    if (hasFocus && brings) this.focusRow(record);
  }

  getRowsVisible(): number {
    const height = this.getNodes()[0]?.offsetHeight ?? 0;
    return height > 0 ? Math.max(Math.floor(this.el.clientHeight / height), 1) : 0;
  }

  getRowEdges(index: number): { top: number; bottom: number } | undefined {
    const hasVaryingRows = this.painter.isVirtual && (this.config.rowKind || this.config.groupTitle);
    return hasVaryingRows ? this.painter.edgesOf(index) : undefined;
  }

  getVisibleHeight(): number {
    return this.el.clientHeight;
  }

  // --- drawing

  /** The markup of one row. */
  protected row(record: R, index: number): Markup {
    return this.config.row?.(record, index) ?? nothing;
  }

  protected rowCls(record: R, index: number): string {
    return this.config.rowCls?.(record, index) ?? '';
  }

  protected get rowRole(): string {
    return this.isSelectable ? 'option' : 'listitem';
  }

  /** Sets roles and attributes of a row, after each drawing. */
  protected decorateRow(element: HTMLElement, record: R, index: number): void {
    element.setAttribute('role', this.rowRole);
    if (this.isSelectable) element.setAttribute('aria-selected', String(this.selection.isSelected(record)));
    if (!this.painter.isVirtual) return;
    element.setAttribute('aria-posinset', String(index + 1));
    element.setAttribute('aria-setsize', String(this.#store?.getCount() ?? 0));
  }

  /** Returns true when the key had a meaning here. */
  handleKey(event: KeyboardEvent): boolean {
    return this.selection.handleKey(event);
  }

  protected override draw(): void {
    this.painter.draw(this.#startsAtTop);
    this.#startsAtTop = false;
    this.#finish();
  }

  protected override afterFirstDraw(): void {
    this.fire('viewready', this);
  }

  #redrawLines(redraws = false): void {
    if (!this.rendered) return;
    if (this.live) {
      this.painter.follow(redraws);
      this.#finish();
    } else this.update();
  }

  #finish(): void {
    this.#emptyText.update();
    this.#nameActive();
    const { maxVisibleRows } = this.config;
    if (maxVisibleRows === undefined) return;
    const last = this.getNodes().slice(0, maxVisibleRows).at(-1);
    const frame = this.el.offsetHeight - this.el.clientHeight;
    this.el.style.height = last ? `${last.offsetTop + last.offsetHeight + frame}px` : '';
  }

  #drawUpdates(updates: readonly RowUpdate<R>[]): void {
    if (!this.live) this.update();
    else if (!this.#isBlocked && this.repaintView(updates.length)) this.refresh();
    else for (const { names, record } of updates) this.updateRow(record, names);
  }

  #lineCls({ group, index, record }: Line<R>): string {
    if (!record) return group?.isCollapsed ? 'groupTitle folded' : 'groupTitle';
    let cls = 'listRow';
    if (this.selection.isSelected(record)) cls += ' selected';
    if (this.selection.getLastFocused() === record) cls += ' focused';
    const own = this.rowCls(record, index);
    if (own) cls += ` ${own}`;
    for (const mark of this.#marks.get(record.id) ?? []) cls += ` ${mark}`;
    return cls;
  }

  #decorate(element: HTMLElement, { group, index, record }: Line<R>): void {
    if (record) {
      if (!element.id) element.id = `row-${++rowIds}`;
      this.decorateRow(element, record, index);
    } else if (this.foldsGroups) {
      // a list box may hold no buttons
      element.setAttribute('role', 'group');
      if (!element.id) element.id = `row-${++rowIds}`;
      element.setAttribute('aria-labelledby', element.id);
      element.setAttribute('aria-expanded', String(!group?.isCollapsed));
      element.tabIndex = 0;
    } else element.setAttribute('role', 'presentation');
  }

  #setRoles(): void {
    const { isSelectable, list } = this;
    if (isSelectable) list.tabIndex = 0;
    list.setAttribute('role', isSelectable ? 'listbox' : 'list');
    if (isSelectable && this.selection.mode !== 'SINGLE') list.setAttribute('aria-multiselectable', 'true');
    if (this.config.label) list.setAttribute('aria-label', this.config.label);
  }

  /** Tells screen readers which row the keys have reached. */
  #nameActive(): void {
    const focused = this.selection.getLastFocused();
    const node = focused && this.getNode(focused);
    if (node) this.list.setAttribute('aria-activedescendant', node.id);
    else this.list.removeAttribute('aria-activedescendant');
  }

  #recordAt(row: RowRef<R>): R | undefined {
    return typeof row === 'number' ? this.#store?.getAt(row) : row;
  }

  #mark(row: RowRef<R>, change: (marks: Set<string>) => unknown): void {
    const record = this.#recordAt(row);
    if (!record) return;
    const marks = this.#marks.get(record.id) ?? new Set();
    change(marks);
    if (marks.size > 0) this.#marks.set(record.id, marks);
    else this.#marks.delete(record.id);
    this.painter.updateClasses(record);
  }

  #bringIntoView(): void {
    const record = this.#toFocus;
    this.#toFocus = undefined;
    if (!record || !this.live) return;
    this.scrollToRow(record);
    this.#nameActive(); // its row may have been drawn only by this scrolling
  }

  #onLoad(successful: boolean): void {
    this.#emptyText.noteLoad(successful);
    if (this.rendered) this.#emptyText.update();
  }
}

declare global {
  interface ComponentAliases {
    dataview: RowView;
  }
}
