import type { ListRecord } from '../lists/ListData.ts';
import type { RowView } from '../lists/RowView.ts';
import type { Question } from '../Source.ts';
import { type PickerConfig, PickerField, type PickerFieldEvents } from './PickerField.ts';

/** What is searched for. Listeners of `beforequery` may change it. */
export interface Query {
  text: string;
  /** The whole list is wanted, whatever the text. */
  isAll: boolean;
}

export interface ListFieldEvents<V> extends PickerFieldEvents<V> {
  beforequery: Question<[field: ListField<V>, query: Query]>;
  /** The user has pressed an entry, which is the value now. */
  rowclick: [];
}

export interface ListFieldConfig<V> extends PickerConfig<V> {
  /** So many characters must be typed before the list opens by itself. */
  minChars?: number;
  /** How long after the last key the list follows, in milliseconds. */
  queryDelay?: number;
}

const MOVING = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp'];

/**
 * An entry that is completed from a list. Any list of records will do: `createPicker` makes it, `doQuery` gives it what
 * fits the text, `pick` takes the row that the user has chosen.
 */
export abstract class ListField<V, R extends ListRecord = ListRecord> extends PickerField<V, RowView<R>> {
  declare readonly events: ListFieldEvents<V>;

  /** The text that the list shows the answer to; forgotten when it closes. */
  protected lastQuery: string | undefined;
  /** Tab takes the highlighted row and keeps the focus, so that one can type on. */
  protected readonly staysOnTab: boolean = false;
  /** By what the user has moved to the highlighted row. */
  protected movedBy: 'keys' | 'pointer' | undefined;
  #isTyped = false;
  readonly #minChars: number;
  readonly #queryDelay: number;
  readonly #queryTimer = this.timer(() => this.query(this.getRawValue()));

  constructor(config: ListFieldConfig<V>, empty: V) {
    super(config, empty);
    this.#minChars = config.minChars ?? 1;
    this.#queryDelay = config.queryDelay ?? 10;
    this.input.setAttribute('aria-autocomplete', this.editable ? 'list' : 'none');
  }

  /** Looks for a text, and opens or closes the list by what there is. */
  query(text: string, isAll = false): void {
    this.#queryTimer.cancel();
    const query = { text, isAll };
    if (!this.ask('beforequery', this, query)) return;
    if (!query.isAll && query.text.length < this.#minChars) {
      this.collapse();
      return;
    }
    const key = query.isAll ? '' : query.text;
    if (key !== this.lastQuery) this.doQuery(query);
    if ((this.getPicker().store?.getCount() ?? 0) === 0) {
      this.collapse();
      return;
    }
    super.expand();
    if (!this.isExpanded) return;
    this.lastQuery = key;
    this.alignPicker();
    this.highlight(this.rowToHighlight(query));
  }

  /** Opens the whole list; where any text is a value, after typing only the rows that fit, if there are some. */
  override expand(): void {
    if (this.isExpanded) return;
    if (this.takesAnyText && this.#isTyped) this.query(this.getRawValue());
    if (!this.isExpanded) this.query(this.getRawValue(), true);
  }

  override collapse(): void {
    this.#queryTimer.cancel();
    this.lastQuery = undefined;
    super.collapse();
  }

  /** Runs a query that still waits for its delay, so that a key acts on the rows for the text as it is now. */
  protected flushQuery(): void {
    this.#queryTimer.flush();
  }

  /** True where any text is a value: Tab then keeps what was typed, unless the user has moved to a row. */
  protected get takesAnyText(): boolean {
    return false;
  }

  /** Fills the list with what fits. */
  protected abstract doQuery(query: Query): void;

  /** The user has chosen a row. */
  protected abstract pick(record: R): void;

  /** The row that Enter takes when the list has just opened. */
  protected rowToHighlight(_query: Query): R | undefined {
    return this.getPicker().store?.getAt(0);
  }

  /** Does what a press on a row does. */
  protected choose(record: R): void {
    this.#isTyped = false;
    this.collapse();
    this.pick(record);
  }

  protected get highlighted(): R | undefined {
    return this.isExpanded ? this.getPicker().selection.getSelection()[0] : undefined;
  }

  protected highlight(record: R | undefined): void {
    const picker = this.getPicker();
    this.movedBy = undefined;
    if (record) picker.selection.select(record, false, true);
    else picker.selection.deselectAll(true);
    if (record) picker.scrollToRow(record);
    this.#nameHighlighted();
  }

  protected override onPickerMade(picker: RowView<R>): void {
    picker.on('itemclick', (_, record) => {
      this.choose(record);
      this.fire('rowclick');
    });
    // Enter takes the row to which the pointer has moved, but not one that only appeared under it
    this.listen(picker.el, 'mousemove', ({ movementX, movementY, target }) => {
      const record = movementX || movementY ? picker.getRecord(target as Node) : undefined;
      if (!record || picker.selection.isSelected(record) || (this.movedBy === 'keys' && !this.editable)) return;
      picker.selection.select(record, false, true);
      this.movedBy = 'pointer';
      this.#nameHighlighted();
    });
  }

  protected override onInput(event: InputEvent): void {
    super.onInput(event);
    this.#isTyped = true;
    this.#queryTimer.restart(this.#queryDelay);
  }

  protected override onBlur(event: FocusEvent): void {
    this.#isTyped = false;
    super.onBlur(event);
  }

  protected override usesKey(event: KeyboardEvent): boolean {
    if (!this.isExpanded) return super.usesKey(event);
    const { key } = event;
    if (MOVING.includes(key) || (!this.editable && (key === 'Home' || key === 'End'))) {
      this.getPicker().handleKey(event);
      this.movedBy = 'keys';
      this.#nameHighlighted();
      return true;
    }
    if (key !== 'Enter' && key !== 'Tab') return super.usesKey(event);
    const { highlighted } = this;
    const isAtRow = this.movedBy !== undefined;
    const isMeant = this.editable ? !this.isEmpty() && (isAtRow || !this.takesAnyText) : isAtRow;
    const isTaken = highlighted !== undefined && (key === 'Enter' || isMeant);
    if (isTaken) this.choose(highlighted);
    else this.collapse();
    // with nothing chosen or typed, Enter only closes the list, and doesn't send the form around it
    return key === 'Enter' ? isTaken || this.isEmpty() : isTaken && this.staysOnTab;
  }

  #nameHighlighted(): void {
    const { highlighted } = this;
    const row = highlighted && this.getPicker().getNode(highlighted);
    if (row) this.input.setAttribute('aria-activedescendant', row.id);
    else this.input.removeAttribute('aria-activedescendant');
  }
}
