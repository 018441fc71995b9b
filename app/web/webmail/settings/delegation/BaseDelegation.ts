import { ListStore } from '../../frame/data/ListStore.ts';
import type { Model } from '../../frame/data/Model.ts';
import type { ListEvents } from '../../frame/data/storeTypes.ts';

export interface DelegationEvents<R extends Model> extends ListEvents<R> {
  savesuccess: [store: BaseDelegation<R>];
  savefailure: [store: BaseDelegation<R>];
}

/**
 * A list of the delegation page. The server takes such a list only as a whole, so one that isn't loaded is never saved:
 * it would remove all entries. `load` is raised after a failed load too, as not successful.
 */
export abstract class BaseDelegation<R extends Model> extends ListStore<R> {
  declare readonly events: DelegationEvents<R>;

  #isLoaded = false;
  #load: object | undefined;
  /** A failed save may have been stored all the same. */
  #isUncertain = false;

  isLoaded(): boolean {
    return this.#isLoaded;
  }

  override isLoading(): boolean {
    return this.#load !== undefined;
  }

  /** False when it failed, which the user has been shown, or when a later load has taken its place. */
  async load(): Promise<boolean> {
    const load = {};
    this.#load = load;
    this.#isLoaded = false;
    const records = await this.fetch();
    if (this.#load !== load) return false;
    this.#load = undefined;
    this.#isLoaded = records !== undefined;
    this.loadRecords(records ?? []);
    this.resetInitData();
    this.#isUncertain = false;
    this.fire('load', this, this.records, this.#isLoaded);
    return this.#isLoaded;
  }

  /** After a failure the records stay as they are, and count as changed, so that the user can try again. */
  async save(): Promise<boolean> {
    const isSaved = this.#isLoaded && (await this.send());
    this.#isUncertain = this.#isLoaded && !isSaved;
    this.fire(isSaved ? 'savesuccess' : 'savefailure', this);
    return isSaved;
  }

  /** For a page that is left: the list is neither loaded nor changed then. */
  override removeAll(silent = false): void {
    this.#isLoaded = false;
    this.#load = undefined;
    super.removeAll(silent);
    this.resetInitData();
    this.#isUncertain = false;
  }

  isChanged(): boolean {
    return this.#isUncertain || this.hasChanges();
  }

  /** Goes back to the list as it was loaded or saved. */
  reset(): void {
    this.#isUncertain = false;
    this.restore();
  }

  /** Takes the present list as the saved one. */
  abstract resetInitData(): void;

  protected abstract hasChanges(): boolean;

  protected abstract restore(): void;

  /** Undefined after a failure. */
  protected abstract fetch(): Promise<R[] | undefined>;

  protected abstract send(): Promise<boolean>;
}
