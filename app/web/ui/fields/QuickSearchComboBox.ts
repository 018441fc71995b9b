import type { BaseFieldEvents } from './BaseField.ts';
import type { Query } from './ListField.ts';
import { TextField, type TextFieldConfig } from './TextField.ts';

export interface QuickSearchComboBoxEvents extends BaseFieldEvents<string> {
  /** The user has paused in typing, or asks for everything by the arrow down. */
  query: [field: QuickSearchComboBox, query: Query];
}

/** The input of a search. It raises an event with the searched text; the list of suggestions isn't its business. */
export class QuickSearchComboBox extends TextField {
  static override readonly alias: string = 'quicksearchcombobox';
  static override readonly cls: string = 'field textField quicksearchcombo';
  declare readonly events: QuickSearchComboBoxEvents;

  /** How long the pause is, in milliseconds. */
  queryDelay: number;
  /** What happens when the field loses the focus, in place of the default. */
  afterBlur: ((event: FocusEvent) => void) | undefined;

  readonly #pause = this.timer(() => this.#ask({ text: this.getRawValue(), isAll: false }));

  constructor(
    { queryDelay = 100, ...config }: TextFieldConfig & { queryDelay?: number } = {},
    input?: HTMLInputElement,
  ) {
    super(config, input);
    this.queryDelay = queryDelay;
  }

  get caretPosition(): number {
    return this.input.selectionStart ?? 0;
  }

  get selectionLength(): number {
    return (this.input.selectionEnd ?? 0) - this.caretPosition;
  }

  /** Asks now what waits for the pause. */
  flushQuery(): void {
    this.#pause.flush();
  }

  cancelQuery(): void {
    this.#pause.cancel();
  }

  protected override onInput(event: InputEvent): void {
    super.onInput(event);
    this.#pause.restart(this.queryDelay);
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    super.onKeyDown(event);
    if (event.key === 'ArrowDown') this.#ask({ text: '', isAll: true });
  }

  protected override onBlur(event: FocusEvent): void {
    if (this.afterBlur) this.afterBlur(event);
    else super.onBlur(event);
  }

  #ask(query: Query): void {
    this.#pause.cancel();
    this.fire('query', this, query);
  }
}

declare global {
  interface ComponentAliases {
    quicksearchcombobox: QuickSearchComboBox;
  }
}
