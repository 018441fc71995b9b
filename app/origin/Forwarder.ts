import {
  type ClientRequest,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type OutgoingHttpHeaders,
  request,
  type ServerResponse,
} from 'node:http';
import { type Duplex, pipeline } from 'node:stream';
import { OWN_ORIGIN } from '../pages.ts';
import { needsSandbox, SANDBOX_POLICY } from '../platform/contentPolicy.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import { type CertificateCheck, ServerAgent } from './ServerAgent.ts';

/** These concern one connection, not the message. */
const HOP_HEADERS = [
  'connection',
  'keep-alive',
  'proxy-authenticate',
  'proxy-authorization',
  'te',
  'trailer',
  'upgrade',
];
/** With these the server would decide about the shell's origin. */
const ORIGIN_HEADERS =
  /^(?:strict-transport-security|alt-svc|clear-site-data|service-worker-allowed|www-authenticate|access-control-.*)$/;

/**
 * An answer that browsers reject as a network failure. Simply closing the connection won't do: Chromium then sends the
 * request again, and a mail whose answer was lost would go out twice.
 */
const NETWORK_FAILURE =
  'HTTP/1.1 502 Bad Gateway\r\nContent-Length: 1\r\nContent-Length: 2\r\nConnection: close\r\n\r\n';

/** Streams requests and sockets to the configured server. It sets no time limit of its own and never repeats a request. */
export class Forwarder {
  readonly #guardCookie: string;
  readonly #check: CertificateCheck;
  #agent: ServerAgent | undefined;

  /** `guardCookie` is the name of the cookie that must never leave this machine. */
  constructor(guardCookie: string, check: CertificateCheck) {
    this.#guardCookie = guardCookie;
    this.#check = check;
  }

  get server(): URL | undefined {
    return this.#agent?.server;
  }

  setServer(server: URL | undefined): void {
    if (server?.origin === this.server?.origin) return;
    this.#agent?.destroy();
    this.#agent = server && new ServerAgent(server, this.#check);
  }

  forward(incoming: IncomingMessage, response: ServerResponse): void {
    const agent = this.#agent;
    if (!agent) {
      fail(incoming, response);
      return;
    }
    const outgoing = this.#request(agent, incoming);
    outgoing.on('error', () => fail(incoming, response));
    outgoing.on('response', (answer) => {
      const { statusCode = 502 } = answer;
      if (statusCode >= 400 && isForWindow(incoming)) {
        answer.resume();
        showText(response, tr('The file could not be opened.', 'desktop'));
        return;
      }
      try {
        response.writeHead(statusCode, this.#answerHeaders(answer.headers, agent.server));
      } catch (error) {
        outgoing.destroy(new Error('The answer is no valid HTTP.', { cause: error }));
        return;
      }
      answer.pipe(response);
      answer.on('error', () => {
        response.flushHeaders(); // from the first byte on, Chromium repeats nothing
        response.socket?.destroySoon();
      });
    });
    response.on('close', () => response.writableFinished || outgoing.destroy());
    incoming.pipe(outgoing);
  }

  forwardSocket(incoming: IncomingMessage, stream: Duplex, head: Buffer): void {
    const agent = this.#agent;
    if (!agent) {
      stream.destroy();
      return;
    }
    const outgoing = this.#request(agent, incoming, { connection: 'Upgrade', upgrade: incoming.headers.upgrade });
    outgoing.on('error', () => stream.destroy());
    outgoing.on('response', () => stream.destroy());
    outgoing.on('upgrade', ({ headers }, socket, serverHead) => {
      const kept = Object.entries(headers).filter(([name]) => /^(?:connection|upgrade|sec-websocket-.*)$/.test(name));
      const lines = kept.map(([name, value]) => `${name}: ${value}\r\n`);
      stream.write(`HTTP/1.1 101 Switching Protocols\r\n${lines.join('')}\r\n`);
      stream.write(serverHead);
      socket.setTimeout(0).write(head);
      pipeline(stream, socket, stream, () => socket.destroy());
    });
    stream.on('close', () => outgoing.destroy());
    outgoing.end();
  }

  #request(agent: ServerAgent, incoming: IncomingMessage, added: OutgoingHttpHeaders = {}): ClientRequest {
    const { host, origin } = agent.server;
    const { cookie = '', referer, ...given } = without(incoming.headers, HOP_HEADERS);
    const cookies = cookie.split(/;\s*/).filter((one) => one && !this.#isGuard(one));
    const headers = {
      ...given,
      host,
      ...(given.origin && { origin }),
      ...(referer && { referer: `${origin}/webmail/` }),
      ...(cookies.length > 0 && { cookie: cookies.join('; ') }),
      ...added,
    };
    return request({ agent, method: incoming.method, path: incoming.url, headers });
  }

  /** The answer gets the shell's origin, so it must never run as a page there, whatever the server's headers say. */
  #answerHeaders(given: IncomingHttpHeaders, server: URL): OutgoingHttpHeaders {
    const unwanted = Object.keys(given).filter((name) => ORIGIN_HEADERS.test(name));
    const headers: OutgoingHttpHeaders = without(given, [...HOP_HEADERS, 'transfer-encoding', ...unwanted]);
    headers['x-content-type-options'] = 'nosniff';
    if (needsSandbox(given['content-type'] ?? '')) headers['content-security-policy'] = SANDBOX_POLICY;
    if (given.location && URL.canParse(given.location)) {
      const { hash, origin, pathname, search } = new URL(given.location);
      if (origin === server.origin) headers.location = OWN_ORIGIN + pathname + search + hash;
    }
    headers['set-cookie'] = (given['set-cookie'] ?? [])
      .filter((cookie) => !this.#isGuard(cookie))
      .map((cookie) => cookie.replace(/;\s*domain\s*=[^;]*/gi, ''));
    return headers;
  }

  #isGuard(cookie: string): boolean {
    return cookie.split('=')[0].trim() === this.#guardCookie;
  }
}

function without(headers: IncomingHttpHeaders, names: readonly string[]): IncomingHttpHeaders {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !names.includes(name)));
}

function fail(incoming: IncomingMessage, response: ServerResponse): void {
  if (response.headersSent) {
    // a server that refuses an upload answers and closes the connection; that answer is passed on
    incoming.resume();
    return;
  }
  const answer = () => {
    if (isForWindow(incoming)) showText(response, tr('Unable to connect to server.', 'offline'));
    else response.socket?.end(NETWORK_FAILURE);
  };
  // Chromium reads no answer before it has sent the whole request
  if (incoming.complete) answer();
  else incoming.on('end', answer).resume();
}

/** A window that shows a file; the client's own pages don't come from the server. */
const isForWindow = ({ headers }: IncomingMessage) => headers['sec-fetch-mode'] === 'navigate';

/** For a failure without a text Chromium would show an error page of its own. */
function showText(response: ServerResponse, text: string): void {
  response.writeHead(502, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
}
