import { constants } from '../start/constants.ts';
import { windowMode } from '../start/windowMode.ts';
import { isOwnOpener } from '../utils/windows.ts';

declare global {
  /** The stores that are reached without their code, by other windows or the start; each is declared beside its class. */
  interface SharedStores {}
}

/** Their code loads late, so each enters itself when it is made. Other windows find this as `dedov.wm.store`. */
export const sharedStores: Partial<SharedStores> = {};

/** In a message window: a store of the window that opened it, while that is there for the same user. */
export function openerStore<K extends keyof SharedStores>(name: K): SharedStores[K] | undefined {
  if (!windowMode.isInWindow || !isOwnOpener()) return undefined;
  const { store, userId }: { store?: Partial<SharedStores>; userId?: string } = window.opener.dedov.wm;
  return userId === constants.userDetails?.id ? store?.[name] : undefined;
}
