import { environment } from '../environment.ts';
import type { Markup } from '../render.ts';
import type { ListData } from './ListData.ts';
import { ListPlaceholder } from './ListPlaceholder.ts';

/** Chooses the text of a list without rows: that it is empty, that its load failed, or nothing yet. */
export class EmptyListText {
  emptyText: Markup;
  /** Missing: a general text that the load failed. */
  errorText: Markup;

  readonly #placeholder: ListPlaceholder;
  /** The empty text waits for the first load. */
  readonly #isDeferred: boolean;
  #store: ListData | undefined;
  #hasLoaded = false;
  #hasFailed = false;

  constructor(list: HTMLElement, emptyText: Markup, isDeferred = false) {
    this.#placeholder = new ListPlaceholder(list);
    this.emptyText = emptyText;
    this.#isDeferred = isDeferred;
  }

  get el(): HTMLElement {
    return this.#placeholder.el;
  }

  bind(store: ListData | undefined): void {
    this.#store = store;
    this.#hasLoaded = (store?.getCount() ?? 0) > 0;
    this.#hasFailed = false;
  }

  /** Asks again for what couldn't be loaded. */
  retry(): void {
    if (this.#hasFailed && !this.#store?.isLoading()) void this.#store?.reload?.();
  }

  noteLoad(successful: boolean): void {
    this.#hasFailed = !successful;
    this.#hasLoaded = true;
  }

  update(): void {
    const store = this.#store;
    const isEmpty = (store?.getCount() ?? 0) === 0;
    if (!isEmpty) this.#hasFailed = false;
    // while rows may still come, what is said stays as it is
    if (isEmpty && store?.isLoading()) return;
    if (this.#hasFailed) {
      const retry = store?.reload && (() => void store.reload?.());
      this.#placeholder.showError(this.errorText ?? environment.texts.loadFailed, retry);
    } else if (isEmpty && this.emptyText && (this.#hasLoaded || !this.#isDeferred)) {
      this.#placeholder.showText(this.emptyText);
    } else this.#placeholder.hide();
  }
}
