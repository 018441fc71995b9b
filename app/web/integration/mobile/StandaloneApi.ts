/*
 * Sends JSON-RPC calls for a page that may run beside the web client or alone. The first call
 * finds out which login to use, and later calls share that answer until it is forgotten. Each
 * answer is turned into an outcome that holds either a result or a text for the user, so callers
 * check the message instead of catching errors.
 */
import { readEmptyValues } from '../../webmail/api/calls/emptyValues.ts';
import { type HttpAnswer, type HttpClient, pageHttp } from '../../webmail/api/calls/http.ts';
import type { Answer } from '../../webmail/api/calls/types.ts';
import { ErrorCodeSessionExpired } from '../../webmail/api/catalogue/consts.ts';
import type { MethodName, Params, Result } from '../../webmail/api/catalogue/shape.ts';
import { tr } from '../../webmail/locale/translate.ts';
import { tokenFromCookie } from '../../webmail/login/address.ts';

/** The result of a call, or the error message for the user. */
export type Outcome<T> = { result: T; message?: undefined } | { result?: undefined; message: string; isExpired?: true };

/** An error of the server, of a whole call or of one of its inputs. */
export interface ServerMessage {
  message?: string;
  messageParameters?: { positionalParameters?: readonly string[]; plurality?: number };
}

interface Login {
  jsonRpcUrl: string;
  xToken: string;
}

const TIMEOUT = 120_000;

/** Calls the server with the web client's login where there is one, else with that of the integration page. */
export class StandaloneApi {
  readonly #http: HttpClient;
  readonly #jar: { readonly cookie: string };
  /**
   * Holds the promise, not the finished login, so calls that start while the check is still
   * running wait for the same one.
   */
  #login: Promise<Login> | undefined;

  constructor(http = pageHttp, jar: { readonly cookie: string } = document) {
    this.#http = http;
    this.#jar = jar;
  }

  /**
   * An expired session drops the stored login but does not repeat the call; the caller gets the
   * message, and the next call checks anew.
   */
  async call<M extends MethodName>(method: M, params: Params<M>): Promise<Outcome<Result<M>>> {
    this.#login ??= this.#checkSession();
    const outcome = await this.#sendXhr(await this.#login, method, params);
    // the user may sign in anew in another window, and try again here
    if (outcome.message !== undefined && outcome.isExpired) this.forgetLogin();
    return outcome;
  }

  /** The next call asks again who is signed in. */
  forgetLogin(): void {
    this.#login = undefined;
  }

  /**
   * Tries the web client's token first and keeps it only if the server answers who is signed in.
   * Otherwise the integration address is used, with its own token or, where that cookie is
   * missing, the web client's. The request goes out through #sendXhr, because call would ask for
   * the very login that is being worked out here.
   */
  async #checkSession(): Promise<Login> {
    const own = { jsonRpcUrl: '/webmail/api/jsonrpc/', xToken: tokenFromCookie(this.#jar.cookie) ?? '' };
    if (own.xToken && (await this.#sendXhr(own, 'Session.whoAmI', {})).result) return own;
    const xToken = tokenFromCookie(this.#jar.cookie, 'TOKEN_QUORVEL_INTEGRATION') ?? own.xToken;
    return { jsonRpcUrl: '/integration/mobile/api/jsonrpc/', xToken };
  }

  #sendXhr<M extends MethodName>(login: Login, method: M, params: Params<M>): Promise<Outcome<Result<M>>> {
    const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method, params });
    const request = { url: login.jsonRpcUrl, method: 'POST', headers: { 'X-Token': login.xToken }, body };
    return new Promise((end) =>
      this.#http.send({ ...request, timeout: TIMEOUT }, (answer) => end(parseResponse(answer))),
    );
  }
}

/**
 * Missing parameters count as none and a missing plurality as 1. If the translation comes out
 * empty, a general text is returned, so the user never faces a blank message.
 */
export function translateMessage({ message = '', messageParameters = {} }: ServerMessage): string {
  const { plurality = 1, positionalParameters = [] } = messageParameters;
  const text = tr(message, 'serverMessage', { t_args: positionalParameters, t_pluralityBy: plurality });
  return text || tr('Unexpected response', 'common');
}

/**
 * The checks go from the outside in: status, then JSON, then content. A result wins over an error
 * in the same answer.
 */
function parseResponse<T>({ responseText, status }: HttpAnswer): Outcome<T> {
  if (status !== 200) return { message: tr('Server is not responding', 'common') };
  let answer: Answer<T> | null;
  try {
    answer = JSON.parse(responseText);
  } catch (failure) {
    const why = failure instanceof Error ? failure.message : '';
    return { message: `${tr('Unable to parse the JSON returned by the server.', 'serverMessage')}\n${why}` };
  }
  // The text null is valid JSON, so it passes the parser and has to be replaced by an empty object
  // before the fields are read.
  const { error, result } = readEmptyValues(answer ?? {}, responseText);
  if (result) return { result };
  // Kept apart from other errors because isExpired is what makes call forget the login.
  if (error?.code === ErrorCodeSessionExpired) return { message: tr('Session expired', 'common'), isExpired: true };
  return { message: translateMessage({ message: error?.message, messageParameters: error?.data?.messageParameters }) };
}
