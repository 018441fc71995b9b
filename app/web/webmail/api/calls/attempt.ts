import {
  ErrorCodeAccessDenied,
  ErrorCodeCommunicationFailure,
  ErrorCodeInternalError,
  ErrorCodeMultiServerBackendMaintenance,
  ErrorCodeNoSuchEntity,
  ErrorCodeNoSuchFolder,
  ErrorCodeNotPermitted,
  ErrorCodeTimedout,
} from '../catalogue/consts.ts';
import { CallFailure } from './CallFailure.ts';
import { isRecord, listErrors } from './CallResponse.ts';
import type { CallError } from './types.ts';

/** How a call ended. `ok` narrows the type: with it the result is there. */
export type Attempt<R> = Details & ({ ok: true; result: R } | { ok: false; result: Partial<R> | undefined });

interface Details {
  /** The error of the whole call, or those of single inputs; the other inputs' results are then in `result`. */
  errors: CallError[];
  /**
   * The inputs that the server didn't confirm, by their index in the call's list (`ids`, `notes` …). A failure of the
   * whole call puts all of them here.
   */
  refused: ReadonlyMap<number, CallError>;
  /** No usable answer came: the server may have carried the call out all the same. */
  uncertain: boolean;
  /** The client ended the call, by a signal or a logout: the user needs no message. */
  aborted: boolean;
}

/** The server couldn't be reached, or hasn't answered in time. */
export const UNREACHABLE_CODES = [
  ErrorCodeCommunicationFailure,
  ErrorCodeTimedout,
  ErrorCodeMultiServerBackendMaintenance,
];
/** After these the request may have reached the server. */
const UNCERTAIN_CODES = new Set([undefined, ...UNREACHABLE_CODES, ErrorCodeInternalError]);

/** These stay as they are, however often the call is repeated. */
const LASTING_CODES = new Set<number | undefined>([
  ErrorCodeNoSuchEntity,
  ErrorCodeNoSuchFolder,
  ErrorCodeNotPermitted,
  ErrorCodeAccessDenied,
]);

/**
 * Awaits a call without throwing for its failure; a programming error still throws. The user has been shown the errors by
 * then, unless the call was `quiet`.
 *
 *     const { ok, refused } = await attempt(api.Notes.remove({ ids }, { quiet: [ErrorCodeNoSuchEntity] }));
 *     const removed = ids.filter((_, index) => !refused.has(index));
 */
export async function attempt<R>(call: Promise<{ result: R }>): Promise<Attempt<R>> {
  try {
    const { result } = await call;
    return { ok: true, result, errors: [], refused: new Map(), uncertain: false, aborted: false };
  } catch (failure) {
    if (!(failure instanceof CallFailure)) throw failure;
    const errors: CallError[] = listErrors(failure.result ?? undefined);
    const result = failure.response?.decoded?.result;
    return {
      ok: false,
      result: isRecord(result) ? (result as Partial<R>) : undefined, // the method's result, as far as it succeeded
      errors,
      refused: refusedInputs(failure.params, errors),
      uncertain: errors.length === 0 || errors.some(isUncertain),
      aborted: failure.aborted,
    };
  }
}

/** Whether a write that failed with this error, or without any, may have been carried out all the same. */
export function isUncertain(error: CallError | undefined): boolean {
  return UNCERTAIN_CODES.has(error?.code);
}

/** Whether a read that failed with this error can succeed later. */
export function mayPass({ code }: CallError): boolean {
  return !LASTING_CODES.has(code);
}

function refusedInputs(params: object, errors: readonly CallError[]): Map<number, CallError> {
  const general = errors.length === 0 ? {} : errors.find(({ inputIndex }) => inputIndex === undefined);
  const inputs: unknown[] = Object.values(params).find(Array.isArray) ?? [];
  const refused = new Map<number, CallError>(general && inputs.map((_, index) => [index, general]));
  for (const error of errors) if (error.inputIndex !== undefined) refused.set(error.inputIndex, error);
  return refused;
}
