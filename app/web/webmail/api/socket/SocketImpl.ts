import { Timer } from '../../../ui/timers.ts';
import { readEmptyValues } from '../calls/emptyValues.ts';
import { type ApiHooks, guarded } from '../calls/hooks.ts';
import { LIMITS } from '../calls/limits.ts';
import type { Answer, AnyHandlers, JsonRpcRequest } from '../calls/types.ts';
import type { PendingEntry } from './PendingEntry.ts';

const RECONNECT_INTERVAL = 5000;
/** Many gateways close a line after a minute without a word. */
const LONGEST_SILENCE = 45_000;
/** The ready state of a socket that can send. */
const OPEN = 1;

export interface SocketParts {
  hooks: ApiHooks;
  /** Opens a socket to the server's chat. */
  openSocket(): WebSocket;
  isSessionExpired(): boolean;
}

/** The state of one socket, which ends with it. */
interface Session {
  socket?: WebSocket;
  /** Calls and subscriptions by their id. */
  entries: Map<number, PendingEntry>;
  /** Calls made before the socket was ready. */
  queue: JsonRpcRequest[];
  isReady: boolean;
  /** Asks something, whatever it is: who only reads would never learn that the line has died. */
  silence: Timer;
}

/**
 * Carries the calls of the chat over one socket. It opens with the first call and again 5 s after every close; signing
 * on to it is the business of `onConnect`, which runs before anything else is sent. A socket that leaves a call without
 * an answer for the time limit gives way to another at once: a firewall can drop its line without a word.
 */
export class SocketImpl {
  onConnect: (event: Event) => void = () => {};
  onDisconnect: (event: Event) => void = () => {};
  /** Runs before every attempt to connect. */
  onBeforeInit?: () => void;
  /** Gets every message, with "OUT: " or "IN: " before it and without the session's token. */
  updateLog?: (text: string) => void;

  #requestCounter = 1;
  #session?: Session;
  readonly #reconnectTimer = new Timer(() => this.#reconnect());
  readonly #parts: SocketParts;

  constructor(parts: SocketParts) {
    this.#parts = parts;
  }

  callMethod(method: string, params: object, settings: AnyHandlers = {}): PendingEntry {
    const session = this.#session ?? this.#open();
    const id = this.#requestCounter++;
    const jsonData: JsonRpcRequest = { jsonrpc: '2.0', id, method, params };
    const limit = setTimeout(() => this.#giveUp(session), LIMITS.REQUEST_TIMEOUT);
    const entry: PendingEntry = {
      id,
      jsonData,
      isSubscriptionCallback: method.includes('.subscribe'),
      limit,
      settings,
    };
    session.entries.set(id, entry);
    if (session.isReady && session.socket?.readyState === OPEN) this.#send(session.socket, jsonData);
    else session.queue.push(jsonData);
    return entry;
  }

  isReady(): boolean {
    return this.#session?.socket?.readyState === OPEN;
  }

  /** For a page that goes. */
  doDisconnect(): void {
    this.#session?.socket?.close();
  }

  #open(): Session {
    const { hooks, openSocket } = this.#parts;
    const silence = new Timer(() => this.callMethod('im.getPresence', { contacts: [] }, { failure: () => {} }));
    const session: Session = { entries: new Map(), queue: [], isReady: false, silence };
    this.#session = session;
    const { onBeforeInit } = this;
    if (onBeforeInit) guarded(hooks, onBeforeInit);
    try {
      const socket = openSocket();
      session.socket = socket;
      // later, so that other listeners of this event are ready when the first messages are sent
      socket.onopen = (event) => setTimeout(() => this.#begin(session, event), 1);
      socket.onmessage = ({ data }) => this.#receive(session, String(data));
      socket.onclose = (event) => this.#close(session, event);
    } catch (error) {
      hooks.reportError(error);
      setTimeout(() => this.#close(session, new Event('close')), 1);
    }
    return session;
  }

  #begin(session: Session, event: Event): void {
    const { socket } = session;
    if (this.#session !== session || socket?.readyState !== OPEN) return;
    session.isReady = true;
    guarded(this.#parts.hooks, () => this.onConnect(event));
    for (const request of session.queue.splice(0)) this.#send(socket, request);
  }

  #send(socket: WebSocket, request: JsonRpcRequest): void {
    this.#log('OUT', () => JSON.stringify(withoutToken(request)));
    socket.send(JSON.stringify(request));
  }

  #receive(session: Session, text: string): void {
    const { hooks } = this.#parts;
    let answer: Answer;
    try {
      answer = JSON.parse(text);
    } catch (error) {
      hooks.reportError(error);
      return;
    }
    session.silence.restart(LONGEST_SILENCE);
    const entry = session.entries.get(Number(answer?.id));
    if (!entry) {
      const waiting = [...session.entries.keys()].join(', ');
      console.warn(
        `WebSocket callback error: cannot find callback with ID ${answer?.id}, check callbacks in progress: ${waiting}`,
      );
      return;
    }
    this.#log('IN', () => text);
    clearTimeout(entry.limit);
    if (!entry.isSubscriptionCallback) session.entries.delete(entry.id);
    endSubscriptions(session, entry.jsonData);

    const { error, result } = readEmptyValues(answer, text, entry.jsonData.method);
    if (!error) this.#run(entry, 'success', result);
    else {
      const { method } = entry.jsonData;
      if (!entry.settings.failure && !entry.settings.callback) console.error(`Server error: ${error.message}`);
      this.#run(entry, 'failure', { ...error, method, requestData: withoutToken(entry.jsonData) });
    }
    this.#run(entry, 'callback', answer);
  }

  #log(direction: 'IN' | 'OUT', text: () => string): void {
    if (this.updateLog) guarded(this.#parts.hooks, () => this.updateLog?.(`${direction}: ${text()}`));
  }

  #giveUp(session: Session): void {
    const { socket } = session;
    if (socket) {
      // the browser would raise it only when the other end has agreed, or after a time of its own
      socket.onclose = socket.onmessage = null;
      socket.close();
    }
    this.#close(session, new Event('close'));
    this.#reconnect();
  }

