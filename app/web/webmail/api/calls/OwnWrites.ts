import { ErrorCodeNoSuchEntity } from '../catalogue/consts.ts';
import type * as api from '../catalogue/types.ts';
import { errorsOf, isRecord, listErrors } from './CallResponse.ts';
import type { JustChangedRead } from './RequestInFlight.ts';
import type { Answer, JsonRpcRequest } from './types.ts';

/** How long after a notice a read of the same item may find it gone, because the notice was about its end. */
const IGNORE_MODIFIED_TIMEOUT = 200;
const MODIFICATIONS = new Set<unknown>(['chtModified', 'chtModifiedMetadata', 'chtReadFlagChanged']);

/** Keeps the window's own writes from coming back to it through the change feed. */
export class OwnWrites {
  readonly #watermarks = new Set<unknown>();
  /** By the monotonic clock, which no one can set. */
  #changed?: { ids: Set<string>; at: number };

  /** Remembers the stamps that the server gave to what was just written, wherever they are in its answer. */
  remember(value: unknown): void {
    if (Array.isArray(value)) {
      for (const entry of value) this.remember(entry);
    } else if (isRecord(value)) {
      if (value.watermark) this.#watermarks.add(value.watermark);
      for (const member of Object.values(value)) this.remember(member);
    }
  }

  /**
   * Removes own changes from the list before it is used. Changes of a folder's counts stay: the client's own count may
   * be based on an older one.
   */
  filterChanges(list: api.Change[]): void {
    const changed = new Set<string>();
    const seen = new Set<unknown>();
    const others = list.filter((change) => {
      if (this.#watermarks.has(change.watermark)) {
        seen.add(change.watermark);
        return Boolean(change.isFolder) && change.messageUnread !== undefined;
      }
      if (!change.isFolder && change.itemId && MODIFICATIONS.has(change.type)) changed.add(change.itemId);
      return true;
    });
    if (changed.size > 0) this.#changed = { ids: changed, at: performance.now() };
    if (seen.size === 0) return;
    list.splice(0, list.length, ...others);
    for (const watermark of seen) this.#watermarks.delete(watermark);
  }

  /** Notes that a request reads items which have just changed. */
  check(request: JsonRpcRequest): JustChangedRead | undefined {
    const changed = this.#changed;
    if (!changed || performance.now() - changed.at > IGNORE_MODIFIED_TIMEOUT || !readsById(request.method))
      return undefined;
    const { ids, id } = request.params as { ids?: unknown; id?: unknown }; // either is there, by the method's name
    const read = Array.isArray(ids) ? ids : [id];
    return read.some((entry) => changed.ids.has(String(entry))) ? { ids: read, changed: changed.ids } : undefined;
  }
}

/** Whether an error only means that an item is gone which the client knew to be changing. */
export function isExpectedLoss(read: JustChangedRead, answer: Answer | undefined): boolean {
  return listErrors(errorsOf(answer)).some(
    // a read of a single item answers without an index
    (error) => error.code === ErrorCodeNoSuchEntity && read.changed.has(String(read.ids[error.inputIndex ?? 0])),
  );
}

function readsById(method: string): boolean {
  return /^\w+\.getById/.test(method) || method === 'Events.getEventUpdates' || method === 'Events.removeEventUpdates';
}
