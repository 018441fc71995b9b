import { isRecord } from '../calls/CallResponse.ts';
import type { Answer, CallError } from '../calls/types.ts';
import type * as api from '../catalogue/types.ts';
import type { Params } from './divide.ts';

/** What one owner's server has answered. */
export interface PartAnswer {
  answer: Answer;
  /** As in its division. */
  positions?: readonly number[];
}

type Placed = [position: number, entry: unknown];

/** The error of a part that has failed as a whole. */
export function failureOf({ answer }: PartAnswer): CallError | undefined {
  return answer.error ?? (isRecord(answer.result) ? undefined : {});
}

/**
 * Joins the answers to a call with a list of inputs as one server would have given them: in the caller's order, with the
 * caller's indexes. A part that has failed gives an error for each of its inputs.
 */
export function joinByInputs(parts: readonly PartAnswer[]): Params {
  const errors: Placed[] = [];
  const outputs = new Map<string, Placed[]>([['errors', errors]]);
  for (const part of parts) {
    const { positions = [] } = part;
    const failure = failureOf(part);
    const result = resultOf(part);
    const refused = new Set<number>();
    for (const error of failure ? [asListed(failure)] : listOf<api.Error>(result.errors)) {
      for (const position of error.inputIndex === undefined ? positions : [positions[error.inputIndex]]) {
        refused.add(position);
        errors.push([position, { ...error, inputIndex: position }]);
      }
    }
    const served = refused.size === 0 ? positions : positions.filter((position) => !refused.has(position));
    for (const [name, list] of Object.entries(result)) {
      if (name === 'errors' || !Array.isArray(list)) continue;
      outputs.set(name, (outputs.get(name) ?? []).concat(place(list, positions, served)));
    }
  }
  const inOrder = (placed: Placed[]) => placed.sort((one, other) => one[0] - other[0]).map(([, entry]) => entry);
  return Object.fromEntries([...outputs].map(([name, placed]) => [name, inOrder(placed)]));
}

/** Joins the answers to a read of folders: the rows of one part after those of the one before. */
export function joinLists(parts: readonly PartAnswer[]): Params {
  const joined: Params = {};
  for (const [name, value] of parts.flatMap((part) => Object.entries(resultOf(part)))) {
    const before = joined[name];
    if (Array.isArray(value)) joined[name] = listOf(before).concat(value);
    else if (name === 'totalItems') joined[name] = Number(before ?? 0) + Number(value);
    else joined[name] ??= value;
  }
  return joined;
}

export const resultOf = ({ answer }: PartAnswer): Params => (isRecord(answer.result) ? answer.result : {});

/** What the method's list holds, by the catalogue. */
export const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);

/** Results of writes name the input they belong to; records that were read are in the order of the served inputs. */
function place(list: readonly unknown[], positions: readonly number[], served: readonly number[]): Placed[] {
  return list.map((entry, index) => {
    if (isRecord(entry) && typeof entry.inputIndex === 'number') {
      const inputIndex = positions[entry.inputIndex];
      return [inputIndex, { ...entry, inputIndex }];
    }
    return [list.length === served.length ? served[index] : positions[0], entry];
  });
}

function asListed({ code, data, message }: CallError): api.Error {
  return { code, message, messageParameters: data?.messageParameters ?? { positionalParameters: [], plurality: 1 } };
}
