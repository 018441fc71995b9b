import { type SettingsManager, settings } from '../../frame/start/SettingsManager.ts';
import type { Folder } from '../folders/data/Folder.ts';

export type SortDirection = 'Asc' | 'Desc';

/** The order of a folder's list. */
export interface FolderSort {
  /** The field of the records. */
  property: string;
  direction: SortDirection;
  /** Mail only: the columns of the grid that are hidden in this folder. */
  columnList?: string[];
  /** Mail only: which address the grid's address column shows. */
  address?: string;
}

/** What the provider needs of a folder. */
export type SortedFolder = Pick<Folder, 'id' | 'isDraftFolder' | 'isSentItems'>;
export type SortedType = 'FMail' | 'FNote' | 'FContact';

const SETTINGS_SORT_KEY = 'webmail.mailFoldersSort';
const SETTINGS_FILTER_KEY = 'webmail.mailFoldersFilters';

type FixedSort = Readonly<Omit<FolderSort, 'columnList'>> & { readonly columnList?: readonly string[] };

const MAIL_SORTS: Readonly<Record<'drafts' | 'sent' | 'other', FixedSort>> = {
  drafts: { property: 'modifiedDate', direction: 'Desc', columnList: ['from'], address: 'to' },
  sent: { property: 'sendDate', direction: 'Desc', columnList: ['from'], address: 'to' },
  other: { property: 'receiveDate', direction: 'Desc', columnList: ['to'], address: 'from' },
};

/**
 * The order of each folder's list and its quick filters. Only what differs from the usual order is stored, in the
 * user's settings.
 */
export class SortProvider {
  readonly #sorts = new Map<string, FolderSort>();
  readonly #filters = new Map<string, readonly string[]>();
  #isRead = false;
  readonly #store: Pick<SettingsManager, 'get' | 'set' | 'save'>;

  constructor(store: Pick<SettingsManager, 'get' | 'set' | 'save'> = settings) {
    this.#store = store;
  }

  /** The folder's order, as a copy. */
  getSort(folder: SortedFolder, type: SortedType = 'FMail'): FolderSort {
    this.#read();
    const usual = this.getDefaultSort(folder, type);
    const own = this.#sorts.get(folder.id);
    if (!own) return usual;
    return copyOf({
      ...own,
      columnList: own.columnList ?? usual.columnList,
      address: own.address ?? usual.address,
    });
  }

  /** Changes what is given of a folder's order, and leaves the rest as it is. */
  setSort(folder: SortedFolder, changes: Partial<FolderSort>, type: SortedType = 'FMail'): void {
    const current = this.getSort(folder, type);
    const next = copyOf({
      property: changes.property || current.property,
      direction: changes.direction || current.direction,
      columnList: changes.columnList ?? current.columnList,
      address: changes.address || current.address,
    });
    if (this.isSame(next, this.getDefaultSort(folder, type))) this.#sorts.delete(folder.id);
    else this.#sorts.set(folder.id, next);
    const list = [...this.#sorts].map(([id, { property, ...sort }]) => ({ id, columnName: property, ...sort }));
    this.#save(SETTINGS_SORT_KEY, list);
  }

  getDefaultSort(folder?: SortedFolder, type: SortedType = 'FMail'): FolderSort {
    if (type === 'FNote') return { property: 'createDate', direction: 'Desc' };
    if (type === 'FContact') return { property: 'surName', direction: 'Asc' };
    const sort = folder?.isDraftFolder() ? 'drafts' : folder?.isSentItems() ? 'sent' : 'other';
    return copyOf(MAIL_SORTS[sort]);
  }

  isSame(sort: FolderSort, usual: FolderSort): boolean {
    if (sort.property !== usual.property || sort.direction !== usual.direction) return false;
    return sort.address === usual.address && areSame(sort.columnList, usual.columnList);
  }

  /** The order that the user has chosen first, wherever that was; a new list begins with its look. */
  getFirstDirection(): SortDirection {
    this.#read();
    return this.#sorts.values().next().value?.direction ?? 'Desc';
  }

  /** The ids of the quick filters that are on in a folder. */
  getFilters(folder: Pick<SortedFolder, 'id'>): string[] {
    this.#read();
    return [...(this.#filters.get(folder.id) ?? [])];
  }

  setFilters(folder: Pick<SortedFolder, 'id'>, ids: readonly string[]): void {
    if (areSame([...ids], this.getFilters(folder))) return;
    this.#filters.set(folder.id, [...ids]);
    const list = [...this.#filters].map(([id, columnList]) => ({ id, columnList }));
    this.#save(SETTINGS_FILTER_KEY, list);
  }

  #save(key: string, list: readonly object[]): void {
    this.#store.set(key, list);
    this.#store.save([key]);
  }

  /** Once; what other windows save later isn't read again. */
  #read(): void {
    if (this.#isRead) return;
    this.#isRead = true;
    for (const { id, columnName, direction, columnList, address } of this.#entries(SETTINGS_SORT_KEY)) {
      if (typeof id !== 'string' || typeof columnName !== 'string') continue;
      this.#sorts.set(id, {
        property: columnName,
        direction: direction === 'Asc' ? 'Asc' : 'Desc',
        columnList: textsOf(columnList),
        address: typeof address === 'string' ? address : undefined,
      });
    }
    for (const { id, columnList } of this.#entries(SETTINGS_FILTER_KEY)) {
      if (typeof id === 'string') this.#filters.set(id, textsOf(columnList) ?? []);
    }
  }

  #entries(key: string): Record<string, unknown>[] {
    const list = this.#store.get(key);
    return Array.isArray(list) ? list.filter((entry) => typeof entry === 'object' && entry !== null) : [];
  }
}

/** The orders of this window's folders. */
export const sortProvider = new SortProvider();

function copyOf({ columnList, ...sort }: FixedSort): FolderSort {
  return columnList ? { ...sort, columnList: [...columnList] } : sort;
}

function areSame(first: readonly string[] | undefined, second: readonly string[] | undefined): boolean {
  if (!first || !second) return first === second;
  return first.length === second.length && first.every((name) => second.includes(name));
}

function textsOf(value: unknown): string[] | undefined {
  return Array.isArray(value) ? value.filter((text) => typeof text === 'string') : undefined;
}
