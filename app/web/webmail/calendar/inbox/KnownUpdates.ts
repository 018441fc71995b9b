import { getMailFromItemId } from '../../api/feed/GuidParser.ts';
import { constants } from '../../frame/start/constants.ts';
import type { Update } from './mergeUpdates.ts';

/** The server lists the user's own updates, and those of the mailboxes that the user is a delegate of, separately. */
export type UpdateList = 'own' | 'shared';

/**
 * The updates that the server has, as far as this window knows. Answers overtake each other and the change notices, so
 * each comes with the number of its request, and what has become known since then stays.
 */
export class KnownUpdates {
  readonly #updates = new Map<string, { update: Update; list: UpdateList; knownAt: number }>();
  readonly #removedAt = new Map<string, number>();
  readonly #replacedBy: Record<UpdateList, number> = { own: 0, shared: 0 };
  #clock = 0;

  get all(): Update[] {
    return Array.from(this.#updates.values(), ({ update }) => update);
  }

  /** Numbers a request that is about to leave. */
  nextRequest(): number {
    return ++this.#clock;
  }

  /** Takes the answer for a whole list; false when a later answer has been taken already. */
  replace(list: UpdateList, updates: readonly Update[], request: number): boolean {
    if (request < this.#replacedBy[list]) return false;
    this.#replacedBy[list] = request;
    for (const [id, known] of this.#updates)
      if (known.list === list && known.knownAt < request) this.#updates.delete(id);
    this.add(updates, request, list);
    return true;
  }

  add(updates: readonly Update[], request: number, given?: UpdateList): void {
    for (const update of updates) {
      const list = given ?? listOf(update);
      const newest = Math.max(
        this.#removedAt.get(update.id) ?? 0,
        this.#updates.get(update.id)?.knownAt ?? 0,
        this.#replacedBy[list],
      );
      if (request >= newest) this.#updates.set(update.id, { update, list, knownAt: request });
    }
  }

  remove(ids: readonly string[]): void {
    const now = ++this.#clock;
    for (const id of ids) {
      this.#updates.delete(id);
      this.#removedAt.set(id, now);
    }
  }
}

function listOf({ id }: Update): UpdateList {
  return getMailFromItemId(id)?.toLowerCase() === constants.loginName.toLowerCase() ? 'own' : 'shared';
}
