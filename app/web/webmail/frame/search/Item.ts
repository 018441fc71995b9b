/*
 * Shows one search condition as a label or as up to two drop-downs, and writes it as text for the
 * server. The record stays as it was given; the choices made since live in the combos, and
 * `getRecord` lays them over it. A new choice redraws the bubble and fires `valuechange`, on which
 * `Input` runs the search.
 */
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { child, html } from '../../../ui/render.ts';
import { Combo } from './Combo.ts';
import type { SearchChoice, SearchRecord } from './searchTypes.ts';

export interface ItemEvents extends ComponentEvents {
  /** The user has switched the target or the value. */
  valuechange: [];
}

/** A bubble: one condition of the search. */
export class Item extends Component {
  static override readonly cls: string = 'quicksearchitem';
  declare readonly events: ItemEvents;

  readonly #record: SearchRecord;
  readonly #target: Combo | undefined;
  readonly #value: Combo | undefined;

  constructor(record: SearchRecord) {
    super();
    this.#record = { ...record };
    this.#target = this.#selector('quicksearchitem-combo', record.targetSelect, record.target);
    this.#value = this.#selector('quicksearchitem-value-combo', record.valueSelect, record.value);
    // Focusable by script but not by Tab: `Input` moves the focus between bubbles itself.
    this.el.tabIndex = -1;
    this.el.role = 'group';
  }

  /** The record with the present target and value. */
  getRecord(): SearchRecord {
    const { target, value } = this.#record;
    return {
      ...this.#record,
      target: this.#target?.getSelected()?.value ?? target,
      value: this.#value?.getSelected()?.value ?? value,
    };
  }

  /** The condition in the server's search language. */
  getValue(): string {
    // Target `from` and value `ann` give `from:ann`; without a target the value stands alone, as
    // `is:read` does.
    const { operation = ':', target, value } = this.getRecord();
    return target ? target + operation + value : value;
  }

  openSelector(): void {
    (this.#target ?? this.#value)?.expand();
  }

  override focus(): void {
    this.el.focus();
    // the focus alone leaves a bubble that is partly in view where it is
    this.el.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  protected override template() {
    // An empty `display` falls back to the value, so the label still shows something.
    const text = this.#value?.text ?? (this.#record.display || this.#record.value);
    this.el.ariaLabel = this.#target ? `${this.#target.text}: ${text}` : text;
    return html`${child(this.#target)}${this.#value ? child(this.#value) : html`<bdi class="label" title=${text}>${text}</bdi>`}`;
  }

  #selector(cls: string, choices: readonly SearchChoice[] | undefined, value: string | undefined): Combo | undefined {
    if (!choices) return undefined;
    const combo = this.own(new Combo({ cls }));
    combo.el.tabIndex = -1;
    combo.setChoices(choices, value);
    // Attached after `setChoices`, so that the first selection can't start a search.
    combo.on('selectionchange', () => {
      this.requestUpdate();
      this.fire('valuechange');
    });
    return combo;
  }
}
