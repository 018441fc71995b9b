import { isRecord } from './CallResponse.ts';
import type { Answer } from './types.ts';

/** Quick, and certain to find every `null` that is a value. A text may hold the same signs, which only costs time. */
const HOLDS_NULL = /null\s*[,}\]]/;
/** The outputs that are lists; `result` is one but for these methods. */
const LISTS =
  /^(list|result|zones|languages|filters|mailboxes|permissions|extensions|certificates|folderIds|appPasswords|eventUpdates)$/;
const SINGLE_RESULTS = /^Events\.getById$|FromAttachment$|^Integration\./;
/** They go back to the server, or on to the assistant, exactly as they came. */
const OPAQUE = /^(a?syncKey|dataStamp|newDataStamp|apiVersion|response)$/;

/**
 * Some servers write `null` for an empty text or list. In a record it becomes a field that was left out. In a list it
 * keeps its place, which may be that of an input.
 */
export function readEmptyValues<R>(answer: Answer<R>, text: string, method = ''): Answer<R> {
  // a setting that is `null` is gone
  if (!HOLDS_NULL.test(text) || method === 'Session.getSettings') return answer;
  const { error, result }: Answer = answer;
  if (error) answer.error = withoutNulls(error);
  if (!isRecord(result)) return answer;
  const emptyEntry = method === 'FreeBusy.get' ? [] : ''; // the only list of lists
  for (const [name, value] of Object.entries(result)) {
    if (OPAQUE.test(name)) continue;
    if (value !== null) result[name] = withoutNulls(value, emptyEntry);
    else if (LISTS.test(name) && !(name === 'result' && SINGLE_RESULTS.test(method))) result[name] = [];
    else delete result[name];
  }
  return answer;
}

function withoutNulls<T>(value: T, emptyEntry: unknown = ''): T {
  // the type stays: all fields of records are optional
  if (Array.isArray(value)) return value.map((entry) => (entry === null ? emptyEntry : withoutNulls(entry))) as T;
  if (!isRecord(value)) return value;
  const record: Record<string, unknown> = {};
  for (const name in value) if (value[name] !== null) record[name] = withoutNulls(value[name]);
  return record as T;
}
