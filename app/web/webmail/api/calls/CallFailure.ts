import type { MethodName } from '../catalogue/shape.ts';
import { type CallResponse, listErrors } from './CallResponse.ts';
import type { CallErrors, CallOutcome } from './types.ts';

/** What the promise of a call rejects with. The central error display has had its turn by then. */
export class CallFailure extends Error {
  override readonly name = 'CallFailure';

  constructor(
    readonly method: MethodName,
    /** The error of the call, or the list of the items that failed; nothing when the call was aborted. */
    readonly result: CallErrors | null,
    /** The client ended the call, so the user needs no message. */
    readonly aborted: boolean,
    readonly params: CallOutcome['params'],
    /** Chat calls have none. */
    readonly response: CallResponse | undefined,
    readonly settings: CallOutcome['settings'],
  ) {
    super(aborted ? `${method} was aborted` : `${method}: ${listErrors(result ?? undefined)[0]?.message ?? 'failed'}`);
  }

  hasErrors(...codes: number[]): boolean {
    return listErrors(this.result ?? undefined).some(({ code }) => code !== undefined && codes.includes(code));
  }
}
