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
  const { aborted, errors, ok, result } = await attempt(
    Server.proxyOstrelUserRequest(params, { quiet: true, ...settings }),
  );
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
