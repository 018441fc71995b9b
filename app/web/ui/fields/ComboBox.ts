import { type ListRecord, MemoryList } from '../lists/ListData.ts';
import { RowSelectionModel } from '../lists/RowSelectionModel.ts';
import { RowView } from '../lists/RowView.ts';
import { TypeAhead } from '../lists/TypeAhead.ts';
import { child, html, type Markup, nothing } from '../render.ts';
import { ListField, type ListFieldConfig, type ListFieldEvents, type Query } from './ListField.ts';

/** One entry of a drop-down list. */
export interface Choice<V> {
  value: V;
  text: string;
  /** Style classes of its line. */
  cls?: string;
  iconCls?: string;
  /** Fills the icon with a colour. */
  color?: string;
  /** Frames that icon. */
  borderColor?: string;
  /** A line is drawn above it. */
  startsGroup?: boolean;
}

export interface ComboBoxEvents<V> extends ListFieldEvents<V> {
  /** The user has picked an entry, perhaps the present one again. */
  select: [field: ComboBox<V>, choice: Choice<V>];
}

export interface ComboBoxConfig<V> extends Omit<ListFieldConfig<V>, 'editable'> {
  /** The value at first, also without a choice for it. */
  value: V;
  choices?: readonly Choice<V>[];
  /**
   * `none`: the value can only be picked. `choices`: typing finds one of them. `free`: any text is a value, so these are
   * texts.
   */
  typing?: 'none' | 'choices' | (string extends V ? 'free' : never);
  /** The markup of an entry; missing: its icon and text. */
  row?(choice: Choice<V>): Markup;
  /** For thousands of entries. The list is then as wide as the field, and has no lines between groups. */
  isVirtual?: boolean;
}

interface ChoiceRow<V> extends ListRecord {
  readonly choice: Choice<V>;
}

/**
 * A value out of a list.
 *
 *     new ComboBox({ label: 'Show as', value: 'Busy', choices: [{ value: 'Free', text: 'Free' }, …] })
 *
 * A value that isn't offered, or no longer, stays what it is until the user picks another one.
 */
export class ComboBox<V = unknown> extends ListField<V, ChoiceRow<V>> {
  static override readonly alias: string = 'combobox';
  static override readonly cls: string = 'field pickerField comboBox';
  declare readonly events: ComboBoxEvents<V>;

  readonly #config: ComboBoxConfig<V>;
  readonly #list = this.own(new MemoryList<ChoiceRow<V>>());
  readonly #typeAhead = new TypeAhead<ChoiceRow<V>>(this.timer(), ({ choice }) => choice.text);
  #rows: readonly ChoiceRow<V>[] = [];
  #filter: ((choice: Choice<V>) => boolean) | undefined;

  constructor(config: ComboBoxConfig<V>) {
    const typing = config.typing ?? 'none';
    super({ ...config, editable: typing !== 'none' }, config.value);
    this.#config = config;
    this.#rows = rowsOf(config.choices ?? []);
    this.input.value = this.#textOf(config.value);
  }

  // --- what is offered

  /** Those that are offered now. */
  get choices(): readonly Choice<V>[] {
    return this.#offered.map((row) => row.choice);
  }

  setChoices(choices: readonly Choice<V>[]): void {
    this.#rows = rowsOf(choices);
    this.#refill();
    if (this.hasFocus && this.editable) return; // the user is typing
    if (this.choice) this.showValue(this.getValue());
  }

  /** Offers only some of the choices; also when these are set anew. */
  setFilter(filter: ((choice: Choice<V>) => boolean) | undefined): void {
    this.#filter = filter;
    this.#refill();
  }

  /** The entry with the field's value. */
  get choice(): Choice<V> | undefined {
    const value = this.getValue();
    return this.#rows.find((row) => this.isEqual(row.choice.value, value))?.choice;
  }

  protected createPicker(): RowView<ChoiceRow<V>> {
    return new RowView<ChoiceRow<V>>({
      store: this.#list,
      selection: new RowSelectionModel({ mode: 'SINGLE' }),
      keys: false,
      isVirtual: this.#config.isVirtual,
      row: ({ choice }) => this.row(choice),
      rowCls: ({ choice }) => `choice ${choice.startsGroup ? 'startsGroup' : ''} ${choice.cls ?? ''}`,
    });
  }

