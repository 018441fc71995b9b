import { Component, type ComponentConfig } from '../Component.ts';
import type { Markup } from '../render.ts';
import { type ClickTable, runClick } from './clickTable.ts';
import { type ListData, type ListRecord, MemoryList } from './ListData.ts';

/** The store of a single record; it raises an event when the record changes. */
export interface SingleStore<R extends ListRecord = ListRecord> extends ListData<R> {
  loadRecords(records: readonly R[]): void;
}

export interface SingleViewConfig<R extends ListRecord = ListRecord> extends ComponentConfig {
  /** Holds the record, which may lie in other lists too. Missing: a plain list. */
  store?: SingleStore<R>;
  /** The markup of the record; nothing is shown without one. */
  content?(record: R): Markup;
  clicks?: ClickTable<[record: R]>;
}

/** Shows one record, or none, and follows its changes. */
export class SingleView<R extends ListRecord = ListRecord> extends Component {
  static override readonly alias: string = 'singleview';
  static override readonly cls: string = 'singleView';

  readonly store: SingleStore<R>;
  protected readonly config: SingleViewConfig<R>;
  #model: R | undefined;

  constructor(config: SingleViewConfig<R> = {}) {
    super(config);
    this.config = config;
    this.store = config.store ?? this.own(new MemoryList<R>());
    this.listen(this.store, 'update', (_, record, __, names) => this.onUpdate(record, names));
    this.listen(this.el, 'click', (event) => {
      if (this.#model) runClick(this.clicks, event, this.el, this.#model);
    });
  }

  getModel(): R | undefined {
    return this.#model;
  }

  setModel(model: R | undefined): void {
    this.#model = model;
    this.store.loadRecords(model ? [model] : []);
    // text that was selected belongs to the previous record
    const selection = this.el.ownerDocument.getSelection();
    if (selection && !selection.isCollapsed && this.el.contains(selection.anchorNode)) selection.removeAllRanges();
    this.update();
  }

  /** What clicks inside do: the first class of the table that was hit decides. */
  protected get clicks(): ClickTable<[record: R]> {
    return this.config.clicks ?? {};
  }

  /** The record has changed. Derived classes may look at the names of the fields and leave the view as it is. */
  protected onUpdate(record: R, _names?: readonly string[]): void {
    if (record === this.#model) this.requestUpdate();
  }

  protected content(record: R): Markup {
    return this.config.content?.(record);
  }

  protected override template(): Markup {
    return this.#model && this.content(this.#model);
  }
}

declare global {
  interface ComponentAliases {
    singleview: SingleView;
  }
}
