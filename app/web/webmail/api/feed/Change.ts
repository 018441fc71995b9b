import type * as api from '../catalogue/types.ts';

/** A change of an item or folder. Those that the client announces itself may carry `data`, which never leaves it. */
export interface Change extends api.Change {
  data?: Record<string, unknown>;
  /** The number of equal changes of the folder that were merged into this one, if more than one. */
  times?: number;
}
