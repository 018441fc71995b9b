import type { Component } from '../../../ui/Component.ts';
import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';

export interface FolderChangeConfig<R extends ListRecord> {
  list: AbstractItemList<R>;
  /** What shows or acts on the selected items: the preview and its toolbar. */
  previews: readonly (Component | undefined)[];
  /** Shows these records as the selected ones. */
  showSelection(records: readonly R[]): void;
}

/**
 * While another folder loads, the screen still shows the former one. Neither keys nor the preview's buttons may act on
 * it; and when the load takes so long that the list is masked, preview and pager give way too.
 */
export class FolderChange<R extends ListRecord> extends Source {
  #isPending = false;
  #hasGivenWay = false;
  readonly #config: FolderChangeConfig<R>;

  constructor(config: FolderChangeConfig<R>) {
    super();
    this.#config = config;
    const view = config.list.getView();
    this.listen(view, 'slowload', () => this.#giveWay());
    this.listen(view, 'loadend', () => this.#end());
    for (const name of ['keydown', 'keyup'] as const) {
      this.listen(config.list.el, name, (event) => this.#holdBack(event), { capture: true });
    }
  }

  /** The list's store has been given another folder. */
  begin(): void {
    const view = this.#config.list.getView();
    if (!view.store?.isLoading()) return;
    this.#setPending(true);
    if (view.isLoadSlow) this.#giveWay();
  }

  #giveWay(): void {
    if (!this.#isPending) return;
    this.#hasGivenWay = true;
    this.#config.list.el.classList.add('changesFolder');
    this.#config.showSelection([]);
  }

  #end(): void {
    this.#setPending(false);
    if (!this.#hasGivenWay) return;
    this.#hasGivenWay = false;
    this.#config.list.el.classList.remove('changesFolder');
    this.#config.showSelection(this.#config.list.getSelection());
  }

  #setPending(isPending: boolean): void {
    if (isPending === this.#isPending) return;
    this.#isPending = isPending;
    this.#config.list.el.classList.toggle('awaitsFolder', isPending);
    for (const preview of this.#config.previews) preview?.el.toggleAttribute('inert', isPending);
  }

  /** Letters still begin a search, and Esc ends one. */
  #holdBack(event: KeyboardEvent): void {
    if (!this.#isPending || event.target !== this.#config.list.getView().el) return;
    const isLetter = /^\S$/u.test(event.key) && !event.ctrlKey && !event.metaKey;
    if (!isLetter && event.key !== 'Escape') event.stopPropagation();
  }
}
