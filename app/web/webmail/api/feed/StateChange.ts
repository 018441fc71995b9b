import type * as api from '../catalogue/types.ts';

/** What can change in the client itself, with the data for the listeners. */
export interface StateChanges {
  /** The server couldn't report changes for a while: views load their data anew. */
  changesMissed: Record<string, never>;
  certStoreStatusChanged: { status: api.CertStoreStatus };
  /** A mail was read again, because the certificate store has opened. */
  mailChanged: { mail: unknown; unlockedFromAnotherWindow: boolean };
  reloginStateChanged: { token: string };
  mailPageSize: { pageSize: number };
  showFirstMail: { showFirstMail: boolean };
}

export type StateChangeType = keyof StateChanges;

/** A change of the client's own state; `isStateChange` distinguishes it from the change of an item. */
export type StateChange<T extends StateChangeType = StateChangeType> = {
  [K in T]: { isStateChange: true; type: K; data: StateChanges[K] };
}[T];

export interface StateListener<T extends StateChangeType = StateChangeType> {
  /** Registering the same id again replaces the listener and keeps its place. */
  id: string;
  onChange(change: StateChange<T>): void;
  /** Absent: all. */
  changeTypes?: readonly T[];
  scope?: object;
}
