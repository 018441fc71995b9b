import type { Store } from './Store.ts';

declare global {
  /** The stores that are found by their id; each is declared beside its class. */
  interface StoreIds {}
}

const stores = new Map<string, Store>();

/** The store made with this id; absent before it is made and after it has ended. */
export function findStore<K extends keyof StoreIds>(storeId: K): StoreIds[K] | undefined;
export function findStore(storeId: string): Store | undefined;
export function findStore(storeId: string): Store | undefined {
  return stores.get(storeId);
}

/** Keeps a store under its id; the answer takes it out again. */
export function registerStore(storeId: string, store: Store): () => void {
  stores.set(storeId, store);
  return () => {
    if (stores.get(storeId) === store) stores.delete(storeId);
  };
}
