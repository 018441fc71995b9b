import type * as api from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import type { StoreEvents } from '../../frame/data/storeTypes.ts';
import type { Occurrence } from './Occurrence.ts';
import type { OccurrenceFields } from './occurrenceFields.ts';

/**
 * A view redraws on `datachanged` (occurrences came or went, for whatever reason) and on `update` of every kind (one was
 * changed by the user, by a read, or set back). `add` is raised only for what the user has just made or got back.
 */
export interface OccurrenceStoreEvents extends StoreEvents<Occurrence> {
  /** The answer for a range has been merged. `hasChanged`: it held occurrences, or some were dropped. */
  afterload: [start: Date, end: Date, hasChanged: boolean];
  /** The answer to `t_loadById` has been merged. */
  idloaded: [records: readonly Occurrence[]];
  /** The server has accepted a write. */
  saved: [write: AcceptedWrite];
  /** It isn't known whether a write was carried out, so what is shown has to be read again. */
  outdated: [];
}

export interface AcceptedWrite {
  action: 'create' | 'update' | 'destroy';
  record: Occurrence;
  scope: api.ModificationType;
  /** The server gave the updated occurrence another id, which the record has taken. */
  hasNewId: boolean;
}

/** Why a write failed. Changes that went out in one request share one such object. */
export interface Refusal {
  error: CallError;
  /** The client aborted the request, as at a logout, so there is nothing to show. */
  aborted: boolean;
  /** The record's values as the user wanted them; the record itself has been set back. */
  values: OccurrenceFields;
}

export interface RangeOutcome {
  /** The calendars that haven't answered: all of them when the server has failed. What they had in the store stays. */
  failedIds: readonly string[];
  /** How many occurrences the answer held. */
  count: number;
  microsoftErrors: readonly string[];
}
