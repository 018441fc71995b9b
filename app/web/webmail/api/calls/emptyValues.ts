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
/** Lists of texts in records, in which places count. */
const PLACED = /^(positionalP|p)arameters$/;

/**
 * Some servers write `null` for an empty text or list. In a record it becomes a field that was left out, and in its
 * lists, such as those of people and files, it is dropped. In an output it keeps its place, which may be that of an input.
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

/** `emptyEntry` stands for `null` in a list, which is dropped there without it. */
function withoutNulls<T>(value: T, emptyEntry?: unknown): T {
  // the type stays: all fields of records are optional
  if (Array.isArray(value)) {
    const entries = value.map((entry) => (entry === null ? emptyEntry : withoutNulls(entry)));
    return entries.filter((entry) => entry !== undefined) as T;
  }
  if (!isRecord(value)) return value;
  const record: Record<string, unknown> = {};
  for (const name in value) {
    if (value[name] !== null) record[name] = withoutNulls(value[name], PLACED.test(name) ? '' : undefined);
  }
  return record as T;
}
