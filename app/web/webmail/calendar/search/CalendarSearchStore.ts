/*
 * Searches the occurrences of the checked calendars on the server and holds the hits of one page.
 * A search fixes its folders and conditions in one question, from which each page is then
 * requested. Requests and resets raise a shared counter, and an answer counts only if its number
 * is still the latest.
 */
import { MemoryList } from '../../../ui/lists/ListData.ts';
import type { PagedData } from '../../../ui/lists/Pager.ts';
import * as api from '../../api/api.ts';
import type { SearchStore } from '../../frame/search/searchTypes.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { parseDate } from '../../locale/parseDate.ts';
import type { Calendars } from '../folders/Calendars.ts';

export interface SearchHit {
  readonly id: string;
  readonly summary: string;
  readonly location: string;
  readonly start: Date | undefined;
  readonly isAllDay: boolean;
}

const FIELDS = ['id', 'summary', 'location', 'start', 'end', 'isAllDay'];

/** One page of the occurrences that hold the words of a search. It raises `load` for the latest request only. */
export class CalendarSearchStore extends MemoryList<SearchHit> implements PagedData, SearchStore {
  readonly pageSize = 10;
  currentPage = 1;
  searchText: string | undefined;

  readonly #calendars: Pick<Calendars, 'checkedIds' | 'isMicrosoft'>;
  /** The same for all pages of a search. */
  #question: { folderIds: string[]; conditions: NonNullable<api.SearchQuery['conditions']> } | undefined;
  #total = 0;
  #requests = 0;

  constructor(calendars: Pick<Calendars, 'checkedIds' | 'isMicrosoft'>) {
    super();
    this.#calendars = calendars;
  }

  /** False when no calendar of the server is checked. */
  search(text: string): boolean {
    const folderIds = this.#calendars.checkedIds.filter((id) => !this.#calendars.isMicrosoft(id));
    // Comes before the early return, so that a search without calendars also removes the old hits.
    this.resetQuickSearch();
    if (folderIds.length === 0) return false;
    this.searchText = text;
    const like = (fieldName: string, value: string) => ({ fieldName, comparator: 'Like' as const, value });
    // Each word is a condition of its own, and `And` asks for all of them, in any order.
    const words = text.split(/\s/).map((word) => like('QUICKSEARCH', word));
    this.#question = { folderIds, conditions: [like('searchTime', formatDate(getCurrentDate(), 'iso')), ...words] };
    void this.loadPage(1);
    return true;
  }

  quicksearch(_target: unknown, text: string): void {
    this.search(text);
  }

  resetQuickSearch(): void {
    this.searchText = this.#question = undefined;
    // Makes the answer to a request still under way outdated, or it would fill the cleared list
    // again.
    this.#requests++;
    this.#total = 0;
    this.remove(this.getRange());
    this.fire('clear', this);
  }

  getLastSearchText(): string | undefined {
    return this.searchText;
  }

  getTotalCount(): number {
    return this.#total;
  }

  async loadPage(page: number): Promise<void> {
    if (!this.#question) return;
    const { folderIds, conditions } = this.#question;
    const request = ++this.#requests;
    const limit = this.pageSize;
    // `start` counts hits from 0: page 2 begins at 10.
    const query = { fields: FIELDS, start: (page - 1) * limit, limit, combining: 'And' as const, conditions };
    const { ok, result } = await api.attempt(api.Occurrences.get({ folderIds, query }, { quiet: true }));
    if (request !== this.#requests) return;
    // The records, page and total stay as they were; the false flag lets listeners tell a failure
    // from a search without hits.
    if (!ok) return this.fire('load', this, [], false);
    // Page and total are set before the records, so that listeners to the new records read
    // matching numbers.
    this.currentPage = page;
    this.#total = result.totalItems;
    this.loadRecords(
      result.list.map(({ id = '', summary = '', location = '', start, isAllDay = false }) => ({
        id,
        summary,
        location,
        start: parseDate(start, isAllDay ? 'isoDate' : 'iso'),
        isAllDay,
      })),
    );
  }
}
