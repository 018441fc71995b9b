/*
 * Turns the roster into the rows of the contact list. The sorted roster is kept between calls;
 * from it the rows are chosen anew whenever the filter, the search text or a person changes, and
 * then loaded into the underlying list. A burst of updates is gathered first and answered once.
 * Recent people and the others share one flat array, and the count of recent ones marks the border
 * between them.
 */
import { plainSigns } from '../../../ui/inputMethods.ts';
import { type ListRecord, MemoryList } from '../../../ui/lists/ListData.ts';
import { changeUnasked } from '../../../ui/unasked.ts';
import type { StatusModel } from '../../common/people/roster/StatusModel.ts';
import type { StatusStore } from '../../common/people/roster/StatusStore.ts';
import { isMultibyteString, latinize } from '../../frame/utils/latinize.ts';
import { soughtName, unspacedNames } from '../../frame/utils/unspacedNames.ts';

/** The people listed below the recent conversations. */
export type FilterState = 'online' | 'all' | 'offline';

/** A person's row. */
export interface Thread extends ListRecord {
  readonly person: StatusModel;
  /** The display name in small letters. */
  readonly name: string;
  readonly isMultibyte: boolean;
  /** What a search text may be the beginning of; made by the first search. */
  terms?: readonly string[];
}

const collator = new Intl.Collator();

/** Everybody in the roster except the user: the recent conversations, newest first, then the others by name. */
export class ChainedStore extends MemoryList<Thread> {
  readonly #roster: StatusStore;
  /**
   * Everybody by name, whatever the filter. Dropping it makes the next #rows() build new Thread
   * objects, with fresh names and search terms.
   */
  #byName: Thread[] | undefined;
  /**
   * Holds hidden people too, so getById() must still check that a thread is listed. The keys have
   * to be in small letters, as the lookup lowers the address it is given.
   */
  readonly #byId = new Map<string, Thread>();
  #recentCount = 0;
  #filterState: FilterState = 'all';
  #searchText = '';
  /** The people who have changed in this burst of updates. */
  readonly #updated = new Set<StatusModel>();
  /**
   * Handles all the people gathered in #updated in one go.
   */
  readonly #following = this.timer(() => this.#follow());

