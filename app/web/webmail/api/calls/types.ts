import type { MethodName, Params, Result } from '../catalogue/shape.ts';
import type * as api from '../catalogue/types.ts';
import type { PendingEntry } from '../socket/PendingEntry.ts';
import type { CallHandle } from './CallHandle.ts';
import type { CallResponse } from './CallResponse.ts';

/** What every call takes beside its parameters. All of it is optional: a call can simply be awaited. */
export interface CallSettings<M extends MethodName = MethodName> extends CallHandlers<Result<M>, CallInfo<M>> {
  /** Ends the call when its caller no longer needs it. Chat calls can't be ended. */
  signal?: AbortSignal;
  /** The list of folders is made of the answer, so the call can't wait for that list. */
  precedesFolderList?: boolean;
  /**
   * For the call that finds out who is signed in: it is sent in an expired session too, and doesn't wait for the new
   * login when it is refused.
   */
  asksWhoIsSignedIn?: boolean;
  /** The request leaves even if the page ends meanwhile, unless it is too big for that. */
  keepalive?: boolean;
}

export type Quiet = boolean | readonly number[] | ((error: CallError) => boolean);

export interface CallHandlers<R, I> {
  success?(result: R, info: I): void;
  /**
   * Gets one error when the call failed as a whole, else the list of the items that failed; the good ones are then in
   * `info.response.decoded`. The last place from which the central error display can be stopped.
   */
  failure?(errors: CallErrors, info: I): void;
  /** Runs after `success` or `failure`. */
  callback?(answer: Answer<R>, info: I): void;
  /** Runs in place of the others when the call was aborted, or when the user had logged out. */
  abort?(nothing: null, info: I): void;
  /** Keeps errors from the central error display: all of them, those with the listed codes, or those that it says. */
  quiet?: Quiet;
  /** `this` of the handlers. */
  scope?: object;
  /** Milliseconds; without it, or with 0, two minutes. */
  timeout?: number;
  /** Second name of `success`, which it replaces. */
  onSuccess?(result: R, info: I): void;
  /** Second name of `failure`, which it replaces. */
  onError?(errors: CallErrors, info: I): void;
}

/** Handlers of any call, for code that hands them on. */
export type AnyHandlers = CallHandlers<unknown, unknown>;

/** Methods of the chat, which travel over a socket of their own. */
export type ChatMethod = Extract<MethodName, `im.${string}`>;

/** The second argument of the handlers. */
export type CallInfo<M extends MethodName> = [M] extends [ChatMethod] ? PendingEntry : CallOptions<M>;

export interface CallOptions<M extends MethodName = MethodName> {
  method: M;
  params: Params<M>;
  settings: CallSettings<M>;
  response: CallResponse;
}

/** What the promise of a call gives, also when it rejects (as a `CallFailure`). */
export interface CallOutcome<M extends MethodName = MethodName> {
  result: Result<M>;
  params: Params<M>;
  /** Chat calls have none. */
  response: [M] extends [ChatMethod] ? undefined : CallResponse;
  settings: CallSettings<M>;
}

export interface CallPromise<M extends MethodName = MethodName> extends Promise<CallOutcome<M>> {
  readonly request: [M] extends [ChatMethod] ? PendingEntry : CallHandle;
  abort(): void;
}

export type CallMethod = <M extends MethodName>(
  method: M,
  params: Params<M>,
  settings?: CallSettings<M>,
) => CallPromise<M>;

export interface JsonRpcRequest {
  jsonrpc: '2.0';
  id: number;
  method: string;
  params: object;
}

export interface Answer<R = unknown> {
  jsonrpc?: string;
  id?: number | string;
  result?: R;
  error?: CallError;
}

/** The error of a call that failed as a whole. */
export interface CallError {
  code?: number;
  message?: string;
  inputIndex?: number;
  data?: { messageParameters?: api.Error['messageParameters']; logoutURL?: string };
}

export type CallErrors = CallError | api.Error[];
