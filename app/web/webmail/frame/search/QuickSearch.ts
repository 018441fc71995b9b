import { Component } from '../../../ui/Component.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { tr } from '../../locale/translate.ts';
import './QuickSearch.css';
import type { SearchBox } from './SearchBox.ts';
import type { SearchHints, SearchStore } from './searchTypes.ts';

/**
 * The search box of the navigation bar. The start script holds only this shell with its input, so that the first typed
 * letter lands in it; `SearchBox` loads late and takes the input over, with its text and focus.
 */
export class QuickSearch extends Component {
  static override readonly alias: string = 'navigationquicksearch';
  static override readonly cls: string = 'navigationQuickSearch';

  store: SearchStore | undefined;
  hints: SearchHints | undefined;
  emptyText = '';
  /** What had the focus before the box; Esc goes back there. */
  focusBefore: EventTarget | null = null;
  readonly input = document.createElement('input');

  readonly #box: LazyPart<SearchBox> = this.own(
    new LazyPart(async () => new (await import('./SearchBox.ts')).SearchBox(this)),
  );

  constructor() {
    super({ itemId: 'navigationQuickSearch' });
    this.el.role = 'search';
    this.el.append(Object.assign(document.createElement('span'), { className: 'icon search' }), this.input);
    this.setEmptyText(tr('Search', 'mail', { t_comment: 'a verb' }));
    this.listen(this.input, 'focus', ({ relatedTarget }) => {
      if (relatedTarget instanceof Element && !relatedTarget.closest('.navigationQuickSearch, .floating')) {
        this.focusBefore = relatedTarget;
      }
      this.#box.prefetch();
    });
    this.listen(this.input, 'keydown', ({ key }) => {
      if (this.#box.part) return;
      if (key === 'Enter') this.#box.use((box) => box.enter());
      if (key === 'Escape') this.reset();
    });
  }

  load(): Promise<unknown> {
    return this.#box.load();
  }

  /** Turns to a module, and shows the search that its store has kept. Without a store the box is hidden. */
  setModule(store: SearchStore | undefined, hints?: SearchHints): void {
    this.store = store;
    this.hints = hints;
    this.setVisible(store !== undefined);
    this.clear();
    this.#box.part?.followModule();
  }

  /** Names what is searched, and empties the box. */
  setSearchTarget(name: string): void {
    this.setEmptyText(
      tr('Search %1', 'common', {
        t_args: [name || tr('Inbox', 'mail')],
        t_comment: 'placeholder of the search box; %1 is the name of a folder or a module',
      }),
    );
  }

  setEmptyText(text: string): void {
    this.emptyText = this.input.placeholder = this.input.ariaLabel = text;
    this.clear();
  }

  override focus(): void {
    if (this.store && !this.store.forbiddenQuickSearch?.()) this.input.focus();
  }

  /** Empties the box; the store keeps its search. */
  clear(): void {
    this.#box.cancel();
    if (this.#box.part) this.#box.part.clear();
    else this.input.value = '';
  }

  /** Ends the search. */
  reset(): void {
    if (this.#box.part) this.#box.part.reset();
    else this.clear();
  }
}

declare global {
  interface ComponentAliases {
    navigationquicksearch: QuickSearch;
  }
}
