import type { Component } from '../../../ui/Component.ts';
import type { Container } from '../../../ui/Container.ts';
import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';

export interface ListChangeConfig<R extends ListRecord> {
  list: AbstractItemList<R>;
  preview: Component;
  toolbar: Container | undefined;
  /** The user writes above the preview. */
  isWriting(): boolean;
  /** Shows these records as the selected ones. */
  showSelection(records: readonly R[]): void;
}

/**
 * While another folder, page, order or search loads, the screen still shows the former rows. Neither keys nor the
 * preview's buttons may act on them; and when the load takes so long that the list is masked, the preview gives way too,
 * and with another folder the pager.
 */
export class ListChange<R extends ListRecord> extends Source {
  #isPending = false;
  #isOtherFolder = false;
  #hasGivenWay = false;
  readonly #config: ListChangeConfig<R>;

  constructor(config: ListChangeConfig<R>) {
    super();
    this.#config = config;
    const view = config.list.getView();
    this.listen(view, 'slowload', () => this.#giveWay());
    this.listen(view, 'loadend', () => this.#end());
    for (const name of ['keydown', 'keyup'] as const) {
      this.listen(config.list.el, name, (event) => this.#holdBack(event), { capture: true });
    }
  }

  /** The list's store loads something else. */
  begin(isOtherFolder = false): void {
    const view = this.#config.list.getView();
    if (!view.store?.isLoading()) return;
    this.#isOtherFolder ||= isOtherFolder;
    this.#setPending(true);
    if (view.isLoadSlow) this.#giveWay();
  }

  /** Whether a press or key is meant for rows that are about to give way to others. */
  isLate(event: Event): boolean {
    return this.#isPending && event.composedPath().includes(this.#config.list.getView().el);
  }

  #giveWay(): void {
    if (!this.#isPending) return;
    this.#hasGivenWay = true;
    this.#config.list.el.classList.toggle('changesFolder', this.#isOtherFolder);
    // the mail that is being answered stays in sight
    if (!this.#config.isWriting()) this.#config.showSelection([]);
  }

  #end(): void {
    this.#setPending(false);
    this.#isOtherFolder = false;
    if (!this.#hasGivenWay) return;
    this.#hasGivenWay = false;
    this.#config.list.el.classList.remove('changesFolder');
    this.#config.showSelection(this.#config.list.getSelection());
  }

  #setPending(isPending: boolean): void {
    if (isPending === this.#isPending) return;
    this.#isPending = isPending;
    this.#config.list.el.classList.toggle('awaitsRows', isPending);
    const { isWriting, preview, toolbar } = this.#config;
    const addButton = toolbar?.items.find(({ itemId }) => itemId === 'btnNewItem')?.el;
    for (const el of toolbar?.el.children ?? []) {
      if (el !== addButton) el.toggleAttribute('inert', isPending); // who begins something new needs no rows
    }
    preview.el.toggleAttribute('inert', isPending && !isWriting());
  }

  /** Letters still begin a search, and Esc ends one. */
  #holdBack(event: KeyboardEvent): void {
    if (!this.#isPending || event.target !== this.#config.list.getView().el) return;
    const isLetter = /^\S$/u.test(event.key) && !event.ctrlKey && !event.metaKey;
    if (!isLetter && event.key !== 'Escape') event.stopPropagation();
  }
}
