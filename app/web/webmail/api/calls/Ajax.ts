import { ErrorCodeQuotaReached, ErrorCodeSessionExpired } from '../catalogue/consts.ts';
import type * as api from '../catalogue/types.ts';
import { isApiAnswer, localError, readAnswer } from './answers.ts';
import { CallResponse, errorsOf, isRecord } from './CallResponse.ts';
import { type ApiHooks, guarded } from './hooks.ts';
import type { HttpAnswer, HttpClient } from './http.ts';
import { KeptRequests } from './KeptRequests.ts';
import { isExpectedLoss, OwnWrites } from './OwnWrites.ts';
import type { RequestInFlight, RequestOptions } from './RequestInFlight.ts';
import { ServerClock } from './ServerClock.ts';
import type { SessionToken } from './SessionToken.ts';
import type { Answer, CallError, CallErrors, Quiet } from './types.ts';

/** What the transport works with. The HTTP client may be replaced at any time. */
export interface Connection {
  http: HttpClient;
  readonly token: SessionToken;
  readonly hooks: ApiHooks;
}

/** Carries every request over HTTP and ends each in exactly one outcome: success, failure or abort. */
export class Ajax {
  /** Set while the user has logged out: only a new login goes out. */
  loggedOut = false;
  /** The server no longer knows the session: calls fail without being sent. */
  isSessionExpired = false;
  /** Set where there are several servers. True takes a request over, to send it anew or to end it. */
  route?: (request: RequestInFlight) => boolean;

  readonly serverClock = new ServerClock();

  #requestCounter = 1;
  /** The session of this window. The cookie is shared by all windows, and may belong to another user by now. */
  #ownToken?: string;
  readonly #ownWrites = new OwnWrites();
  readonly #kept = new KeptRequests((request) => this.endAborted(request));
  readonly #parts: Connection;

  constructor(parts: Connection) {
    this.#parts = parts;
  }

