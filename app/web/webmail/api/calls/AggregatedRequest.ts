import type { MethodName, Params, Result } from '../catalogue/shape.ts';
import type { CallErrors, CallInfo, CallMethod } from './types.ts';

/** One of several calls: `{ apiFnName: 'Folders.getPermissions', params: { … } }`. */
export type AggregatedCall = { [M in MethodName]: { apiFnName: M; params?: Params<M> | null } }[MethodName];

/** How one of the calls ended. An aborted call has neither result nor error, and counts as failed. */
export interface AggregatedResult<M extends MethodName> {
  result: Result<M> | null;
  error: CallErrors | null;
  options: CallInfo<M>;
}

type Results<Calls extends readonly AggregatedCall[]> = {
  [I in keyof Calls]: AggregatedResult<Calls[I]['apiFnName']>;
};

export interface AggregatedOptions<R> {
  success?(results: R, failed: number[]): void;
  /** Runs in place of `success` when any call failed; `failed` holds the places of those, in the order they failed. */
  failure?(results: R, failed: number[]): void;
  scope?: object;
}

/** Makes several calls side by side and reports once, when all have ended. The general display shows each failure. */
export class AggregatedRequest {
  #counter = 0;
  readonly #callMethod: CallMethod;

  constructor(callMethod: CallMethod) {
    this.#callMethod = callMethod;
  }

  send<const Calls extends readonly AggregatedCall[]>(calls: Calls, options: AggregatedOptions<Results<Calls>>): void {
    if (this.#counter > 0) throw new Error("Can't send new requests because there are previous running.");
    const results: AggregatedResult<MethodName>[] = [];
    const failed: number[] = [];
    const report = () => {
      const handler = failed.length > 0 ? options.failure : options.success;
      // the results have the order of the calls
      handler?.call(options.scope ?? this, results as Results<Calls>, failed);
    };
    this.#counter = calls.length;
    if (calls.length === 0) setTimeout(report, 1);
    calls.forEach(({ apiFnName, params }, index) => {
      const finish = () => {
        if (--this.#counter === 0) report();
      };
      const fail = (error: CallErrors | null, info: CallInfo<MethodName>) => {
        results[index] = { result: null, error, options: info };
        failed.push(index);
      };
      this.#callMethod<MethodName>(apiFnName, params ?? {}, {
        success: (result, info) => {
          results[index] = { result, error: null, options: info };
        },
        failure: fail,
        callback: finish,
        abort: (nothing, info) => {
          fail(nothing, info);
          finish();
        },
      });
    });
  }
}
