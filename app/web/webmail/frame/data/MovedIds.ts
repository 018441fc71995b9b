import type { Change } from '../../api/feed/Change.ts';

/** Under which ids the server holds what was moved to another folder: editors and selections still know the former ones. */
export class MovedIds {
  readonly #next = new Map<string, string>();

  /** Takes in a notice of the change feed. A local one doesn't name the new id. */
  readonly note = ({ type, itemId, origId }: Change): void => {
    if (type !== 'chtMoved' || !itemId || !origId) return;
    this.#next.set(origId, itemId);
    this.#next.delete(itemId); // it is back
  };

  presentId(id: string): string {
    const next = this.#next.get(id);
    return next === undefined ? id : this.presentId(next);
  }
}
