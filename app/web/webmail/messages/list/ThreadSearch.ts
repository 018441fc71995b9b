import { type Off, Source, type SourceEvents } from '../../../ui/Source.ts';
import type { SearchStore } from '../../frame/search/searchTypes.ts';
import type { ChainedStore } from './ChainedStore.ts';
import type { ThreadRows } from './ThreadRows.ts';

export interface ThreadSearchEvents extends SourceEvents {
  /** Enter was pressed; the rows match the present text. */
  submit: [];
  /** The user has given the search up. */
  cancel: [];
}

/** Where the user types: the list's own field, or the search box of the bar. */
export interface SearchInput {
  input: HTMLElement & { value: string };
  /** Holds the input. Keys are taken here on their way down, before the input's owner acts on them. */
  around: HTMLElement;
  clear(): void;
}

const SEARCH_DELAY = 200;
const MOVING_KEYS = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End'];

/** Narrows the list of people to a typed text, and moves its selection by the keys of the input. */
export class ThreadSearch extends Source implements SearchStore {
  declare readonly events: ThreadSearchEvents;

  readonly #threads: ChainedStore;
  readonly #rows: ThreadRows;
  readonly #pause = this.timer(() => this.#search(this.#source?.input.value ?? ''));
  #source: SearchInput | undefined;

  constructor(threads: ChainedStore, rows: ThreadRows) {
    super();
    this.#threads = threads;
    this.#rows = rows;
  }

  /** Follows an input until the answer is called, which also ends the search. */
  attach(source: SearchInput): Off {
    const { around, input } = source;
    this.#source = source;
    const offs = [
      this.listen(input, 'input', () => this.#pause.restart(SEARCH_DELAY)),
      this.listen(around, 'keydown', (event) => event.target === input && this.#onKey(event), { capture: true }),
    ];
    input.setAttribute('aria-controls', this.#rows.list.id);
    return () => {
      this.stop();
      for (const off of offs) off();
      input.removeAttribute('aria-controls');
      this.#source = undefined;
    };
  }

  /** Empties the input and shows both sections again. The selected person stays in the list. */
  stop(): void {
    this.#pause.cancel();
    this.#search(''); // first: the bar's box keeps its cross while the list is still narrowed
    this.#source?.clear();
    this.#source?.input.removeAttribute('aria-activedescendant');
  }

  quicksearch(): void {
    this.#pause.flush();
  }

  resetQuickSearch(): void {
    this.stop();
    this.fire('cancel');
  }

  getLastSearchText(): string {
    return this.#threads.searchText;
  }

  #search(text: string): void {
    const threads = this.#threads;
    const rows = this.#rows;
    if (text === threads.searchText) return;
    const { selected } = rows;
    if (text) rows.clearSavedScroll();
    threads.setSearchText(text);
    if (text) {
      if (threads.getCount() > 0) rows.selection.select(0);
      this.#nameSelected();
    } else if (selected) rows.reveal(selected.id);
  }

  #onKey(event: KeyboardEvent): void {
    const { key, shiftKey } = event;
    const moves = MOVING_KEYS.includes(key) && !shiftKey;
    if (!moves && key !== 'Enter' && key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    if (key === 'Escape') {
      this.resetQuickSearch();
      this.#rows.focus();
      return;
    }
    this.#pause.flush();
    if (key === 'Enter') this.fire('submit');
    else {
      this.#rows.handleKey(event);
      this.#nameSelected();
    }
  }

  /** A screen reader reads the selected row while the focus stays in the input. */
  #nameSelected(): void {
    const { selected } = this.#rows;
    if (selected) this.#rows.scrollToRow(selected);
    const id = selected && this.#rows.getNode(selected)?.id;
    if (id) this.#source?.input.setAttribute('aria-activedescendant', id);
    else this.#source?.input.removeAttribute('aria-activedescendant');
  }
}
