import type { MethodName, Params, Result } from '../catalogue/shape.ts';
import type { HttpAnswer, HttpClient, HttpRequest } from './http.ts';
import type { CallError, JsonRpcRequest } from './types.ts';

/**
 * Replaces the server in tests. Methods with an answer set by `on` are answered at once, all others wait in `requests`
 * until the test answers them.
 */
export class FakeServer implements HttpClient {
  readonly requests: FakeRequest[] = [];
  readonly #answers = new Map<string, (params: never) => unknown>();

  /** Answers every call of a method; a thrown `CallError` becomes the error of the answer. */
  on<M extends MethodName>(method: M, answer: (params: Params<M>) => Result<M>): this {
    this.#answers.set(method, answer);
    return this;
  }

  get last(): FakeRequest {
    const request = this.requests.at(-1);
    if (!request) throw new Error('No request was sent.');
    return request;
  }

  /** The methods called so far, in their order. */
  get methods(): string[] {
    return this.requests.map((request) => request.method);
  }

  send(request: HttpRequest, done: (answer: HttpAnswer) => void): () => void {
    const sent = new FakeRequest(request, done);
    this.requests.push(sent);
    const answer = this.#answers.get(sent.method);
    if (answer) queueMicrotask(() => sent.answerWith(answer));
    return () => sent.end({ status: -1 });
  }
}

export class FakeRequest {
  /** What was sent, as it was at that moment. */
  readonly call: Partial<JsonRpcRequest>;
  readonly headers: Record<string, string>;
  readonly method: string;
  isOver = false;

  readonly #done: (answer: HttpAnswer) => void;

  constructor(
    readonly request: HttpRequest,
    done: (answer: HttpAnswer) => void,
  ) {
    this.#done = done;
    this.call = typeof request.body === 'string' ? JSON.parse(request.body) : {};
    this.headers = { ...request.headers };
    this.method = this.call.method ?? 'upload';
  }

  answer(result: unknown): void {
    this.#send({ jsonrpc: '2.0', id: this.call.id, result });
  }

  fail(code: number, message = 'Failed.'): void {
    const data = { messageParameters: { positionalParameters: [], plurality: 1 } };
    this.#send({ jsonrpc: '2.0', id: this.call.id, error: { code, message, data } });
  }

  /** Ends the request with an answer of any kind; what isn't given is as the server would send it. */
  end({ headers, ...answer }: Partial<HttpAnswer> & { headers?: Record<string, string> } = {}): void {
    if (this.isOver) return;
    this.isOver = true;
    const all = new Headers({ 'Content-Type': 'application/json-rpc', Server: 'Quorvel', ...headers });
    this.#done({
      status: 200,
      statusText: '',
      responseText: '',
      getResponseHeader: (name) => all.get(name),
      ...answer,
    });
  }

  answerWith(answer: (params: never) => unknown): void {
    try {
      this.answer(answer(this.call.params as never)); // each answer takes the parameters of its own method
    } catch (error) {
      const { code = -32603, message } = error as CallError;
      this.fail(code, message);
    }
  }

  #send(answer: object): void {
    this.end({ responseText: JSON.stringify(answer) });
  }
}
