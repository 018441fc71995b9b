/*
 * Joins the store, the rows and the search into one panel. A click, Enter in the list and Enter in
 * the search end in the same path: the search is stopped, the row is revealed, and an event with
 * the person goes out. The answer comes back through markOpened(), which highlights the row. The
 * chosen filter is kept in the settings and read again at the start.
 */
import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { SearchField } from '../../../ui/fields/SearchField.ts';
import type { StatusModel } from '../../common/people/roster/StatusModel.ts';
import { StatusStore } from '../../common/people/roster/StatusStore.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import { tr } from '../../locale/translate.ts';
import type { OpenOptions } from '../Conversations.ts';
import { ChainedStore, type FilterState } from './ChainedStore.ts';
import './MessageThreadsList.css';
import { ThreadRows } from './ThreadRows.ts';
import { ThreadSearch } from './ThreadSearch.ts';

export interface MessageThreadsListEvents extends ContainerEvents {
  openConversation: [person: StatusModel, options?: OpenOptions];
}

const FILTER_SETTING = 'webmail.im.filter';

/** The people in the roster. It only raises an event for a choice; the controller opens the conversation. */
export class MessageThreadsList extends Container {
  static override readonly alias: string = 'messagethreadslist';
  static override readonly cls: string = 'messageThreadsList';
  static override readonly layout = 'column';
  declare readonly events: MessageThreadsListEvents;

  /**
   * The order of these fields matters: the rows need the store, and the search needs both.
   */
  readonly #threads = this.own(new ChainedStore(StatusStore.started()));
  readonly #rows = this.add(new ThreadRows(this.#threads));
  readonly search = this.own(new ThreadSearch(this.#threads, this.#rows));
  /**
   * Where the list returns to when a search is given up.
   */
  #opened: StatusModel | undefined;

  constructor() {
    super({ itemId: 'messageThreadList' });
    const rows = this.#rows;
    this.defaultFocus = rows;
    if (environment.look === 'older') this.#addSearchField();
    rows.on('itemclick', (_, { person }) => this.#open(person));
    // Only a choice in the menu is saved. The filter that rows.reveal() lifts doesn't pass through
    // here.
    rows.on('filterchoice', (state) => {
      this.#threads.setFilterState(state);
      void saveSettings({ [FILTER_SETTING]: state });
    });
    // Keys pressed on the filter's button also bubble up to this element, so the target must be
    // the list itself.
    this.listen(rows.el, 'keydown', (event) => {
      if (event.key !== 'Enter' || event.target !== rows.list || !rows.selected) return;
      event.preventDefault(); // or the editor, which takes the focus, would get a line break
      this.#open(rows.selected.person);
    });
    this.search.on('submit', () => {
      // Without a selection the first row is taken. When the search has found nobody there is no
      // row either, and nothing opens.
      const thread = rows.selected ?? this.#threads.getAt(0);
      if (thread) this.#open(thread.person);
    });
    this.search.on('cancel', () => this.#opened && rows.reveal(this.#opened.id));
    void this.#loadFilterState();
  }

  /** Asks for the people unless they are there. */
  load(): void {
    void this.#threads.reload();
  }

  /** False when the address is unknown, or the user's own. */
  openById(contactId: string, options: OpenOptions): boolean {
    // Must come before reveal(), which can lift the filter but not a search text that hides the
    // person.
    this.search.stop();
    const thread = this.#rows.reveal(contactId);
    if (thread) this.fire('openConversation', thread.person, options);
    return thread !== undefined;
  }

  markOpened(person: StatusModel): void {
    this.#opened = person;
    this.#rows.markOpened(person.id);
  }

  #open(person: StatusModel): void {
    // Goes through openById() so that a click also ends a search.
    this.openById(person.id, {});
  }

  #addSearchField(): void {
    const emptyText = tr('Search contact…', 'messaging');
    // Position 0 puts the field above the rows, which were added earlier.
    const field = this.add(new SearchField({ itemId: 'searchField', emptyText }), 0);
    field.on('clear', () => this.search.resetQuickSearch());
    this.search.attach({ input: field.input, around: field.el, clear: () => field.setValue('') });
  }

  /**
   * Begins with the last state known in this window, so that the list only changes if another window has changed it.
   */
  async #loadFilterState(): Promise<void> {
    const known = storedFilterState();
    this.#threads.setFilterState(known);
    const isLoaded = await loadSettings([FILTER_SETTING]);
    const stored = storedFilterState();
    // A choice made while the settings were loading wins: if the list began with 'online' and the
    // user has since picked 'all', the filter no longer equals the known state and the stored one
    // is ignored.
    if (isLoaded && stored !== known && this.#threads.filterState === known) this.#threads.setFilterState(stored);
  }
}

/**
 * A missing or unknown setting counts as 'online'.
 */
function storedFilterState(): FilterState {
  const state = settings.get(FILTER_SETTING);
  return state === 'all' || state === 'offline' ? state : 'online';
}

declare global {
  interface ComponentAliases {
    messagethreadslist: MessageThreadsList;
  }
}
