import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';

/** What Chromium sends is trusted to have the form that its protocol describes. */
// biome-ignore lint/suspicious/noExplicitAny: the protocol has hundreds of record types, of which a few fields are read
export type Fields = Record<string, any>;

interface Waiting {
  sessionId: string | undefined;
  resolve(result: Fields): void;
  reject(error: Error): void;
}

/** Chromium's remote-control protocol over a pair of pipes: JSON messages, each ended by a zero byte. */
export class DevToolsPipe extends EventEmitter<{ event: [method: string, params: Fields, sessionId?: string] }> {
  readonly #output: Writable;
  readonly #waiting = new Map<number, Waiting>();
  #unfinished = '';
  #lastId = 0;
  #isClosed = false;

  constructor(output: Writable, input: Readable) {
    super();
    this.#output = output;
    input.setEncoding('utf8').on('data', (text: string) => this.#read(text));
    input.on('close', () => this.#close());
    for (const stream of [input, output]) stream.on('error', () => this.#close());
  }

  /** Without a session the command goes to the browser itself. */
  send(method: string, params: object = {}, sessionId?: string): Promise<Fields> {
    if (this.#isClosed) return Promise.reject(new Error('The browser has ended.'));
    const id = ++this.#lastId;
    this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => this.#waiting.set(id, { sessionId, resolve, reject }));
  }

  /** For commands that fail only when the window or the browser has been closed meanwhile. */
  trySend(method: string, params: object = {}, sessionId?: string): Promise<Fields | undefined> {
    return this.send(method, params, sessionId).catch(() => undefined);
  }

  #read(text: string): void {
    const messages = (this.#unfinished + text).split('\0');
    this.#unfinished = messages.pop() ?? '';
    for (const message of messages) {
      const { id, error, result, method, params, sessionId } = JSON.parse(message);
      if (method === 'Target.detachedFromTarget') this.#fail((one) => one.sessionId === params.sessionId);
      if (method) this.emit('event', method, params, sessionId);
      const waiting = this.#waiting.get(id);
      this.#waiting.delete(id);
      if (error) waiting?.reject(new Error(error.message));
      else waiting?.resolve(result);
    }
  }

  #close(): void {
    this.#isClosed = true;
    this.#fail(() => true);
  }

  #fail(isConcerned: (waiting: Waiting) => boolean): void {
    for (const [id, waiting] of this.#waiting) {
      if (!isConcerned(waiting)) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error('The page has gone.'));
    }
  }
}
