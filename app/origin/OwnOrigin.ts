import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Duplex, pipeline } from 'node:stream';
import { OWN_HOST, OWN_ORIGIN } from '../pages.ts';
import { Forwarder } from './Forwarder.ts';
import type { OwnFiles } from './OwnFiles.ts';
import type { CertificateCheck } from './ServerAgent.ts';

const HAND_OVER = '/shell/file/';

/**
 * The one origin of all windows: a loopback port that serves the program's own files and forwards the rest to the server.
 * Any local program can reach the port, so a request counts only with the secret of this run, which Chromium holds.
 */
export class OwnOrigin {
  readonly guardCookie = { name: 'QUORVEL_SHELL', value: randomBytes(32).toString('hex') };
  readonly forwarder: Forwarder;

  readonly #files: Pick<OwnFiles, 'serve'>;
  /** Local files that a page may fetch once, by their addresses. */
  readonly #handedOver = new Map<string, string>();
  // no time limits: an upload may take hours
  readonly #server = createServer({ requestTimeout: 0, keepAliveTimeout: 600_000, noDelay: true });

  constructor(files: Pick<OwnFiles, 'serve'>, check: CertificateCheck) {
    this.#files = files;
    this.forwarder = new Forwarder(this.guardCookie.name, check);
    this.#server.on('request', (request, response) => this.#serve(request, response));
    this.#server.on('upgrade', (request, stream, head) => this.#upgrade(request, stream, head));
  }

  /** Gives the port. */
  async listen(): Promise<number> {
    await once(this.#server.listen(0, '127.0.0.1'), 'listening');
    return (this.#server.address() as AddressInfo).port; // it listens on a port, never on a pipe
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
    this.forwarder.setServer(undefined);
  }

  /** Gives an address from which a page can fetch a local file once. */
  handOver(file: string): string {
    const path = HAND_OVER + randomBytes(16).toString('hex');
    this.#handedOver.set(path, file);
    return path;
  }

  #serve(request: IncomingMessage, response: ServerResponse): void {
    if (!this.#isOwn(request)) {
      response.writeHead(403, { Connection: 'close' }).end();
      return;
    }
    const [path] = (request.url ?? '').split('?');
    if (path.startsWith(HAND_OVER)) this.#serveHandedOver(path, response);
    else if (!this.#files.serve(request, response, path)) this.forwarder.forward(request, response);
  }

  #serveHandedOver(path: string, response: ServerResponse): void {
    const file = this.#handedOver.get(path);
    this.#handedOver.delete(path);
    const refuse = () => response.headersSent || response.writeHead(404).end();
    if (!file) {
      refuse();
      return;
    }
    const content = createReadStream(file).on('error', refuse);
    content.on('open', () => {
      response.writeHead(200, { 'Content-Type': 'application/octet-stream', 'Cache-Control': 'no-store' });
      pipeline(content, response, () => undefined); // a failure has ended both
    });
  }

  #upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    stream.on('error', () => stream.destroy());
    if (this.#isOwn(request) && request.headers.origin === OWN_ORIGIN)
      this.forwarder.forwardSocket(request, stream, head);
    else stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
  }

  #isOwn({ headers: { cookie = '', host, origin = OWN_ORIGIN }, url = '' }: IncomingMessage): boolean {
    const wanted = Buffer.from(`${this.guardCookie.name}=${this.guardCookie.value}`);
    const isSecret = (given: Buffer) => given.length === wanted.length && timingSafeEqual(given, wanted);
    const hasSecret = cookie.split(/;\s*/).some((one) => isSecret(Buffer.from(one)));
    return hasSecret && host === OWN_HOST && origin === OWN_ORIGIN && url.startsWith('/');
  }
}
