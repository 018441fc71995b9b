import type { Model } from './Model.ts';
import { Operation } from './Operation.ts';
import type { Store } from './Store.ts';
import type { LoadOptions } from './storeTypes.ts';

/**
 * Answers the load requests of a store whose data comes by another way, once it is there. Such a store makes its
 * `load` an alias of `loadDefered`:
 *
 *     readonly #loads = new DeferedLoad(this);
 *     override load(options?: LoadOptions<Status>) { return this.#loads.loadDefered(options); }
 */
export class DeferedLoad<R extends Model> {
  #dataReady = false;
  #deferedLoads: (() => void)[] = [];
  readonly #store: Store<R>;

  constructor(store: Store<R>) {
    this.#store = store;
  }

  get dataReady(): boolean {
    return this.#dataReady;
  }

  loadDefered(options: LoadOptions<R> = {}): Promise<Operation<R>> {
    return new Promise((resolve) => {
      const answer = () => {
        const { records } = this.#store;
        const operation = new Operation<R>('read', [], options);
        operation.resultSet = { records: [...records], total: records.length };
        operation.successful = this.#dataReady;
        options.callback?.call(options.scope ?? this.#store, records, operation, operation.successful);
        resolve(operation);
      };
      if (this.#dataReady) answer();
      else this.#deferedLoads.push(answer);
    });
  }

  /** The data is there, for good: what has asked before is answered in its order. */
  onAfterLoad(): void {
    this.#dataReady = true;
    this.#store.fire('load', this.#store, this.#store.records, true);
    this.endWaiting();
  }

  /** Answers the waiting callers; if the data isn't there, with a failed load. */
  endWaiting(): void {
    for (const answer of this.#deferedLoads.splice(0)) answer();
  }

  async onLoaded(): Promise<readonly R[]> {
    await this.loadDefered();
    return this.#store.records;
  }
}