  request(options: RequestOptions): RequestInFlight {
    const { hooks } = this.#parts;
    if (options.jsonData?.method === 'Session.logout') hooks.events.fire('beforelogout');
    const request: RequestInFlight = { options, aborted: false };
    if (this.#isRefused(options)) {
      // asynchronously, so that the caller holds the request before it ends
      const timer = setTimeout(() => this.#refuse(request), 1);
      request.cancel = () => {
        clearTimeout(timer);
        this.endAborted(request);
      };
      return request;
    }
    this.buildRequestCfg(request);
    if (this.isSessionExpired && this.#waitsForLogin(options)) this.#kept.add(request);
    else this.sendRequest(request);
    return request;
  }

  abort(request: RequestInFlight | undefined): void {
    request?.cancel?.();
  }

  /** What the cookie holds. */
  getToken(): string | undefined {
    return this.#parts.token.get();
  }

  /** The token of this window's calls: the cookie may belong to another user by now. */
  getOwnToken(): string | undefined {
    return this.#ownToken ?? this.getToken();
  }

  /** This window has signed in, whatever the cookie held before. */
  setToken(token: string): void {
    this.#parts.token.set(token);
    this.#ownToken = token;
  }

  /** The token in the cookie is that of a new session of the same user: calls go out again. */
  sessionRenewed(): void {
    this.isSessionExpired = false;
    this.#kept.close();
    this.#ownToken = this.getToken();
  }

  /**
   * After a new login: sends the requests again that met the end of the session, in their order. Ends when all of them
   * have been answered.
   */
  async resendKeptRequests(): Promise<void> {
    this.sessionRenewed();
    const kept = this.#kept.takeAll();
    const answers = kept.map(
      (request) =>
        new Promise<void>((resolve) => {
          const before = request.ended; // it has been sent again before
          request.ended = () => {
            before?.();
            resolve();
          };
        }),
    );
    for (const request of kept) {
      const method = request.options.jsonData?.method;
      // the change feed asks anew; a second answer would bring every change twice
      if (method === 'Changes.get' || method === 'Changes.getSyncKey') this.endAborted(request);
      else this.sendRequest(request);
    }
    await Promise.all(answers);
  }

  /** Gives up the requests that met the end of the session, because the window leaves. */
  abandonKeptRequests(): void {
    for (const request of this.#kept.takeAll()) this.endAborted(request);
  }

  buildRequestCfg(request: RequestInFlight): void {
    const { jsonData } = request.options;
    if (!jsonData) return;
    if (jsonData.method === 'Session.logout') this.loggedOut = true;
    if (jsonData.id) jsonData.id = this.#requestCounter++;
    request.justChanged = this.#ownWrites.check(jsonData);
  }

  sendRequest(request: RequestInFlight): void {
    if (this.route?.(request)) return;
    const { options } = request;
    const token = options.asksWhoIsSignedIn ? this.getToken() : (this.#ownToken ??= this.getToken());
    if (token) options.headers['X-Token'] = token;
    else delete options.headers['X-Token'];

    let isOver = false;
    const sentAt = Date.now();
    const done = (answer: HttpAnswer) => {
      if (isOver) return;
      isOver = true;
      request.cancel = undefined;
      request.aborted = answer.status === -1;
      const isTransferred = (answer.status >= 200 && answer.status < 300) || answer.status === 304;
      const response = new CallResponse(answer, request);
      const isOwnServers = isApiAnswer(response) && !request.isForOtherServer;
      if (isOwnServers) this.serverClock.learn(response.getResponseHeader('Date'), sentAt);
      this.requestCallback(request, isTransferred, response);
    };
    try {
      const { url, headers, timeout, rawData, keepalive, onProgress } = options;
      const body = rawData ?? JSON.stringify(options.jsonData);
      const sent = { url, method: 'POST', headers, body, timeout, keepalive, onProgress };
      const abort = this.#parts.http.send(sent, done);
      if (!isOver) request.cancel = abort;
    } catch (error) {
      this.#parts.hooks.reportError(error);
      setTimeout(() => done(localAnswer(0, '')), 1);
    }
  }

  requestCallback(request: RequestInFlight, isTransferred: boolean, response: CallResponse): void {
    const { hooks } = this.#parts;
    const method = request.options.jsonData?.method;
    if (request.aborted) {
      if (method === 'Session.logout') this.loggedOut = false;
      this.endAborted(request, response);
      return;
    }
    response.decoded = readAnswer(request.options, response, isTransferred, hooks);
    if (method === 'Session.login') this.loggedOut = false;
    if (method === 'Session.logout') this.#finishLogout(request, response);
    else if (this.loggedOut) {
      this.endAborted(request);
      return;
    }

    const isAboutSession = method === 'Session.login' || request.options.asksWhoIsSignedIn;
    if (response.hasErrors(ErrorCodeSessionExpired) && !isAboutSession) {
      if (this.#ownToken !== request.options.headers['X-Token']) {
        // it left before the new login and was only answered after it
        this.sendRequest(request);
        return;
      }
      if (request.isForOtherServer) response.stopErrorProcessing();
      else {
        this.isSessionExpired = true;
        if (this.#isTakenOver(request, response)) return;
      }
    }
    if (response.status === 0) hooks.events.fire('unanswered', method);
    if (response.hasErrors(ErrorCodeQuotaReached)) hooks.events.fire('quotareached');
    if (request.justChanged && isExpectedLoss(request.justChanged, response.decoded)) response.stopErrorProcessing();
    if (method && !response.hasErrors()) this.#learnFrom(method, response.decoded);
    this.deliver(request, isTransferred, response);
  }

  #isRefused(options: RequestOptions): boolean {
    if (options.signal?.aborted) return true;
    if (options.jsonData?.method === 'Session.login') return false;
    if (this.loggedOut) return true;
    const isCall = options.jsonData !== undefined && !options.asksWhoIsSignedIn;
    return this.isSessionExpired && isCall && !this.#waitsForLogin(options);
  }

  #waitsForLogin({ asksWhoIsSignedIn, jsonData }: RequestOptions): boolean {
    // the change feed waits by itself, and a logout must not wait for a login
    if (!jsonData || asksWhoIsSignedIn || /^Changes\.|^Session\.log/.test(jsonData.method)) return false;
    return this.#kept.isOpen;
  }

  #refuse(request: RequestInFlight): void {
    request.cancel = undefined;
    if (this.loggedOut || request.options.signal?.aborted) {
      this.endAborted(request);
      return;
    }
    const { hooks } = this.#parts;
    const response = new CallResponse(localAnswer(200, 'OK'), request);
    const text = hooks.translate('Session expired', 'common');
    response.decoded = localError(request.options, ErrorCodeSessionExpired, text);
    // the dialog for the new login has told the user
    response.stopErrorProcessing();
    this.deliver(request, true, response);
  }

  /**
   * The logout has succeeded if the server ended the session, or there was none. After any other answer the client goes
   * on.
   */
  #finishLogout(request: RequestInFlight, response: CallResponse): void {
    const { hooks } = this.#parts;
    const error = response.decoded?.error;
    if (error?.code === ErrorCodeSessionExpired) {
      response.decoded = { jsonrpc: '2.0', id: request.options.jsonData?.id, result: {} };
    } else if (errorsOf(response.decoded)) {
      this.loggedOut = false;
      return;
    }
    guarded(hooks, () => hooks.sessionExpired?.(true, response, request.options));
  }

  #isTakenOver(request: RequestInFlight, response: CallResponse): boolean {
    const { hooks } = this.#parts;
    let isTaken = false;
    // kept before the hook runs: it may send everything again at once
    this.#kept.add(request);
    guarded(hooks, () => {
      isTaken = hooks.sessionExpired?.(false, response, request.options) ?? false;
    });
    if (isTaken && this.isSessionExpired) this.#kept.open();
    return isTaken || !this.#kept.remove(request);
  }

