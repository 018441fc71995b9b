import { Timer } from '../../../ui/timers.ts';
import { windowMode } from '../start/windowMode.ts';

/** What is collected between two pauses. */
export interface Batch<A extends unknown[] = never[]> {
  add(...args: A): void;
  run(): void;
  hasOperations(): boolean;
}

/**
 * Collects calls into batches, so that ten quick clicks become one request. A batch leaves when no call has come for
 * `timeout` milliseconds; in a message window, which may close at any moment, each call leaves at once.
 *
 *     const writes = new AggregateOperation(() => new FlagBatch(), 500);
 *     writes.add(mail.id, { isSeen: true });
 */
export class AggregateOperation<B extends Batch> {
  #open: B | undefined;
  readonly #timer = new Timer(() => this.enforceSend());
  readonly #openBatch: () => B;
  readonly #timeout;

  constructor(openBatch: () => B, timeout = 100) {
    this.#openBatch = openBatch;
    this.#timeout = timeout;
  }

  add(...args: Parameters<B['add']>): void {
    this.#open ??= this.#openBatch();
    this.#open.add(...(args as never[])); // the parameters of this very batch
    if (windowMode.isInWindow) this.enforceSend();
    else this.#timer.restart(this.#timeout);
  }

  enforceSend(): void {
    this.#timer.cancel();
    const batch = this.#open;
    this.#open = undefined;
    batch?.run();
  }

  hasOperations(): boolean {
    return this.#open?.hasOperations() ?? false;
  }
}
