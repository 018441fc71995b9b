import type { MethodName, Params } from '../catalogue/shape.ts';
import type { PendingEntry } from '../socket/PendingEntry.ts';
import type { Ajax } from './Ajax.ts';
import { CallFailure } from './CallFailure.ts';
import { CallHandle } from './CallHandle.ts';
import type { Endpoints } from './endpoints.ts';
import { LIMITS } from './limits.ts';
import type {
  AnyHandlers,
  CallErrors,
  CallHandlers,
  CallOptions,
  CallOutcome,
  CallPromise,
  CallSettings,
} from './types.ts';

export interface ChatCalls {
  callMethod(method: string, params: object, settings: AnyHandlers): PendingEntry;
}

/** The one road by which the client calls the server: chat methods over their socket, all others over HTTP. */
export class CallApi {
  /** Comes with the code of the chat (`socket/chatSocket.ts`). */
  chat: ChatCalls | undefined;
  readonly #ajax: Ajax;
  readonly #endpoints: Endpoints;

  constructor(ajax: Ajax, endpoints: Endpoints) {
    this.#ajax = ajax;
    this.#endpoints = endpoints;
  }

  /**
   * The outcome comes twice: through the handlers of `settings` and through the promise, whose reactions run after all
   * handlers. The promise needn't be awaited: its rejection is never reported as unhandled.
   */
  callMethod<M extends MethodName>(method: M, params: Params<M>, settings?: CallSettings<M>): CallPromise<M> {
    const { signal } = settings ?? {};
    const { promise, handlers } = withPromise(method, params, settings);
    const request = this.callMethodWithoutPromise(method, params, handlers);
    const abort = () => {
      if (request instanceof CallHandle) request.abort();
    };
    if (signal) {
      signal.addEventListener('abort', abort, { once: true });
      const forget = () => signal.removeEventListener('abort', abort);
      promise.then(forget, forget);
    }
    // the kind of request follows from the method's name, which the type of the promise states
    return Object.assign(promise, { request, abort }) as CallPromise<M>;
  }

  callMethodWithoutPromise<M extends MethodName>(
    method: M,
    params: Params<M>,
    settings: CallSettings<M> = {},
  ): CallHandle | PendingEntry {
    const handlers = namedHandlers(settings);
    if (method.startsWith('im.')) {
      if (!this.chat) throw new Error('The chat has no socket yet.');
      return this.chat.callMethod(method, params, handlers);
    }
    const request = this.#ajax.request({
      url: this.#endpoints.API_PATH,
      timeout: settings.timeout || LIMITS.REQUEST_TIMEOUT,
      headers: { Accept: 'application/json-rpc', 'Content-Type': 'application/json' },
      jsonData: { jsonrpc: '2.0', id: 1, method, params },
      settings: handlers,
      signal: settings.signal,
      asksWhoIsSignedIn: settings.asksWhoIsSignedIn,
      keepalive: settings.keepalive,
    });
    return new CallHandle(this.#ajax, request);
  }
}

/** A copy, because one record of settings may serve several calls at a time. The caller's own members stay in it. */
function namedHandlers(settings: AnyHandlers): AnyHandlers {
  const { onSuccess, onError, ...handlers } = settings;
  if (onSuccess) handlers.success = onSuccess;
  if (onError) handlers.failure = onError;
  return handlers;
}

/** The promise settles from within the handlers, so it stays pending if the handlers of a chat call are replaced. */
function withPromise<M extends MethodName>(method: M, params: Params<M>, settings: CallSettings<M> = {}) {
  const { success, failure, abort, ...others } = namedHandlers(settings);
  let handlers: AnyHandlers = {};
  const promise = new Promise<CallOutcome<M>>((resolve, reject) => {
    const fail = (errors: CallErrors | null, info: Info, aborted: boolean) =>
      reject(new CallFailure(method, errors, aborted, params, info.response, info.settings ?? {}));
    const wrappers: CallHandlers<unknown, Info> = {
      success(result, info) {
        // the catalogue has the method's result type
        resolve({ result, params, response: info.response, settings: info.settings } as CallOutcome<M>);
        if (typeof success === 'function') success.call(this, result, info);
      },
      failure(errors, info) {
        fail(errors, info, false);
        if (typeof failure === 'function') failure.call(this, errors, info);
      },
      abort(nothing, info) {
        fail(null, info, true);
        if (typeof abort === 'function') abort.call(this, nothing, info);
      },
    };
    handlers = { ...others, ...wrappers } as AnyHandlers; // both transports give at least an empty record
  });
  promise.catch(() => {});
  return { promise, handlers };
}

/** What both transports give as second argument. Chat calls have no response, and a closed socket gives nothing. */
type Info = Partial<Pick<CallOptions, 'response' | 'settings'>>;
