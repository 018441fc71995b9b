import { plainSigns } from '../../../../ui/inputMethods.ts';
import type * as api from '../../../api/api.ts';
import type { Filter } from '../../../frame/data/filters.ts';
import type { Operation } from '../../../frame/data/Operation.ts';
import { Store } from '../../../frame/data/Store.ts';
import { soughtName } from '../../../frame/utils/unspacedNames.ts';
import { Principal } from './Principal.ts';

export interface UserPrincipalsOptions {
  /** Only principals of this type are shown. */
  allowedPrincipalType?: api.PrincipalType;
  /** The id of a principal to leave out. */
  excludeUser?: string;
  autoLoad?: boolean;
}

type Filters = Filter<Principal> | readonly Filter<Principal>[];

/** The users, groups and domains of the server for one picker, which filters them by the typed text. */
export class UserPrincipals extends Store<Principal> {
  readonly #options: UserPrincipalsOptions;
  #isLoaded = false;

  constructor(options: UserPrincipalsOptions = {}) {
    super({ model: Principal, autoLoad: options.autoLoad, sorters: [{ property: 'sortValue' }] });
    this.#options = options;
    this.filter();
  }

  /** Until then nobody can be said to be missing. */
  get isLoaded(): boolean {
    return this.#isLoaded;
  }

  /** False after a failure, which the user has been shown; the next call tries again. */
  async ensureLoaded(): Promise<boolean> {
    if (this.#isLoaded) return true;
    const ending = new Promise<void>((done) => this.on('load', () => done(), { once: true }));
    if (!this.isLoading()) void this.load();
    await ending;
    return this.#isLoaded;
  }

  /** Shows those with a word, name or address that begins with `key`; without it all that may be shown. */
  override filter(criteria?: { key: string } | Filters): void;
  override filter(property: string, value: unknown): void;
  override filter(criteria: { key: string } | Filters | string = { key: '' }, value?: unknown): void {
    if (typeof criteria === 'string') super.filter(criteria, value);
    else if (!('key' in criteria)) super.filter(criteria);
    else {
      const keys = [criteria.key, plainSigns(criteria.key)].map((key) => soughtName(key.toUpperCase()));
      super.filter({ id: 'key', filterFn: (principal) => keys.some((key) => this.#matches(principal, key)) });
    }
  }

  /** Rows that a listener of the load adds are sorted and filtered with the others. */
  protected override onProxyLoad(operation: Operation<Principal>): void {
    this.#isLoaded ||= operation.successful;
    super.onProxyLoad(operation);
    this.applyFilters();
  }

  #matches(principal: Principal, key: string): boolean {
    const { allowedPrincipalType, excludeUser } = this.#options;
    if (allowedPrincipalType && principal.get('type') !== allowedPrincipalType) return false;
    return principal.id !== excludeUser && principal.get('searchFields').some((text) => text.startsWith(key));
  }
}
