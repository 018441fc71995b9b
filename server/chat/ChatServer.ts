/*
 * Accepts WebSocket connections for the chat and runs the calls that come over them. A request
 * passes the checks of path, origin and refusal, then becomes a `ChatSocket` whose messages are
 * read, run and answered one by one. A socket may open without a session, but has to sign on with
 * a token before other methods work. The set of sockets per account decides when its user goes
 * offline.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { ErrorCodeMethodNotFound } from '../../app/web/webmail/api/catalogue/consts.ts';
import { ServerError } from '../api/errors.ts';
import { addressOf, cookiesOf, SESSION_COOKIE } from '../http/answer.ts';
import { failure, orderedError, type RpcRequest, readCall, runMethod, sessionExpired } from '../http/rpc.ts';
import type { Services } from '../http/services.ts';
import type { Fault } from '../side/faults.ts';
import { ChatSocket, socketsOf } from './ChatSocket.ts';
import { chatStateOf, setPresence } from './presence.ts';

const PATH = '/webmail/ws/im';
const LONGEST_MESSAGE = 1_000_000; // bytes

interface Connection {
  socket: ChatSocket;
  request: IncomingMessage;
  /**
   * Aborted when the socket closes, which ends whatever still waits or listens on its behalf.
   */
  closed: AbortSignal;
}

/** Carries the methods of `im` over sockets, with the same faults and the same log as other calls. */
export class ChatServer {
  readonly #services: Services;
  /**
   * With `noServer` it does not listen itself; the HTTP server's upgrade requests have to be
   * handed to `upgrade`.
   */
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE });

  constructor(services: Services) {
    this.#services = services;
  }

  /** Takes a request for a socket. */
  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    const { origin, host } = request.headers;
    // browsers let any page open a socket, and send the page's origin
    const isOwnPage = origin === undefined || origin.replace(/^https?:\/\//, '') === host;
    // The cookie serves only to find an account that refuses sockets. Without a session the
    // request still passes, since signing on comes later.
    const account = this.#services.world.sessions.withSecret(cookiesOf(request)[SESSION_COOKIE])?.account;
    if (addressOf(request).pathname !== PATH || !isOwnPage || (account && chatStateOf(account).isRefused)) {
      // An 'error' event without a listener would be thrown and could end the process, for
      // instance when the client is gone before the answer is written.
      stream.on('error', () => stream.destroy());
      stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
      return;
    }
    this.#server.handleUpgrade(request, stream, head, (socket) => this.#open(socket, request));
  }

  close(): void {
    // Closing the `ws` server leaves open sockets as they are, so they are ended first.
    for (const socket of this.#server.clients) socket.terminate();
    this.#server.close();
  }

  #open(webSocket: WebSocket, request: IncomingMessage): void {
    const closed = new AbortController();
    const connection = { socket: new ChatSocket(webSocket), request, closed: closed.signal };
    // Calls are not queued: one that is held back does not delay the next, so answers may come out
    // of order.
    webSocket.on('message', (data: Buffer) => void this.#serve(connection, data));
    webSocket.on('error', () => webSocket.terminate());
    webSocket.on('close', () => {
      closed.abort();
      this.#signOff(connection.socket);
    });
  }

  async #serve(connection: Connection, data: Buffer): Promise<void> {
    const started = performance.now();
    const { world, faults, log } = this.#services;
    const { socket, request } = connection;
    let call: RpcRequest;
    try {
      call = readCall(data);
    } catch (error) {
      // Without a readable call there is no id to answer under, and nothing to match a fault with
      // or to log.
      return socket.send(failure(null, error));
    }
    const { id, method, params } = call;
    // Before sign-on the user is taken from the token in the parameters, so that faults and the
    // log can name a user for `im.authenticate` too.
    const user = (socket.session ?? world.sessions.withToken(String(params.xtoken)))?.account.login;
    const fault = faults.take({ id, method, user, params });
    // These two faults end the call before it runs. A 'lost' one runs with all its effects, and
    // only its answer is missing.
    if (fault?.kind === 'never') return;
    if (fault?.kind === 'drop') return socket.cut();

    const answer = await this.#run(connection, call, fault).then(
      (result) => ({ jsonrpc: '2.0', id, result, error: undefined }),
      (error) => failure(id, error),
    );
    // The method has already run here, so a delay holds back the answer, not the effects.
    await faults.holdBack(fault);
    if (fault?.kind === 'lost') socket.cut();
    else socket.send(answer);
    const code = answer.error?.code ?? 0;
    log.add({ method, user, params, headers: request.headers, code, duration: performance.now() - started });
  }

  async #run(connection: Connection, call: RpcRequest, fault: Fault | undefined): Promise<unknown> {
    const { socket, closed } = connection;
    const { id, method, params } = call;
    if (fault?.kind === 'error') throw orderedError(fault);
    if (method === 'im.authenticate') return this.#signOn(connection, String(params.xtoken));
    // Comes before the check of the name: a socket that has not signed on gets the session error
    // for methods outside `im.` as well.
    if (!socket.session) throw sessionExpired();
    if (!method.startsWith('im.')) {
      throw new ServerError(ErrorCodeMethodNotFound, 'Class "%1" does not contain method "%2".', 'im', method);
    }
    // The socket and the call's id go along, as a subscription answers again later under that id.
    return (await runMethod(this.#services, socket.session, call, closed, undefined, { socket, id })).result;
  }

  #signOn({ socket, closed }: Connection, token: string): object {
    const session = this.#services.world.sessions.withToken(token);
    if (!session) throw sessionExpired();
    // Changing the user leaves the old account first. A new session of the same account keeps its
    // place, so its user does not go offline in between.
    if (socket.session?.account !== session.account) this.#signOff(socket);
    socket.session = session;
    socketsOf(session.account).add(socket);
    const endWithSession = () => {
      // The socket may have signed on with another session since; the end of the old one must not
      // cut it.
      if (socket.session === session) socket.cut();
    };
    session.ended.addEventListener('abort', endWithSession, { signal: closed });
    // Without a cookie the upgrade could not know the account, so the refusal is checked again
    // here.
    if (chatStateOf(session.account).isRefused) socket.cut();
    return {};
  }

  #signOff(socket: ChatSocket): void {
    const account = socket.session?.account;
    if (!account) return;
    socketsOf(account).delete(socket);
    // Counted after the removal: a user with two sockets stays as he is when the first closes, and
    // goes offline with the second.
    if (socketsOf(account).size === 0) setPresence(this.#services.world, account, 'offline');
  }
}
