import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Account } from '../world/account.ts';

const TICKET_LIFE = 60_000;
const RELOGIN_PROTOCOL = 'sso-relogin';

interface Ticket {
  account: Account;
  /** Names the browser that went to the provider. */
  relayState: string;
  until: number;
}

/**
 * The state between the requests of a single sign-on: the providers' tickets, and the pages that wait for a new login.
 */
export class SingleSignOn {
  readonly #tickets = new Map<string, Ticket>();
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 1000 });
  readonly #reloginIds = new WeakMap<WebSocket, string>();
  readonly #now: () => number;

  constructor(now: () => number) {
    this.#now = now;
  }

  /** A provider's word that this user has signed in there. */
  issueTicket(account: Account, relayState: string): string {
    for (const [id, { until }] of this.#tickets) if (until < this.#now()) this.#tickets.delete(id);
    const id = randomBytes(24).toString('hex');
    this.#tickets.set(id, { account, relayState, until: this.#now() + TICKET_LIFE });
    return id;
  }

  /** A ticket holds once, and only in the browser that it was made for: else a link could sign a user in as another. */
  redeem(id: string, relayState: string | undefined): Account | undefined {
    const ticket = this.#tickets.get(id);
    this.#tickets.delete(id);
    const holds = ticket && relayState && ticket.relayState === relayState && ticket.until >= this.#now();
    return holds ? ticket.account : undefined;
  }

  /** False when the request is for another kind of socket. */
  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): boolean {
    if (request.headers['sec-websocket-protocol'] !== RELOGIN_PROTOCOL) return false;
    this.#sockets.handleUpgrade(request, stream, head, (socket) => {
      socket.on('message', (id: Buffer) => this.#reloginIds.set(socket, String(id)));
      socket.on('error', () => socket.terminate());
    });
    return true;
  }

  /** Sends the pages that wait under an id to an address, and answers how many they are. */
  sendOn(reloginId: string, url: string): number {
    const waiting = [...this.#sockets.clients].filter((socket) => this.#reloginIds.get(socket) === reloginId);
    for (const socket of waiting) socket.send(JSON.stringify({ url }));
    return waiting.length;
  }

  close(): void {
    for (const socket of this.#sockets.clients) socket.terminate();
    this.#sockets.close();
  }
}
