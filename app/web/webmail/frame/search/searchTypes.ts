// The search box serves the active module: `getSearchStore()` gives it the store, `getSearchHints()` a `LazyPart` of a
// list derived from `Hints`. Only `QuickSearch`, which holds the input, is in the start script. A search lives in the
// module's store, and opening a folder ends it.

import type { LazyPart } from '../../../ui/LazyPart.ts';
import type { Markup } from '../../../ui/render.ts';
import type { Hints } from './Hints.ts';

/** Where to search: the open folder (`false`), all folders (`true`), or the folder with this id. */
export type SearchTarget = boolean | string;

/** The store of a module as the search box uses it. It raises `quicksearchcompleted` and `quicksearchreseted`. */
export interface SearchStore {
  quicksearch(target: SearchTarget, text: string, useFulltext: boolean): void;
  resetQuickSearch(): void;
  /** `searchText`; opening a folder and a reset forget it. */
  getLastSearchText(): string | SavedSearch | undefined;
  /** The store sets it to the searched text; in a module with hints the box then replaces it by a `SavedSearch`. */
  searchText?: string | SavedSearch;
  forbiddenQuickSearch?(): boolean;
  /** The search has conditions from outside the box, so it also runs without a text. */
  hasSearchTerms?(): boolean;
}

/** An entry of a small selector: `name` in its list, `display` (else the name) once it is chosen. */
export interface SearchChoice<V = string> {
  name: string;
  value: V;
  display?: string;
}

/** One condition of a search, shown as a bubble. Everything in it is plain text. */
export interface SearchRecord {
  value: string;
  /** Missing: the value. */
  display?: string;
  /** The field word, such as `sender`. */
  target?: string;
  /** The operator between target and value; a colon by default. */
  operation?: string;
  /** What the user may switch the target, or the value, to. */
  targetSelect?: readonly SearchChoice[];
  valueSelect?: readonly SearchChoice[];
}

/** What the box shows, kept in the store while another module is active. */
export interface SavedSearch {
  bubbles: readonly SearchRecord[];
  text: string;
  target?: SearchTarget;
}

/** A row of a hints list. */
export interface HintRecord {
  id?: string;
  /** The title of the row's group; empty for none. */
  category: string;
  display: Markup;
  cls?: string;
  /** `true` runs the typed text; a record becomes a bubble. */
  search?: true | SearchRecord;
}

/** A module's hints list, loaded with the box's own late code. `LazyPart.of` wraps one that is already there. */
export type SearchHints = LazyPart<Hints>;
