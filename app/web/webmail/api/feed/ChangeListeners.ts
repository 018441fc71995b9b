import type { Off } from '../../../ui/Source.ts';
import { Timer } from '../../../ui/timers.ts';
import { type ApiHooks, guarded } from '../calls/hooks.ts';
import type * as api from '../catalogue/types.ts';
import type { Change } from './Change.ts';

export interface ChangeListener {
  /** Registering the same id again replaces the listener and keeps its place. */
  id: string;
  /** Runs for each change, before the lists are given out. */
  onChange?(change: Change, local: boolean): void;
  /** Gets the changes of one answer or announcement at once, but for those held back. */
  onChanges?(changes: Change[], local: boolean): void;
  /** As `onChanges`, but gets the client's own changes only when 100 ms have passed without a further one. */
  onBlockChanges?(changes: Change[], local: boolean, bufferedChanges?: Change[]): void;
  /** Only folders or only items. Without it every folder change is delivered, whatever the other filters say. */
  isFolder?: boolean;
  folderIds?: readonly string[];
  changeTypes?: readonly api.ChangeType[];
  itemTypes?: readonly api.ItemType[];
  /** Types that come at once though the others are held back. */
  directChangeTypes?: readonly api.ChangeType[];
  /** Calls back 1 ms later instead of within the announcement. */
  async?: boolean;
  /**
   * With `async`: `onBlockChanges` gets the server's changes as one list, 2 s after the last. Of the client's own it
   * gets those of `directChangeTypes` only.
   */
  bufferServerChanges?: boolean;
  scope?: object;
}

const ASYNC_DELAY = 1;
const BUFFER_DELAY = 2000;

/** Delivers changes to the listeners whose filters they pass. */
export class ChangeListeners {
  readonly #listeners = new Map<string, Registered>();
  readonly #hooks: ApiHooks;

  constructor(hooks: ApiHooks) {
    this.#hooks = hooks;
  }

  set(listener: ChangeListener): Off {
    const registered = new Registered(listener, (run) => this.#call(listener.id, run));
    this.#listeners.set(listener.id, registered);
    return () => {
      if (this.#listeners.get(listener.id) === registered) this.remove(listener.id);
    };
  }

  remove(id: string): void {
    this.#listeners.delete(id);
  }

  /** First each change by itself, then the list. */
  deliver(changes: Change[], local: boolean): void {
    for (const change of changes) for (const listener of this.#all()) listener.notifyChange(change, local);
    for (const listener of this.#all()) listener.notifyList(changes, local, false);
  }

  /** Delivers the client's own changes a second time, to listeners that want them in blocks. */
  deliverLocalBlock(changes: Change[]): void {
    for (const listener of this.#all()) listener.notifyList(changes, true, true);
  }

  /** A copy, because a listener may add or remove others. */
  #all(): Registered[] {
    return [...this.#listeners.values()];
  }

  /** An exception of one listener doesn't stop the others, and listeners removed meanwhile aren't called. */
  #call(id: string, run: () => void): void {
    if (this.#listeners.has(id)) guarded(this.#hooks, run);
  }
}

class Registered {
  readonly #scope: object;
  readonly #folderIds?: ReadonlySet<unknown>;
  readonly #changeTypes?: ReadonlySet<unknown>;
  readonly #itemTypes?: ReadonlySet<unknown>;
  readonly #directChangeTypes?: ReadonlySet<unknown>;
  readonly #buffer?: Change[];
  readonly #bufferTimer = new Timer(() => this.#flush());
  readonly #listener: ChangeListener;
  readonly #call: (run: () => void) => void;

  constructor(listener: ChangeListener, call: (run: () => void) => void) {
    this.#listener = listener;
    this.#call = call;
    const setOf = (values?: readonly unknown[]) => values && new Set(values);
    this.#scope = listener.scope ?? listener;
    this.#folderIds = setOf(listener.folderIds);
    this.#changeTypes = setOf(listener.changeTypes);
    this.#itemTypes = setOf(listener.itemTypes);
    this.#directChangeTypes = setOf(listener.directChangeTypes);
    if (listener.async && listener.onBlockChanges && listener.bufferServerChanges) this.#buffer = [];
  }

  notifyChange(change: Change, local: boolean): void {
    const { onChange } = this.#listener;
    if (onChange && this.#wants(change)) this.#run(() => onChange.call(this.#scope, change, local));
  }

  /** `isBlock`: the second delivery of the client's own changes, for listeners that want them in blocks. */
  notifyList(changes: Change[], local: boolean, isBlock: boolean): void {
    const { onChanges, onBlockChanges } = this.#listener;
    const list = isBlock ? undefined : onChanges;
    const block = local === isBlock ? onBlockChanges : undefined;
    if (!list && !block) return;
    const wanted = changes.filter((change) => this.#wants(change));
    if (wanted.length === 0) return;
    const held = wanted.filter((change) => this.#isHeldBack(change));
    const direct = wanted.filter((change) => !this.#isHeldBack(change));
    if (list) this.#run(() => list.call(this.#scope, direct, local));
    if (!block) return;
    if (!this.#buffer) this.#run(() => block.call(this.#scope, direct, local, held));
    else if (direct.length > 0) this.#run(() => block.call(this.#scope, direct, local));
    if (this.#buffer && held.length > 0 && !local) {
      this.#buffer.push(...held);
      this.#bufferTimer.restart(BUFFER_DELAY);
    }
  }

  #wants(change: Change): boolean {
    const { isFolder } = this.#listener;
    if (isFolder === undefined && change.isFolder) return true;
    if (isFolder !== undefined && isFolder !== Boolean(change.isFolder)) return false;
    if (this.#folderIds && !this.#folderIds.has(change.parentId)) {
      if (change.type !== 'chtMoved' || !this.#folderIds.has(change.origParentId)) return false;
    }
    return (this.#changeTypes?.has(change.type) ?? true) && (this.#itemTypes?.has(change.itemType) ?? true);
  }

  #isHeldBack(change: Change): boolean {
    return this.#buffer !== undefined && !this.#directChangeTypes?.has(change.type);
  }

  #flush(): void {
    const changes = this.#buffer?.splice(0) ?? [];
    this.#call(() => this.#listener.onBlockChanges?.call(this.#scope, changes, false));
  }

  #run(action: () => void): void {
    if (this.#listener.async) setTimeout(() => this.#call(action), ASYNC_DELAY);
    else this.#call(action);
  }
}
