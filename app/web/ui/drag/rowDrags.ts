import { type ListData, type ListRecord, presentRecord } from '../lists/ListData.ts';
import type { RowView } from '../lists/RowView.ts';
import { isWithin, type TreeNode } from '../tree/TreeData.ts';
import type { TreeView } from '../tree/TreeView.ts';
import { rowsSeenAt } from '../unasked.ts';
import { type DragData, DragZone, type DragZoneConfig } from './DragZone.ts';
import { type DropSign, DropZone } from './DropZone.ts';

/** Rows on their way: the whole selection, in the order in which it was made. */
export interface RowDrag<R extends ListRecord = ListRecord> extends DragData {
  readonly records: readonly R[];
  readonly view: RowView<R>;
  /** The row in which the drag began. */
  readonly item: HTMLElement;
}

/**
 * Drags rows of a list: those selected, or the pressed one.
 *
 *     new ListDragZone(list, { group: 'FolderViewDragGroup', getDragText: ({ records }) => `${records.length} messages` });
 */
export class ListDragZone<R extends ListRecord> extends DragZone<RowDrag<R>> {
  constructor(
    protected readonly view: RowView<R>,
    config: DragZoneConfig<RowDrag<R>>,
  ) {
    super(view, config);
  }

  protected override getDragData(): RowDrag<R> | undefined {
    const { pressed, view } = this;
    const item = pressed && view.getNode(pressed);
    if (!item) return undefined;
    let records = this.recordsOf(pressed); // as found last: a drop takes them out of the list, or changes their ids
    return {
      copy: false,
      item,
      get records() {
        records = records.map((record) => presentRecord(view.store, record));
        return records;
      },
      view,
    };
  }

  protected get pressed(): R | undefined {
    return this.view.pressed;
  }

  protected recordsOf(pressed: R): readonly R[] {
    return this.view.selection.startDrag(pressed);
  }
}

/** Drags one node of a tree, unless its `allowDrag` is false. */
export class TreeDragZone<N extends TreeNode> extends ListDragZone<N> {
  protected override get pressed(): N | undefined {
    const node = super.pressed;
    return node?.allowDrag === false ? undefined : node;
  }

  protected override recordsOf(pressed: N): readonly N[] {
    return [pressed];
  }
}

export interface TreeDropConfig<N extends TreeNode, D extends DragData> {
  group: string;
  /** Whether this node takes these things; `data.copy` says whether the copy key is down. */
  isValidDropPoint(node: N, data: D): boolean;
  /** Carries the drop out. */
  drop(node: N, data: D): void;
  /** How long a drag is held over a closed node until it opens. */
  expandDelay?: number;
}

/** Things are dropped onto the nodes of a tree, never between them. */
export class TreeDropZone<N extends TreeNode, D extends DragData = RowDrag> extends DropZone<D> {
  override readonly scrolls = true;

  readonly #expand = this.timer(() => this.#open());
  #over: N | undefined;

  constructor(
    protected readonly tree: TreeView<N>,
    protected readonly rules: TreeDropConfig<N, D>,
  ) {
    super(tree, { group: rules.group });
  }

  protected override getTargetFromEvent(event: PointerEvent): HTMLElement | undefined {
    const seen = rowsSeenAt(event, performance.now()).find((row) => this.tree.getRecord(row)); // it may be gone
    const node = this.tree.getRecord(seen ?? document.elementFromPoint(event.clientX, event.clientY));
    return node && this.tree.getNode(node);
  }

