import { createServer, type RequestListener, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ClientFiles } from '../app/platform/clientFiles.ts';
import { assistantSite } from './assistant/site.ts';
import { ChatServer } from './chat/ChatServer.ts';
import { officeSeed } from './data/office.ts';
import { send, textAnswer } from './http/answer.ts';
import { pictureServer } from './http/pictures.ts';
import { route } from './http/router.ts';
import type { Services } from './http/services.ts';
import { UpdateOffer } from './http/UpdateOffer.ts';
import { Faults } from './side/faults.ts';
import { RequestLog } from './side/log.ts';
import { PROVIDERS_PATH, providerPage } from './sso/providers.ts';
import { SingleSignOn } from './sso/SingleSignOn.ts';
import { Clock } from './world/clock.ts';
import { SecondSteps } from './world/secondSteps.ts';
import { World } from './world/world.ts';

export interface ServerOptions {
  /** Each mailbox answers as if it lay on a server of its own. */
  isMultiServer?: boolean;
  /** A free one when absent. */
  port?: number;
  /** The address to listen on. The passwords are no secret, so by default only this machine is served. */
  host?: string;
  /** Folder of the built web client; the pages around it lie in the folder `pages` beside it. */
  client?: string;
  /** Port of the second origin, which serves the pictures that mails call from elsewhere, and the assistant's pages. */
  second?: number;
  /** What the server's clock shows at the start, in ms since 1970. */
  now?: number;
  /** The time zone of users who have chosen none. */
  timeZone?: string;
  /** A key and its certificate (texts in PEM form) add an encrypted address beside the plain one. */
  key?: string;
  cert?: string;
}

export interface RunningServer {
  origin: string;
  secondOrigin: string;
  /** With a key and a certificate. */
  secureOrigin?: string;
  stop(): Promise<void>;
}

/** Starts a server of its own, with everything in memory. */
export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const { host = '127.0.0.1', port = 0, second = 0, key, cert } = options;
  const clock = new Clock(options.now);
  const log = new RequestLog(clock);
  const pictures = createServer();
  const secondOrigin = await listen(pictures, 'http', host, second);

  const timeZone = options.timeZone ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
  const client = options.client ?? fileURLToPath(new URL('../client', import.meta.url));
  const services: Services = {
    world: new World(clock, secondOrigin, timeZone, officeSeed),
    secondSteps: new SecondSteps(() => clock.now()),
    client: new ClientFiles(client),
    pages: new ClientFiles(join(client, '../pages')),
    faults: new Faults(),
    log,
    constants: {},
    isMultiServer: options.isMultiServer ?? false,
    sandboxesDownloads: true,
    hasBootstrap: true,
    updates: new UpdateOffer(),
    site: {},
    sso: new SingleSignOn(() => clock.now()),
    ports: {},
    hosts: new Set([host, 'localhost', '127.0.0.1', '[::1]']),
  };
  pictures.on('request', assistantSite(services, secondListener(services)));
  const chat = new ChatServer(services);
  const servers: Server[] = [pictures];
  const open = async (server: Server, scheme: 'http' | 'https', at: number) => {
    server.requestTimeout = 0; // big files on slow lines take their time
    server.on('upgrade', (request, stream, head) => {
      if (!services.sso.upgrade(request, stream, head)) chat.upgrade(request, stream, head);
    });
    servers.push(server);
    const origin = await listen(server, scheme, host, at).catch((error) => {
      // any free port serves for the encrypted address: the start record names it
      if (scheme === 'https') return listen(server, scheme, host, 0);
      throw error;
    });
    services.ports[scheme] = Number(origin.split(':').at(-1));
    return origin;
  };
  try {
    const origin = await open(createServer(listener(services, false)), 'http', port);
    const secure = key && cert ? createSecureServer({ key, cert }, listener(services, true)) : undefined;
    const secureOrigin = secure && (await open(secure, 'https', port && port + 1));
    return { origin, secondOrigin, secureOrigin, stop: () => stop(services, chat, servers) };
  } catch (error) {
    await stop(services, chat, servers);
    throw error;
  }
}

function listener(services: Services, isSecure: boolean): RequestListener {
  return (request, response) => {
    response.setHeader('Date', new Date(services.world.clock.now()).toUTCString());
    route(services, request, response, isSecure).catch((error: unknown) => {
      if (request.destroyed && !request.complete) return; // the client went away in the middle of a request
      console.error(error);
      if (response.headersSent) response.destroy();
      else send(response, textAnswer(500, 'Server error.'));
    });
  };
}

/** The second origin plays other people's servers: those of pictures in mails, and identity providers. */
function secondListener(services: Services): RequestListener {
  const pictures = pictureServer(services.log);
  return (request, response) => {
    if (!request.url?.startsWith(PROVIDERS_PATH)) return pictures(request, response);
    providerPage(services, request).then(
      (answer) => send(response, answer),
      () => response.destroy(),
    );
  };
}

async function listen(server: Server, scheme: 'http' | 'https', host: string, port: number): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, () => {
      server.off('error', reject);
      resolve();
    });
  });
  const { port: given } = server.address() as AddressInfo; // it listens on a port, never on a pipe
  return `${scheme}://${host.includes(':') ? `[${host}]` : host}:${given}`;
}

async function stop({ world, faults, sso }: Services, chat: ChatServer, servers: Server[]): Promise<void> {
  faults.clear();
  chat.close();
  sso.close();
  world.sessions.closeAll();
  await Promise.all(
    servers.map((server) => {
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      return closed;
    }),
  );
}
