import type { Item } from './Item.ts';

/** The selected tokens of a field. Positions begin at 0; each token keeps its own mark. */
export class TokenSelection {
  /** Where a range made with Shift begins. */
  #anchor: Item | undefined;
  readonly #tokens: () => readonly Item[];
  readonly #changed: () => void;

  constructor(tokens: () => readonly Item[], changed: () => void) {
    this.#tokens = tokens;
    this.#changed = changed;
  }

  /** In field order. */
  get selected(): Item[] {
    return this.#tokens().filter((token) => token.isSelected());
  }

  /** The position of the first selected token, and of the last; -1 when there is none. */
  get first(): number {
    return this.#tokens().findIndex((token) => token.isSelected());
  }

  get last(): number {
    return this.#tokens().findLastIndex((token) => token.isSelected());
  }

  /** Selects the tokens from the anchor to another position, in either direction, and no others. */
  select(anchor: number, end = anchor): void {
    const tokens = this.#tokens();
    if (!tokens[anchor] || !tokens[end]) return;
    this.#anchor = tokens[anchor];
    for (const [position, token] of tokens.entries()) {
      if (position >= Math.min(anchor, end) && position <= Math.max(anchor, end)) token.select();
      else token.unselect();
    }
    this.#changed();
  }

  toggle(position: number): void {
    const token = this.#tokens()[position];
    this.#anchor = token;
    if (token.isSelected()) token.unselect();
    else token.select();
    this.#changed();
  }

  extendTo(position: number): void {
    const anchor = this.#anchorPosition;
    this.select(anchor < 0 ? position : anchor, position);
  }

  /** Moves the end of the range that lies away from the anchor. */
  moveFreeEnd(step: 1 | -1): void {
    const { first, last } = this;
    this.extendTo((first < this.#anchorPosition ? first : last) + step);
  }

  selectAll(): void {
    this.select(0, this.#tokens().length - 1);
  }

  clear(): void {
    this.#anchor = undefined;
    const { selected } = this;
    for (const token of selected) token.unselect();
    if (selected.length > 0) this.#changed();
  }

  /** If the anchor was removed, the first selected token replaces it. */
  get #anchorPosition(): number {
    const { first } = this;
    const position = this.#anchor && first >= 0 ? this.#tokens().indexOf(this.#anchor) : -1;
    return position < 0 ? first : position;
  }
}
