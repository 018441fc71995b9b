import type * as api from '../catalogue/types.ts';

/** A change of an item or folder. Those that the client announces itself may carry `data`, which never leaves it. */
export interface Change extends api.Change {
  data?: Record<string, unknown>;
  /** How many equal changes of the folder this one stands for, when there are several. */
  times?: number;
}