  protected row(choice: Choice<V>): Markup {
    if (this.#config.row) return this.#config.row(choice);
    const isChosen = !this.editable && this.isEqual(choice.value, this.getValue());
    return html`${iconOf(choice)}<span class="text">${choice.text}</span>${
      isChosen ? html`<span class="icon check" aria-hidden="true"></span>` : nothing
    }`;
  }

  protected override before(): Markup {
    return this.choice ? iconOf(this.choice) : nothing;
  }

  // --- value and text

  protected parse(text: string): V {
    const wanted = text.trim().toLowerCase();
    const found = this.#rows.find((row) => row.choice.text.toLowerCase() === wanted);
    if (found) return found.choice.value;
    // only fields of texts have free typing; the others keep their value until a choice is found
    return this.#config.typing === 'free' ? (text as V) : this.getValue();
  }

  protected format(value: V): string {
    return this.#textOf(value);
  }

  protected override toValue(value: V | null | undefined): V {
    const isOffered = value === null && this.#rows.some((row) => row.choice.value === null);
    return isOffered ? (value as V) : super.toValue(value);
  }

  protected override showValue(value: V): void {
    super.showValue(value);
    this.requestUpdate(); // the icon
  }

  protected override onBlur(event: FocusEvent): void {
    this.#typeAhead.end();
    // half a word is no choice
    if (this.#config.typing === 'choices') this.showValue(this.getValue());
    super.onBlur(event);
  }

  // --- looking for one

  protected override get takesAnyText(): boolean {
    return this.#config.typing === 'free';
  }

  protected doQuery({ isAll, text }: Query): void {
    const start = text.trim().toLowerCase();
    this.#list.loadRecords(
      isAll ? this.#offered : this.#offered.filter((row) => row.choice.text.toLowerCase().startsWith(start)),
    );
    // rows that are placed one by one give their list no height
    if (this.#config.isVirtual) this.getPicker().el.style.setProperty('--rows', String(this.#list.getCount()));
  }

  protected override rowToHighlight(query: Query): ChoiceRow<V> | undefined {
    const value = this.getValue();
    const own = this.#list.getRange().find((row) => this.isEqual(row.choice.value, value));
    return own ?? (query.isAll && this.editable ? undefined : super.rowToHighlight(query));
  }

  protected pick({ choice }: ChoiceRow<V>): void {
    this.accept(choice);
    this.fire('select', this, choice);
  }

  /** Makes what the user has picked the value. */
  protected accept(choice: Choice<V>): void {
    this.showText(choice.text);
    this.take(choice.value);
    this.requestUpdate();
  }

  /** A press elsewhere takes what the keys have marked: "Move" means the folder that shows as chosen. */
  protected override leavePicker(): void {
    const { highlighted } = this;
    if (highlighted && this.movedBy === 'keys' && !this.editable) this.choose(highlighted);
    else super.leavePicker();
  }

  protected override usesKey(event: KeyboardEvent): boolean {
    if (this.editable || this.readOnly) return super.usesKey(event);
    const { highlighted } = this;
    // no entry has the typed word: Enter waits for one, and doesn't confirm what was chosen before
    if (event.key === 'Enter' && this.isExpanded && !highlighted) return true;
    if (this.#typeAhead.takes(event, highlighted ?? this.#present)) {
      this.#follow(this.#typeAhead.find(this.#offered));
      return true;
    }
    if (event.key !== ' ' || event.ctrlKey || event.altKey || event.metaKey) return super.usesKey(event);
    if (highlighted) this.choose(highlighted);
    else this.expand();
    return true;
  }

  /** A closed list has the typed entry as its value at once. Without one it opens, and has its earlier value. */
  #follow(typed: ChoiceRow<V> | undefined): void {
    if (!this.isExpanded) {
      const row = typed ?? this.#typeAhead.before;
      if (row && !this.isEqual(row.choice.value, this.getValue())) this.pick(row);
      if (typed) return;
      this.expand();
    }
    this.highlight(typed);
    this.movedBy = 'keys';
  }

  /** The row of the value, which may not be offered. */
  get #present(): ChoiceRow<V> {
    const value = this.getValue();
    const row = this.#offered.find(({ choice }) => this.isEqual(choice.value, value));
    return row ?? { id: '', choice: { value, text: this.getRawValue() } };
  }

  #textOf(value: V): string {
    const found = this.#rows.find((row) => this.isEqual(row.choice.value, value));
    return found?.choice.text ?? (this.#config.typing === 'free' ? String(value) : '');
  }

  get #offered(): readonly ChoiceRow<V>[] {
    const filter = this.#filter;
    return filter ? this.#rows.filter((row) => filter(row.choice)) : this.#rows;
  }

  #refill(): void {
    if (!this.isExpanded) return;
    const { highlighted, movedBy } = this;
    this.lastQuery = undefined;
    this.query(this.getRawValue(), !this.editable);
    const marked = movedBy && highlighted?.choice;
    const again = marked && this.#list.getRange().find(({ choice }) => this.isEqual(choice.value, marked.value));
    if (!again) return;
    this.highlight(again);
    this.movedBy = movedBy;
  }
}

function rowsOf<V>(choices: readonly Choice<V>[]): ChoiceRow<V>[] {
  return choices.map((choice, index) => ({ id: String(index), choice }));
}

function iconOf({ borderColor = '', color, iconCls }: Choice<unknown>): Markup {
  if (color === undefined) return iconCls ? html`<span class="icon ${iconCls}" aria-hidden="true"></span>` : nothing;
  const swatch = document.createElement('span');
  swatch.className = `swatch ${iconCls ?? ''}`;
  // as properties: what is no colour has no effect
  swatch.style.backgroundColor = color;
  swatch.style.borderColor = borderColor;
  return child(swatch);
}

declare global {
  interface ComponentAliases {
    combobox: ComboBox;
  }
}
