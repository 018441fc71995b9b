import { type CallResponse, errorsOf, isRecord, listErrors } from '../../api/calls/CallResponse.ts';
import type { CallError } from '../../api/calls/types.ts';
import type { Model } from './Model.ts';

/** The ids that the server gave to written records, by their place in what was sent. */
export function readIds(response: CallResponse, listName: string | undefined): Map<number, string> {
  const result = response.decoded?.result;
  const list = isRecord(result) && listName !== undefined ? result[listName] : undefined;
  const ids = new Map<number, string>();
  for (const entry of Array.isArray(list) ? list : []) {
    if (!isRecord(entry) || typeof entry.inputIndex !== 'number' || !entry.id) continue;
    ids.set(entry.inputIndex, String(entry.id));
  }
  return ids;
}

/**
 * The records that the server refused, each with its error if there is one: those that the errors name, or all when
 * they name none; also new ones that got no id, which couldn't be found again.
 */
export function findRefused<R extends Model>(
  records: readonly R[],
  response: CallResponse,
  createdIds?: ReadonlyMap<number, string>,
): Map<R, CallError | undefined> {
  const { decoded } = response;
  const errors: CallError[] = listErrors(errorsOf(decoded));
  const refused = new Map<R, CallError | undefined>();
  for (const error of errors) {
    const record = records[error.inputIndex ?? -1];
    if (record) refused.set(record, error);
  }
  const isWhole = !decoded || decoded.error || !('result' in decoded);
  if (isWhole || (errors.length > 0 && refused.size === 0)) {
    return new Map(records.map((record) => [record, errors[0]]));
  }
  records.forEach((record, place) => {
    if (createdIds && !createdIds.has(place) && !refused.has(record)) refused.set(record, undefined);
  });
  return refused;
}