  /** Ends everything that waits for this socket. Calls from now on, even by a handler here, go to the next socket. */
  #close(session: Session, event: Event): void {
    if (this.#session === session) this.#session = undefined;
    session.silence.cancel();
    for (const entry of session.entries.values()) clearTimeout(entry.limit);
    for (const entry of session.entries.values()) {
      this.#run(entry, 'failure', {}, {});
      this.#run(entry, 'callback', {}, {});
    }
    guarded(this.#parts.hooks, () => this.onDisconnect(event));
    if (!this.#session) this.#reconnectTimer.restart(RECONNECT_INTERVAL);
  }

  #reconnect(): void {
    if (this.#session) return;
    if (this.#parts.isSessionExpired()) this.#reconnectTimer.restart(RECONNECT_INTERVAL);
    else this.#open();
  }

  #run(entry: PendingEntry, name: 'success' | 'failure' | 'callback', value: unknown, info: object = entry): void {
    // the maker of the settings has typed its handlers; here they are all alike
    const handler = entry.settings[name] as ((value: unknown, info: unknown) => void) | undefined;
    if (typeof handler !== 'function') return;
    guarded(this.#parts.hooks, () => handler.call(entry.settings.scope ?? globalThis, value, info));
  }
}

/** The answer to "im.unsubscribeMessages" ends "im.subscribeMessages" of the same conversation. */
function endSubscriptions({ entries }: Session, { method, params }: JsonRpcRequest): void {
  if (!method.includes('.unsubscribe')) return;
  for (const { id, jsonData, limit } of entries.values()) {
    const isMeant = jsonData.method.replace('.subscribe', '.unsubscribe') === method;
    if (!isMeant || conversationOf(jsonData.params) !== conversationOf(params)) continue;
    clearTimeout(limit); // its own answer may come later, or never
    entries.delete(id);
  }
}

function conversationOf(params: { conversationId?: unknown }): unknown {
  return params.conversationId;
}

/** For logs and errors, which others may read. */
function withoutToken(request: JsonRpcRequest): JsonRpcRequest {
  return 'xtoken' in request.params ? { ...request, params: { ...request.params, xtoken: '***' } } : request;
}
