import { attempt, Server } from '../../api/api.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import type { CallSettings } from '../../api/calls/types.ts';

/** Why the service gave no usable answer; for diagnostics, never for the user. */
export interface ServiceError {
  message: string;
  code?: number;
  /** The server is too old to forward anything. */
  methodNotImplemented?: true;
  /** The client gave the request up. */
  aborted?: true;
}

export type Outcome<T> = { ok: true; value: T } | { ok: false; error: ServiceError };

export interface ServiceRequest {
  /** The path below the service's base address. */
  path: string;
  /** Empty values are left out. */
  query?: Record<string, string | number | undefined>;
  /** A request with a body is a POST. */
  body?: object;
  headers?: Record<string, string>;
}

export type ForwardSettings = Pick<CallSettings, 'quiet' | 'signal' | 'timeout'>;

export const JSON_BODY = { 'Content-Type': 'application/json' };
const METHOD_NOT_FOUND = -32601;
/** A browser has six connections to a server; a silent service must not take them from the mail. */
const MAX_OPEN_REQUESTS = 3;

let openRequests = 0;
/** Starts the requests that wait for a connection, oldest first. */
const waiting = new Set<() => void>();

export const failed = (message: string, more?: Partial<ServiceError>): Outcome<never> => ({
  ok: false,
  error: { message, ...more },
});

/** Has the server forward a request to the assistant's service. Failures are silent unless `quiet` is false. */
export async function forward(
  { path, query = {}, body, headers = {} }: ServiceRequest,
  settings: ForwardSettings = {},
): Promise<Outcome<Record<string, unknown>>> {
  const fields = Object.entries(query).flatMap(([name, value]) =>
    value ? `${name}=${encodeURIComponent(value)}` : [],
  );
  const endpoint = fields.length > 0 ? `${path}?${fields.join('&')}` : path;
  const params = { endpoint, method: body ? 'POST' : 'GET', headers, body: body ?? null };
  if (!(await takeConnection(settings.signal))) return failed('The call was given up', { aborted: true });
  const { aborted, errors, ok, result } = await attempt(
    Server.proxyOstrelUserRequest(params, { quiet: true, ...settings }),
  ).finally(passConnectionOn);
  if (ok) {
    const reply: unknown = result.response ?? result;
    return isRecord(reply) ? { ok, value: reply } : failed('Failed to parse response');
  }
  const { code, message = 'The call failed' } = errors[0] ?? {};
  if (code === METHOD_NOT_FOUND || /[mM]ethod not found|does not exist/.test(message)) {
    return failed('Backend method Server.proxyOstrelUserRequest not implemented', { code, methodNotImplemented: true });
  }
  return failed(message, { code, ...(aborted && { aborted }) });
}

/** False when the request was given up before its turn. */
async function takeConnection(signal: AbortSignal | undefined): Promise<boolean> {
  if (signal?.aborted) return false;
  if (openRequests < MAX_OPEN_REQUESTS) {
    openRequests++;
    return true;
  }
  return new Promise((resolve) => {
    const start = () => resolve(true);
    waiting.add(start);
    signal?.addEventListener('abort', () => waiting.delete(start) && resolve(false), { once: true });
  });
}

function passConnectionOn(): void {
  const [start] = waiting;
  if (waiting.delete(start)) start();
  else openRequests--;
}
