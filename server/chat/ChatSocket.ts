import type { WebSocket } from 'ws';
import type { MethodName, Result } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from '../world/account.ts';
import type { Session } from '../world/session.ts';

type Subscribe = Extract<MethodName, `im.subscribe${string}`>;

/** The socket over which a call came, and the call's id: a subscription keeps answering under it. */
export interface ChatLine {
  socket: ChatSocket;
  id: unknown;
}

// not among an account's data: sockets outlive a reset
const sockets = new WeakMap<Account, Set<ChatSocket>>();

/** The open sockets on which the user has signed on. */
export function socketsOf(account: Account): Set<ChatSocket> {
  const known = sockets.get(account) ?? new Set();
  sockets.set(account, known);
  return known;
}

/** One client's chat connection. */
export class ChatSocket {
  /** Present once the client has signed on. */
  session: Session | undefined;

  readonly #socket: WebSocket;
  /** The ids of the subscribing calls, by method and topic. */
  readonly #subscriptions = new Map<string, unknown>();

  constructor(socket: WebSocket) {
    this.#socket = socket;
  }

  /** `topic` distinguishes several subscriptions of one method, such as by their conversation. */
  subscribe(method: Subscribe, id: unknown, topic = ''): void {
    this.#subscriptions.set(`${method} ${topic}`, id);
  }

  unsubscribe(method: Subscribe, topic = ''): void {
    this.#subscriptions.delete(`${method} ${topic}`);
  }

  /** A further answer to a subscription, if the client has one. */
  push<M extends Subscribe>(method: M, result: Result<M>, topic = ''): void {
    const key = `${method} ${topic}`;
    if (this.#subscriptions.has(key)) this.send({ jsonrpc: '2.0', id: this.#subscriptions.get(key), result });
  }

  send(message: object): void {
    if (this.#socket.readyState === this.#socket.OPEN) this.#socket.send(JSON.stringify(message));
  }

  cut(): void {
    this.#socket.terminate();
  }
}
