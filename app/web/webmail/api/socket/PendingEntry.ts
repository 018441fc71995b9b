import type { AnyHandlers, JsonRpcRequest } from '../calls/types.ts';

/** A chat call that waits for its answer, or a subscription that lasts until it is ended or the socket closes. */
export interface PendingEntry {
  readonly id: number;
  readonly jsonData: JsonRpcRequest;
  readonly isSubscriptionCallback: boolean;
  /** Runs until the first answer. */
  readonly limit: ReturnType<typeof setTimeout>;
  /**
   * Read for every message: replacing `success`, `failure` and `callback` here silences a call whose answer is no
   * longer needed.
   */
  settings: AnyHandlers;
}