  protected override onNodeEnter(element: HTMLElement): void {
    this.#over = this.tree.getRecord(element);
    if (this.#over && !this.#over.expanded) this.#expand.restart(this.rules.expandDelay ?? 500);
  }

  protected override onNodeOver(_: HTMLElement, data: D): DropSign {
    const node = this.#over;
    if (!node) return 'none';
    const isValid = !this.#isIntoItself(node, data) && this.rules.isValidDropPoint(node, data);
    if (isValid) this.tree.addRowCls(node, 'dropTarget');
    else this.tree.removeRowCls(node, 'dropTarget');
    if (!isValid) return 'none';
    return data.copy ? 'copy' : 'move';
  }

  protected override onNodeOut(): void {
    this.#expand.cancel();
    if (this.#over) this.tree.removeRowCls(this.#over, 'dropTarget');
    this.#over = undefined;
  }

  protected override onNodeDrop(_: HTMLElement, data: D): boolean {
    this.#expand.cancel();
    if (!this.#over) return false;
    this.rules.drop(this.#over, data);
    return true;
  }

  #open(): void {
    if (this.#over) this.tree.store?.expandNode(this.#over);
  }

  /** A node of this tree goes neither onto itself, nor below itself, nor where nodes aren't wanted. */
  #isIntoItself(node: N, data: D): boolean {
    const { records, view } = data as unknown as Partial<RowDrag<N>>; // other data has neither
    if ((view as unknown) !== this.tree || !records) return false;
    return node.allowDrop === false || records.some((record) => isWithin(node, record));
  }
}

export type DropPosition = 'before' | 'after';

/** A list whose order can be changed. */
export interface OrderedData<R extends ListRecord> extends ListData<R> {
  remove(records: readonly R[], isMove?: boolean): void;
  insert(position: number, records: readonly R[]): void;
}

export interface ListDropConfig<R extends ListRecord> {
  group: string;
  /** May refuse what the order would allow. */
  isValidDropPoint?(record: R, position: DropPosition, data: RowDrag<R>): boolean;
  /** The rows are in their new places. */
  dropped?(record: R, position: DropPosition, data: RowDrag<R>): void;
}

/** Rows of a list are put into another order, by dragging or by Alt and an arrow. A copy isn't meant here. */
export class ListDropZone<R extends ListRecord> extends DropZone<RowDrag<R>> {
  override readonly scrolls = true;

  readonly #line = document.createElement('div');
  #place: { record: R; position: DropPosition } | undefined;

  constructor(
    protected readonly view: RowView<R>,
    protected readonly rules: ListDropConfig<R>,
  ) {
    super(view, { group: rules.group });
    this.#line.className = 'dropLine';
    this.listen(view.el, 'keydown', (event) => this.#onKey(event));
  }

  protected override getTargetFromEvent(event: PointerEvent): HTMLElement | undefined {
    const record = this.view.getRecord(document.elementFromPoint(event.clientX, event.clientY));
    return record && this.view.getNode(record);
  }

  protected override onNodeOver(row: HTMLElement, data: RowDrag<R>, event: PointerEvent): DropSign {
    const record = this.view.getRecord(row);
    const { height, top } = row.getBoundingClientRect();
    const position = event.clientY < top + height / 2 ? 'before' : 'after';
    const isValid = record && !data.copy && this.#changesOrder(record, position, data.records);
    if (!isValid || this.rules.isValidDropPoint?.(record, position, data) === false) {
      this.onNodeOut();
      return 'none';
    }
    this.#place = { record, position };
    const { el } = this.view;
    this.#line.style.top = `${(position === 'before' ? top : top + height) - el.getBoundingClientRect().top - el.clientTop + el.scrollTop}px`;
    el.append(this.#line);
    return 'move';
  }

  protected override onNodeOut(): void {
    this.#place = undefined;
    this.#line.remove();
  }

  protected override onNodeDrop(_: HTMLElement, data: RowDrag<R>): boolean {
    if (!this.#place) return false;
    const { position, record } = this.#place;
    return this.#move(record, position, data);
  }

  #move(record: R, position: DropPosition, data: RowDrag<R>): boolean {
    // a list can be sorted by hand only if its store can be ordered
    const store = data.view.store as OrderedData<R> | undefined;
    if (!store) return false;
    store.remove(data.records, true);
    store.insert(store.indexOf(record) + (position === 'after' ? 1 : 0), data.records);
    this.view.selection.choose(data.records);
    this.rules.dropped?.(record, position, data);
    return true;
  }

  /** Moves the selected rows past the next one. */
  #onKey(event: KeyboardEvent): void {
    const isUp = event.key === 'ArrowUp';
    if (!event.altKey || !(isUp || event.key === 'ArrowDown') || event.target !== this.view.el || this.isLocked) return;
    event.preventDefault();
    const { view } = this;
    const { store } = view;
    const records = store?.getRange().filter((record) => view.selection.isSelected(record)) ?? [];
    const edge = isUp ? records[0] : records.at(-1);
    const item = edge && view.getNode(edge);
    const next = edge && store?.getAt(store.indexOf(edge) + (isUp ? -1 : 1));
    const position = isUp ? 'before' : 'after';
    if (!item || !next) return;
    const data: RowDrag<R> = { copy: false, item, records, view };
    if (this.rules.isValidDropPoint?.(next, position, data) !== false) this.#move(next, position, data);
  }

  #changesOrder(record: R, position: DropPosition, records: readonly R[]): boolean {
    const { store } = this.view;
    const neighbour = store?.getAt(store.indexOf(record) + (position === 'before' ? -1 : 1));
    return !records.includes(record) && (neighbour === undefined || !records.includes(neighbour));
  }
}