  constructor(roster: StatusStore) {
    super();
    this.#roster = roster;
    this.listen(roster, 'load', () => this.#reapplyFilters());
    this.listen(roster, 'update', (_, person, __, names) => {
      if (names?.includes('displayName')) this.#byName = undefined;
      this.#updated.add(person);
      this.#following.start(1);
    });
    // A roster that is already there may raise no further load event, so the rows are made at
    // once.
    if (roster.isLoaded()) this.#reapplyFilters();
  }

  /** 0 during a search, which lists everybody by name. */
  get recentCount(): number {
    return this.#recentCount;
  }

  get isLoaded(): boolean {
    return this.#roster.isLoaded();
  }

  get filterState(): FilterState {
    return this.#filterState;
  }

  get searchText(): string {
    return this.#searchText;
  }

  setFilterState(state: FilterState): void {
    this.#filterState = state;
    this.#reapplyFilters();
  }

  setSearchText(text: string): void {
    this.#searchText = text;
    this.#reapplyFilters();
  }

  /** Takes an address in any case. */
  override getById(id: string): Thread | undefined {
    const thread = this.#byId.get(id.toLowerCase());
    // The index may be left over from an earlier set of rows; only a thread that really stands at
    // its index counts as listed.
    return thread && this.getAt(thread.index ?? -1) === thread ? thread : undefined;
  }

  override getGroupString({ index = 0 }: Thread): string {
    // With a recentCount of 2, the rows 0 and 1 are recent and row 2 begins the second section.
    return index < this.#recentCount ? 'recent' : 'all';
  }

  override isLoading(): boolean {
    return this.#roster.isLoading();
  }

  /** Asks for the roster unless it is there. */
  async reload(): Promise<void> {
    if (this.#roster.isLoaded()) return;
    const loading = this.#roster.onLoaded();
    this.ask('beforeload', this, undefined);
    await loading;
    // Still not loaded after the wait means failure; the event then carries no records and false,
    // so that listeners stop waiting.
    if (!this.#roster.isLoaded()) this.fire('load', this, [], false);
  }

  #follow(): void {
    const updated = [...this.#updated];
    this.#updated.clear();
    // Read before #rows(), which overwrites the count.
    const recentBefore = this.#recentCount;
    const rows = this.#rows();
    // Compares the objects themselves, so threads rebuilt after a change of name count as
    // different and are loaded again.
    const isSame = rows.length === this.getCount() && rows.every((thread, index) => thread === this.getAt(index));
    // most changes of a status don't change the order
    if (!isSame || recentBefore !== this.#recentCount || updated.length > 1) {
      changeUnasked(() => this.loadRecords(rows));
    } else {
      const thread = this.getById(updated[0].id);
      // Nobody is found when the change concerns the user or a person hidden by the filter, and
      // then nothing needs repainting.
      if (thread) this.changed(thread);
    }
  }

  #reapplyFilters(): void {
    if (this.#roster.isLoaded()) this.loadRecords(this.#rows());
  }

  #rows(): Thread[] {
    const all = (this.#byName ??= this.#sortRoster());
    // The text is folded in the same way as the terms, or the two wouldn't meet.
    const text = plainSigns(soughtName(this.#searchText.toLowerCase()));
    this.#recentCount = 0;
    // A search passes over both the filter and the recent section. Filtering keeps the order by
    // name.
    if (text) return all.filter((thread) => (thread.terms ??= termsOf(thread)).some((term) => term.startsWith(text)));
    const recent: [Thread, number][] = [];
    const others: Thread[] = [];
    for (const thread of all) {
      const { person } = thread;
      // Recent people skip the filter. One without a known activity counts as time 0 and goes last
      // among them.
      if (person.get('isRecent')) recent.push([thread, person.getLastActivity()?.getTime() ?? 0]);
      else if (passes(person, this.#filterState)) others.push(thread);
    }
    this.#recentCount = recent.length;
    return recent
      .sort(([, one], [, other]) => other - one)
      .map(([thread]) => thread)
      .concat(others);
  }

  #sortRoster(): Thread[] {
    // The user is left out here, and so can't be found by search or by address either.
    const me = this.#roster.getMe();
    const threads = this.#roster.allRecords
      .filter((person) => person !== me)
      .map((person): Thread => {
        const name = person.get('displayName').toLowerCase();
        return { id: person.id, person, name, isMultibyte: isMultibyteString(name) };
      });
    for (const thread of threads) this.#byId.set(thread.id, thread);
    return threads.sort(byName);
  }
}

/**
 * Invisible counts as offline: under 'offline' the comparison is true === true and the person
 * passes, under 'online' it is true === false. Someone with 'dnd' passes as online.
 */
function passes(person: StatusModel, state: FilterState): boolean {
  if (state === 'all') return true;
  const status = person.get('status');
  return (status === 'offline' || status === 'invisible') === (state === 'offline');
}

/**
 * Names without multibyte characters are compared by plain character codes, which is cheaper than
 * the collator and enough for small letters.
 */
function byName(one: Thread, other: Thread): number {
  if (one.isMultibyte || other.isMultibyte) return collator.compare(one.name, other.name);
  return one.name < other.name ? -1 : Number(one.name > other.name);
}

/**
 * The name "tove holm" gives "tove holm", "tove" and "holm", then the address. Double spaces yield
 * empty terms, which do no harm because no typed text is the beginning of one.
 */
function termsOf({ isMultibyte, name, person }: Thread): string[] {
  const whole = name.trim();
  const names = [whole, ...whole.split(' '), ...unspacedNames(whole)];
  const email = soughtName(person.get('email').trim().toLowerCase());
  return [...names, ...(isMultibyte ? names.map(latinize) : []), email].map(plainSigns);
}
