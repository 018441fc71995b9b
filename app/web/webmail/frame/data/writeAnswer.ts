import { type CallResponse, errorsOf, isRecord, listErrors } from '../../api/calls/CallResponse.ts';
import type { CallError } from '../../api/calls/types.ts';
import type { Model } from './Model.ts';
import type { Plain } from './mapping.ts';

/** What the server says of written records, by their place in what was sent: a new id, and the watermark. */
export function readResults({ decoded }: CallResponse): Map<number, Plain> {
  const list = isRecord(decoded?.result) && decoded.result.result;
  const results = new Map<number, Plain>();
  for (const entry of Array.isArray(list) ? list : []) {
    if (isRecord(entry) && typeof entry.inputIndex === 'number') results.set(entry.inputIndex, entry);
  }
  return results;
}

/**
 * The records that the server refused, each with its error if there is one: those that the errors name, or all when
 * they name none; also new ones that got no id, which couldn't be found again.
 */
export function findRefused<R extends Model>(
  records: readonly R[],
  response: CallResponse,
  created?: ReadonlyMap<number, Plain>,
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
    if (created && !created.get(place)?.id && !refused.has(record)) refused.set(record, undefined);
  });
  return refused;
}