  #learnFrom(method: string, answer: Answer): void {
    if (method === 'Session.login') this.isSessionExpired = false;
    if (method === 'Changes.get' && isRecord(answer.result) && Array.isArray(answer.result.list)) {
      this.#ownWrites.filterChanges(answer.result.list as api.Change[]); // what this method answers
    }
    if (/^\w+\.(set|create)/.test(method)) this.#ownWrites.remember(answer.result);
  }

  /** Gives a request its outcome: the decoded answer of `response`. */
  deliver(request: RequestInFlight, isTransferred: boolean, response: CallResponse): void {
    this.#notifyOutcome(request, isTransferred, response);
    request.ended?.();
  }

  #notifyOutcome(request: RequestInFlight, isTransferred: boolean, response: CallResponse): void {
    const { options } = request;
    const { callback } = options;
    const answer = response.decoded ?? {};
    if (callback) {
      guarded(this.#parts.hooks, () => callback.call(options.scope, options, isTransferred, response));
      if (!response.isErrorProcessingStopped) this.#routeErrors(request, response);
      return;
    }
    if (errorsOf(answer)) this.#routeErrors(request, response);
    else this.#run(request, 'success', answer.result, response);
    this.#run(request, 'callback', answer, response);
  }

  #routeErrors(request: RequestInFlight, response: CallResponse): void {
    // read now: a data proxy takes the errors out that it has dealt with
    const errors = errorsOf(response.decoded);
    if (!errors) return;
    this.#run(request, 'failure', errors, response);
    const { hooks } = this.#parts;
    const shown = errorsToShow(errors, request.options.settings?.quiet);
    if (shown && !response.isErrorProcessingStopped) guarded(hooks, () => hooks.serverErrors(shown));
  }

  endAborted(request: RequestInFlight, response = new CallResponse(localAnswer(-1, ''), request)): void {
    request.cancel = undefined;
    request.aborted = true;
    const { callback, scope } = request.options;
    if (callback) guarded(this.#parts.hooks, () => callback.call(scope, request.options, false, response));
    else this.#run(request, 'abort', null, response);
    request.ended?.();
  }

  /** Runs a handler of the settings with its second argument, the options of the call. */
  #run(request: RequestInFlight, name: HandlerName, value: unknown, response: CallResponse): void {
    const { settings, jsonData } = request.options;
    // the maker of the settings has typed its handlers; here they are all alike
    const handler = settings?.[name] as ((value: unknown, info: unknown) => void) | undefined;
    if (typeof handler !== 'function') return;
    const info = { method: jsonData?.method, params: jsonData?.params, settings, response };
    guarded(this.#parts.hooks, () => handler.call(settings?.scope ?? globalThis, value, info));
  }
}

type HandlerName = 'success' | 'failure' | 'callback' | 'abort';

function errorsToShow(errors: CallErrors, quiet: Quiet = false): CallErrors | undefined {
  if (typeof quiet === 'boolean') return quiet ? undefined : errors;
  const isQuiet = typeof quiet === 'function' ? quiet : ({ code }: CallError) => !!code && quiet.includes(code);
  const isShown = (error: CallError) => !isQuiet(error);
  if (!Array.isArray(errors)) return isShown(errors) ? errors : undefined;
  return errors.some(isShown) ? errors.filter(isShown) : undefined;
}

function localAnswer(status: number, statusText: string): HttpAnswer {
  return { status, statusText, responseText: '', getResponseHeader: () => null };
}
