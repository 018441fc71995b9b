import { placeIn } from '../../../frame/data/sorting.ts';

export interface TrieOptions<R> {
  /** So many leading characters of a key lead to its list; the rest is compared there. */
  depth?: number;
  keysAccessFn(record: R): readonly string[];
  /** Compared by code units. Records with equal texts keep the order in which they were added. */
  sortAccessFn?(record: R): string | undefined;
}

export type TrieFilter<R> = (key: string, record: R) => boolean;

interface Entry<R> {
  readonly record: R;
  readonly keys: readonly string[];
  readonly sortText: string;
}

/** All records, in order, with a key that begins with the characters on the path to this node. */
interface Node<R> {
  readonly list: Entry<R>[];
  nodes?: Map<string, Node<R>>;
}

/** Finds the records that have a key with a given beginning, already in their order. It folds neither case nor accents. */
export class Trie<R extends { readonly id: string }> {
  readonly #depth: number;
  readonly #entries = new Map<string, Entry<R>>();
  #root: Node<R> = { list: [] };
  readonly #options: TrieOptions<R>;

  constructor(options: TrieOptions<R>) {
    this.#options = options;
    this.#depth = options.depth ?? 3;
  }

  get size(): number {
    return this.#entries.size;
  }

  /** A record replaces the one with its id. Many records are added fastest in their order. */
  add(records: R | readonly R[]): void {
    for (const record of 'id' in records ? [records] : records) {
      this.remove(record.id);
      const { keysAccessFn, sortAccessFn } = this.#options;
      const entry = { record, keys: keysAccessFn(record), sortText: sortAccessFn?.(record) ?? '' };
      this.#entries.set(record.id, entry);
      insert(this.#root.list, entry);
      for (const key of entry.keys) this.#addKey(entry, key);
    }
  }

  getById(id: string): R | undefined {
    return this.#entries.get(id)?.record;
  }

  /** False when there is no such record. */
  remove(id: string): boolean {
    const entry = this.#entries.get(id);
    if (!entry) return false;
    this.#entries.delete(id);
    takeOut(this.#root.list, entry);
    for (const key of entry.keys) this.#removeKey(this.#root, entry, key, 0);
    return true;
  }

  /** The first `limit` records with a key that begins with `text` and that the filter accepts. The empty text finds all. */
  find(text = '', filter?: TrieFilter<R>, limit = Number.POSITIVE_INFINITY): R[] {
    let node: Node<R> | undefined = this.#root;
    for (let level = 0; level < Math.min(text.length, this.#depth); level++)
      node = node?.nodes?.get(text.charAt(level));
    const found: R[] = [];
    for (const entry of node?.list ?? []) {
      if (found.length >= limit) break;
      if (matches(entry, text, filter)) found.push(entry.record);
    }
    return found;
  }

  #addKey(entry: Entry<R>, key: string): void {
    let node = this.#root;
    for (let level = 0; level < Math.min(key.length, this.#depth); level++) {
      node.nodes ??= new Map();
      let child = node.nodes.get(key.charAt(level));
      if (!child) node.nodes.set(key.charAt(level), (child = { list: [] }));
      insert(child.list, entry);
      node = child;
    }
  }

  #removeKey(node: Node<R>, entry: Entry<R>, key: string, level: number): void {
    const child = node.nodes?.get(key.charAt(level));
    if (!child) return;
    takeOut(child.list, entry);
    this.#removeKey(child, entry, key, level + 1);
    if (child.list.length === 0) node.nodes?.delete(key.charAt(level));
  }
}

function matches<R>({ keys, record }: Entry<R>, text: string, filter?: TrieFilter<R>): boolean {
  for (const key of keys) if (key.startsWith(text) && (!filter || filter(key, record))) return true;
  return text === '' && keys.length === 0 && (!filter || filter('', record));
}

/** Another key of the same record may have put it there just before. */
function insert<R>(list: Entry<R>[], entry: Entry<R>): void {
  const last = list[list.length - 1];
  if (last === entry) return;
  if (!last || last.sortText <= entry.sortText) return void list.push(entry);
  const place = placeBehind(list, entry.sortText);
  if (list[place - 1] !== entry) list.splice(place, 0, entry);
}

function takeOut<R>(list: Entry<R>[], entry: Entry<R>): void {
  for (let place = placeBehind(list, entry.sortText) - 1; list[place]?.sortText === entry.sortText; place--) {
    if (list[place] === entry) return void list.splice(place, 1);
  }
}

/** The place behind the last entry that doesn't sort after this text. */
function placeBehind<R>(list: readonly Entry<R>[], sortText: string): number {
  return placeIn(list, (entry) => entry.sortText <= sortText);
}
