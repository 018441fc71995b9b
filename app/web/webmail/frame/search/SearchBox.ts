import { Button } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import { Source } from '../../../ui/Source.ts';
import { tr } from '../../locale/translate.ts';
import type { Hints } from './Hints.ts';
import { Input } from './Input.ts';
import type { QuickSearch } from './QuickSearch.ts';
import { Target } from './Target.ts';

/** What the search box does: turns bubbles and text into calls of the module's store, and shows a saved search again. */
export class SearchBox extends Source {
  readonly searchTarget = this.own(new Target());
  readonly input: Input;
  readonly resetButton = this.own(createResetButton(() => this.#startAnew()));

  readonly #shell: QuickSearch;

  constructor(shell: QuickSearch) {
    super();
    this.#shell = shell;
    const { el, input } = shell;
    this.input = this.own(new Input({ itemId: 'inputSearch', anchor: el, input }));
    el.querySelector('.icon')?.remove();
    for (const part of [this.searchTarget, this.input, this.resetButton]) part.mount(el);

    this.input.on('runsearch', () => this.#whenReady(() => this.#runOrReset()));
    this.input.on('refinesearch', () => this.reQuickSearch());
    this.input.on('resetsearch', () => this.#leave());
    this.input.on('change', () => this.#showState());
    this.searchTarget.on('runsearch', () => this.input.runSearch());
    this.searchTarget.on('buttonclick', () => this.#onSearchButton());
    this.input.field.on('specialkey', (_, event) => this.#tabToResults(event));
    this.input.setEmptyText(shell.emptyText);
    this.followModule();
  }

  /** Attaches the active module's hints, and shows its saved search without a request. */
  followModule(): void {
    const { hints } = this.#shell;
    this.input.setHints(hints?.part);
    this.searchTarget.showArrowIcon(hints?.part?.opensByButton ?? false);
    if (hints && !hints.part) {
      // a failed download is reported by the first search, which tries again
      hints.load().then(
        () => this.#attachLoaded(),
        () => undefined,
      );
    }
    this.#returnBackLastSearchText();
    this.#showState();
  }

  /** Searches for what the box holds now. Unlike Enter it resets nothing when that is empty. */
  reQuickSearch(): void {
    this.#whenReady(() => this.#run());
  }

  /** Enter was pressed before this code had come. */
  enter(): void {
    this.#hints?.hide();
    this.input.runSearch();
  }

  clear(): void {
    this.#shell.hints?.cancel();
    this.searchTarget.switchToSearchButton();
    this.input.setEmptyText(this.#shell.emptyText);
    this.input.reset();
  }

  reset(): void {
    this.#hints?.reset();
    this.#hints?.hide();
    this.clear();
    this.#shell.store?.resetQuickSearch();
    this.#showState();
  }

  get #hints(): Hints | undefined {
    return this.input.hints;
  }

  #attachLoaded(): void {
    const hints = this.#shell.hints?.part;
    if (this.destroyed || !hints || hints === this.#hints) return;
    this.input.setHints(hints);
    this.searchTarget.showArrowIcon(hints.opensByButton);
    // the user was quicker than the download
    if (document.activeElement === this.#shell.input) hints.comboFocus();
  }

  /** Only the hints know whether a search includes the full text, so it waits for their code. */
  #whenReady(run: () => void): void {
    const { hints } = this.#shell;
    if (!hints || this.#hints) run();
    else {
      hints.use((loaded) => {
        this.#attachLoaded();
        loaded.hide();
        run();
      });
    }
  }

  #runOrReset(): void {
    if (this.input.getValue().trim() || this.#shell.store?.hasSearchTerms?.()) this.#run();
    else this.reset();
  }

  #run(): void {
    const { store } = this.#shell;
    const hints = this.#hints;
    if (!store) return;
    if (hints?.searchFromHints()) {
      hints.comboFocus();
      return;
    }
    const value = this.input.getValue();
    if (!value.trim() && !store.hasSearchTerms) return; // only such a store lists its folder for an empty text
    const target = this.searchTarget.getSearchTarget();
    store.quicksearch(target ?? false, value.trim() ? value : '', hints?.isUseFulltext() ?? false);
    if (hints) {
      store.searchText = { ...this.input.save(), target };
      this.searchTarget.switchToFolder(hints.getSearchTargets(), target);
    }
    if (environment.isTouch) this.#shell.input.blur(); // the on-screen keyboard would cover the hits
    this.#showState();
  }

  #returnBackLastSearchText(): void {
    const saved = this.#hints?.getLastSearchText() || this.#shell.store?.getLastSearchText();
    if (!saved) return;
    const search = typeof saved === 'string' ? { bubbles: [], text: saved } : saved;
    this.input.restore(search);
    this.searchTarget.switchToFolder(this.#hints?.getSearchTargets(), search.target);
  }

  #onSearchButton(): void {
    this.input.runSearch();
    this.input.focus();
    if (!this.#hints) return;
    this.#hints.doNotOpen = false;
    this.#hints.showMe();
  }

  /** The cross: the next letters are a new search. A list hands them on to the box, but a text would take them in. */
  #startAnew(): void {
    const { focusBefore } = this.#shell;
    if (focusBefore instanceof Element && focusBefore.matches(':read-write')) {
      this.reset();
      this.input.focus();
    } else this.#leave();
  }

  /** Ends the search, and gives the keys back to where they were. */
  #leave(): void {
    const { el, focusBefore } = this.#shell;
    this.reset();
    if (!el.contains(document.activeElement)) return;
    this.input.focus(); // the cross has just vanished
    if (focusBefore instanceof HTMLElement) focusBefore.focus({ preventScroll: true });
  }

  /** A search leaves the focus in the field, where the user may type on. Tab leads back to the list that it began in. */
  #tabToResults(event: KeyboardEvent): void {
    const { focusBefore: list, store } = this.#shell;
    if (event.key !== 'Tab' || event.shiftKey || event.defaultPrevented || !store?.getLastSearchText()) return;
    // not to the chat's people: the field itself has the keys of their list
    if (!(list instanceof HTMLElement) || !list.matches('.rowView[role=listbox], [role=grid]')) return;
    list.focus({ preventScroll: true });
    if (document.activeElement === list) event.preventDefault();
  }

  #showState(): void {
    const { el, store } = this.#shell;
    // a search whose text was deleted by hand still filters the list
    const saved = store?.getLastSearchText();
    const isSearched = typeof saved === 'object' ? saved.bubbles.length > 0 || saved.text !== '' : Boolean(saved);
    const isModified = !this.input.isEmpty || isSearched || Boolean(store?.hasSearchTerms?.());
    el.classList.toggle('x-quicksearch-modified', isModified);
    this.resetButton.setVisible(isModified);
  }
}

export function createResetButton(run: () => void): Button {
  const tooltip = tr('Clear', 'common');
  return new Button({
    itemId: 'resetButton',
    cls: 'resetButton',
    iconCls: 'close',
    isFlat: true,
    hidden: true,
    tooltip,
    run,
  });
}
