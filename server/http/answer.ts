import type { IncomingMessage, ServerResponse } from 'node:http';

/** What goes back for a request, before it is sent: faults can change or hold it. */
export interface Answer {
  status: number;
  headers: Record<string, string | string[]>;
  body: string | Uint8Array;
}

const SERVER_NAME = 'Quorvel';

export function rpcAnswer(body: unknown, headers: Answer['headers'] = {}): Answer {
  return {
    status: 200,
    headers: { 'Content-Type': 'application/json-rpc', 'Cache-Control': 'no-store', ...headers },
    body: JSON.stringify(body),
  };
}

export function textAnswer(status: number, body: string, type = 'text/plain; charset=utf-8'): Answer {
  return { status, headers: { 'Content-Type': type, 'Cache-Control': 'no-store' }, body };
}

/** @param location a path of this server */
export function redirect(location: string, cookies: string[] = []): Answer {
  return { status: 303, headers: { Location: location, 'Cache-Control': 'no-store', 'Set-Cookie': cookies }, body: '' };
}

export function send(response: ServerResponse, { status, headers, body }: Answer): void {
  if (response.destroyed) return;
  const length = typeof body === 'string' ? Buffer.byteLength(body) : body.length;
  response.writeHead(status, { Server: SERVER_NAME, ...headers, 'Content-Length': length });
  response.end(body);
}

/** The whole body, or nothing when it is longer than allowed: the rest is read all the same, so that an answer arrives. */
export async function readBody(
  request: IncomingMessage,
  limit: number,
  bytesPerSecond?: number,
): Promise<Buffer | undefined> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    length += chunk.length;
    if (length <= limit) chunks.push(chunk);
    else chunks.length = 0;
    // a test has asked for a slow line, so that the client's progress has something to show
    if (bytesPerSecond) await new Promise((later) => setTimeout(later, (chunk.length / bytesPerSecond) * 1000));
  }
  return length <= limit ? Buffer.concat(chunks) : undefined;
}

export const TOKEN_COOKIE = 'TOKEN_QUORVEL_WEBMAIL';
export const SESSION_COOKIE = 'SESSION_QUORVEL_WEBMAIL';
/** Between password and code. */
export const STEP_COOKIE = 'STEP_QUORVEL_WEBMAIL';
/** The login of the integration page. */
export const INTEGRATION_COOKIE = 'TOKEN_QUORVEL_INTEGRATION';
export const RELOGIN_COOKIE = 'relogin_id';
const FOR_SCRIPTS = [TOKEN_COOKIE, INTEGRATION_COOKIE, RELOGIN_COOKIE];

export function cookiesOf(request: IncomingMessage): Record<string, string | undefined> {
  const pairs = (request.headers.cookie ?? '').split(';').map((pair) => pair.trim().split('='));
  return Object.fromEntries(pairs.map(([name, value = '']) => [name, value]));
}

export function cookie(name: string, value: string, isSecure: boolean): string {
  const hidden = FOR_SCRIPTS.includes(name) ? '' : '; HttpOnly';
  return `${name}=${value}; Path=/; SameSite=Lax${hidden}${isSecure ? '; Secure' : ''}`;
}

export function withCookies(answer: Answer, cookies: string[]): Answer {
  return {
    ...answer,
    headers: { ...answer.headers, 'Set-Cookie': cookies.concat(answer.headers['Set-Cookie'] ?? []) },
  };
}

/** The address of a request on this server; it has a path, whatever was sent. */
export function addressOf({ url = '/' }: IncomingMessage): URL {
  return new URL(`http://server${url.startsWith('/') ? '' : '/'}${url}`);
}

export function headerOf(request: IncomingMessage, name: string): string | undefined {
  const value = request.headers[name.toLowerCase()];
  return Array.isArray(value) ? value[0] : value;
}
