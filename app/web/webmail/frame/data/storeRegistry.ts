import type { ListStore } from './ListStore.ts';

declare global {
  /** The stores that are found by their id; each is declared beside its class. */
  interface StoreIds {}
}

const stores = new Map<string, ListStore>();

/** The store made with this id; absent before it is made and after it has ended. */
export function findStore<K extends keyof StoreIds>(storeId: K): StoreIds[K] | undefined;
export function findStore(storeId: string): ListStore | undefined;
export function findStore(storeId: string): ListStore | undefined {
  return stores.get(storeId);
}

/** Keeps a store under its id; the answer takes it out again. */
export function registerStore(storeId: string, store: ListStore): () => void {
  stores.set(storeId, store);
  return () => {
    if (stores.get(storeId) === store) stores.delete(storeId);
  };
}
