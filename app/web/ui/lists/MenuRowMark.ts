import type { Component } from '../Component.ts';
import { layer } from '../floating/layer.ts';
import { type Off, Source } from '../Source.ts';
import type { ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';

/**
 * Marks the rows that a menu concerns, as long as the menu is open, or a dialog or further menu that it has opened:
 *
 *     mark.begin(records);
 *     menu.showAt(point);
 *
 * A dialog may open late, when its code has loaded. It is attributed to the menu until the user does something else.
 */
export class MenuRowMark<R extends ListRecord> extends Source {
  #records: readonly R[] = [];
  /** What floated before the menu did. */
  #behind: Component | undefined;
  #isMarked = false;
  #watching: Off[] = [];
  readonly #view: RowView<R>;
  readonly #cls;

  constructor(view: RowView<R>, cls = 'openCtxMenu') {
    super();
    this.#view = view;
    this.#cls = cls;
    this.own(() => this.#stopWatching());
  }

  /** The menu, or something that it has opened, is open. */
  get isMarked(): boolean {
    return this.#isMarked;
  }

  /** Call it just before the menu opens. */
  begin(records: readonly R[]): void {
    this.#setMarked(false);
    this.#stopWatching();
    this.#records = records;
    this.#behind = layer.front;
    const endIfClosed = () => {
      if (!this.#isMarked) this.#stopWatching();
    };
    this.#watching = [
      layer.onChange(() => this.#setMarked(layer.front !== undefined && layer.front !== this.#behind)),
      this.listen(window, 'pointerdown', endIfClosed),
      this.listen(window, 'keydown', endIfClosed, { capture: true }),
    ];
  }

  #setMarked(isMarked: boolean): void {
    if (isMarked === this.#isMarked) return;
    this.#isMarked = isMarked;
    for (const record of this.#records) {
      if (isMarked) this.#view.addRowCls(record, this.#cls);
      else this.#view.removeRowCls(record, this.#cls);
    }
  }

  #stopWatching(): void {
    for (const off of this.#watching.splice(0)) off();
  }
}
