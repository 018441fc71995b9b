import { plainSigns } from '../../../../ui/inputMethods.ts';
import { MemoryList } from '../../../../ui/lists/ListData.ts';
import type { PagedData } from '../../../../ui/lists/Pager.ts';
import { type Suggestion, suggestionsOf } from '../../../common/people/pickers/suggestions.ts';
import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { soughtName } from '../../../frame/utils/unspacedNames.ts';

export type BookRow = Suggestion<MailAddressModel>;

/** What the search needs of a record, read once: a key then costs one string test for each record. */
interface Entry {
  readonly record: MailAddressModel;
  /** The search fields and the company in capitals, a line each. */
  readonly text: string;
  /** The contact's address, or those of the group's members. */
  readonly addresses: readonly string[];
}

/** One page of the contacts and groups that fit a search and would add something to the address field. */
export class PagingStoreLoaded extends MemoryList<BookRow> implements PagedData {
  readonly pageSize = 50;
  currentPage = 1;
  /** The contacts haven't arrived yet. */
  isWaiting = false;

  #entries: readonly Entry[] = [];
  /** Those with an address that the field doesn't hold yet. */
  #offered: readonly Entry[] = [];
  #listed: readonly Entry[] = [];
  /** The text that `#listed` answers; a longer one needs to look only there. */
  #wanted = '';

  /** The records to search, in the order in which they are listed. `setTaken` and `search` follow. */
  setRecords(records: readonly MailAddressModel[]): void {
    this.#entries = records.map(entryOf);
  }

  /** Leaves out what has no address but these, from the next `search` on. */
  setTaken(taken: ReadonlySet<string>): void {
    const isFree = (address: string) => !taken.has(address);
    this.#listed = this.#offered = this.#entries.filter(({ addresses }) => addresses.some(isFree));
    this.#wanted = '';
  }

  /** Lists what contains the text. Stays on its page as far as there is one. */
  search(text: string): void {
    const wanted = plainSigns(soughtName(text.toUpperCase()));
    const candidates = wanted.includes(this.#wanted) ? this.#listed : this.#offered;
    this.#listed = wanted ? candidates.filter((entry) => entry.text.includes(wanted)) : candidates;
    this.#wanted = wanted;
    this.loadPage(Math.min(this.currentPage, this.#pageCount));
  }

  /** A page that doesn't exist is the first. */
  loadPage(page: number): void {
    this.currentPage = page >= 1 && page <= this.#pageCount ? page : 1;
    const start = (this.currentPage - 1) * this.pageSize;
    this.loadRecords(suggestionsOf(this.#listed.slice(start, start + this.pageSize).map(({ record }) => record)));
  }

  getTotalCount(): number {
    return this.#listed.length;
  }

  override isLoading(): boolean {
    return this.isWaiting;
  }

  get #pageCount(): number {
    return Math.ceil(this.#listed.length / this.pageSize);
  }
}

function entryOf(record: MailAddressModel): Entry {
  const company = record.get('companyName')?.toUpperCase() ?? '';
  const addresses = record.isDistributionList()
    ? (record.get('emailAddresses') ?? []).map(({ address = '' }) => address.trim())
    : [record.get('mailAddress')];
  return {
    record,
    text: plainSigns(soughtName([company, ...(record.get('searchFields') ?? [])].join('\n'))),
    addresses,
  };
}
