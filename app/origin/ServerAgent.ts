import { once } from 'node:events';
import { Agent } from 'node:http';
import { connect, isIP, Socket } from 'node:net';
import { connect as connectSecurely, type TLSSocket } from 'node:tls';
import { trustedRoots } from '../certificates/trustedRoots.ts';
import { hostOf, portOf } from './serverAddress.ts';

/** Decides about a certificate that isn't trusted by itself. */
export type CertificateCheck = (server: URL, pem: string, reason: string) => Promise<boolean>;

/** Milliseconds. */
const CONNECT_TIMEOUT = 15_000;
/** Shorter than servers keep an idle connection: a request that meets one being closed would fail, and is never repeated. */
const IDLE_TIMEOUT = 4000;

/** The connections to one server. A request gets an encrypted one only after its certificate has been accepted. */
export class ServerAgent extends Agent {
  readonly #check: CertificateCheck;

  constructor(
    readonly server: URL,
    check: CertificateCheck,
  ) {
    super({ keepAlive: true, timeout: IDLE_TIMEOUT });
    this.#check = check;
  }

  /** Node calls this for each new connection, and waits for `done` when nothing is returned. */
  override createConnection(_options: unknown, done?: (error: Error | null, socket: Socket) => void): undefined {
    this.#open().then(
      (socket) => done?.(null, socket),
      (error) => done?.(error, new Socket()),
    );
  }

  async #open(): Promise<Socket> {
    const [host, port] = [hostOf(this.server), portOf(this.server)];
    if (this.server.protocol === 'http:') return established(connect({ host, port }), 'connect');
    const handshake = () =>
      established(
        connectSecurely({
          host,
          port,
          servername: isIP(host) ? undefined : host,
          secureContext: trustedRoots(),
          rejectUnauthorized: false, // decided below, before a byte of the request is sent
        }),
        'secureConnect',
      );
    // a second try, for a server that has hung up while the user was reading the question
    for (let tries = 0; tries < 2; tries++) {
      const socket = await handshake();
      if (!socket.authorized) await this.#ask(socket);
      if (socket.writable && !socket.readableEnded) return socket;
    }
    throw new Error('The server has closed the connection.');
  }

  async #ask(socket: TLSSocket): Promise<void> {
    const pem = socket.getPeerX509Certificate()?.toString() ?? '';
    let isAccepted = false;
    try {
      isAccepted = await this.#check(this.server, pem, String(socket.authorizationError));
    } finally {
      if (!isAccepted) socket.destroy();
    }
    if (!isAccepted) throw new Error('The certificate is not accepted.');
  }
}

async function established<S extends Socket>(socket: S, event: string): Promise<S> {
  socket.setNoDelay(true).setKeepAlive(true, 30_000);
  socket.on('error', () => socket.destroy()); // until a request listens
  try {
    await once(socket, event, { signal: AbortSignal.timeout(CONNECT_TIMEOUT) });
    return socket;
  } catch (error) {
    socket.destroy();
    throw error;
  }
}
