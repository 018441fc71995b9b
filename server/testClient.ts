/*
 * Gives the server's tests a bare client for JSON-RPC calls, uploads and downloads, and a way to
 * steer the server from outside the API. A login yields a token and a cookie: calls and uploads
 * send the token, plain fetches the cookie. An error in an answer is thrown with its code, so that
 * tests can match it.
 */
import type { MethodName, Params, Result } from '../app/web/webmail/api/catalogue/shape.ts';
import { PASSWORD } from './data/people.ts';
import type { RunningServer } from './start.ts';

/** The error that a call ended in. */
export class CallFailed extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly data: Record<string, unknown>,
  ) {
    super(message);
  }
}

/** A signed-in user for the server's own tests: plain requests, nothing of the client. */
export class TestClient {
  readonly #server: RunningServer;

  /**
   * Private, so that an instance comes only from a login that succeeded.
   */
  private constructor(
    server: RunningServer,
    readonly token: string,
    readonly cookie: string,
  ) {
    this.#server = server;
  }

  static async login(
    server: RunningServer,
    userName = 'anna.berg',
    password = PASSWORD,
    application: object = { vendor: 'Test', name: 'Test' },
  ): Promise<TestClient> {
    const params = { userName, password, application };
    const response = await post(server, { method: 'Session.login', params });
    const { result, error } = await response.json();
    if (error) throw new CallFailed(error.code, error.message, error.data);
    // Keeps the name=value part of the cookie and drops attributes such as Path, which a request
    // doesn't send back.
    return new TestClient(server, result.token, (response.headers.get('Set-Cookie') ?? '').split(';')[0]);
  }

  async call<M extends MethodName>(method: M, params: Params<M>): Promise<Result<M>> {
    const response = await post(this.#server, { method, params }, { 'X-Token': this.token });
    const { result, error } = await response.json();
    if (error) throw new CallFailed(error.code, error.message, error.data);
    return result;
  }

  /** Sends a file as the client does; `name` is sent unchanged. */
  async upload(
    way: 'attachment-upload' | 'image-upload',
    name: string,
    type: string,
    body: Uint8Array,
  ): Promise<Uploaded> {
    const headers = { 'Content-Type': type, 'Content-Description': name, 'X-Token': this.token };
    const init = { method: 'POST', headers, body: new Uint8Array(body) };
    const { result, error } = await (await fetch(`${this.#server.origin}/webmail/api/jsonrpc/${way}`, init)).json();
    if (error) throw new CallFailed(error.code, error.message, error.data);
    return result;
  }

  fetch(path: string, init: RequestInit = {}): Promise<Response> {
    // Redirects are handed back, not followed, unless init says otherwise. The headers come after
    // the spread of init, whose own headers would else replace the cookie. Pass them as a plain
    // object: spreading a Headers instance adds nothing.
    return fetch(this.#server.origin + path, {
      redirect: 'manual',
      ...init,
      headers: { Cookie: this.cookie, ...init.headers },
    });
  }
}

export interface Uploaded {
  fileUpload: { id: string; name: string; contentType: string; length: number };
}

/**
 * An object gets the JSON-RPC envelope, in which its own members win because they are spread last.
 * A string goes out unchanged, so a test can send a malformed body. Errors stay in the answer for
 * the caller to read.
 */
export function post(
  server: RunningServer,
  body: object | string,
  headers: Record<string, string> = {},
): Promise<Response> {
  return fetch(`${server.origin}/webmail/api/jsonrpc/`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: typeof body === 'string' ? body : JSON.stringify({ jsonrpc: '2.0', id: 1, ...body }),
  });
}

/** A command of the side interface. */
// biome-ignore lint/suspicious/noExplicitAny: each command answers something else, and a wrong guess fails its test
export async function side({ origin }: { origin: string }, command: string, body: object = {}): Promise<any> {
  const response = await fetch(`${origin}/test/${command}`, {
    method: 'POST',
    headers: { 'X-Test': '1' },
    body: JSON.stringify(body),
  });
  const answer = await response.json();
  // Here the HTTP status decides, while calls look for an error in the body.
  if (!response.ok) throw new Error(JSON.stringify(answer.error));
  return answer;
}
