import type { IncomingHttpHeaders } from 'node:http';
import type { Clock } from '../world/clock.ts';

export interface LogEntry {
  number: number;
  time: string;
  /** Name of the method, "upload", "download", or "picture" for what mails call from elsewhere. */
  method: string;
  user?: string;
  params?: unknown;
  headers: IncomingHttpHeaders;
  /** Code of the error that was answered, 0 for none. */
  code: number;
  /** Milliseconds until the answer left. */
  duration: number;
}

const KEPT = 2000;
const SECRET = /^(?:.*password|token|xtoken|x-token|accessToken|secretKey|csrf_token|cookie|authorization)$/i;
const MASK = '***';

/** The last requests, for tests that look at what a client has asked. */
export class RequestLog {
  #entries: LogEntry[] = [];
  #count = 0;
  readonly #clock: Clock;

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  add(entry: Omit<LogEntry, 'number' | 'time'>): void {
    const { params, headers, ...rest } = entry;
    this.#entries.push({
      number: ++this.#count,
      time: new Date(this.#clock.now()).toISOString(),
      ...rest,
      params: mask(params),
      headers: mask(headers) as IncomingHttpHeaders, // the same record with some values replaced
    });
    if (this.#entries.length > KEPT) this.#entries.shift();
  }

  read({ since = 0, method }: { since?: number; method?: string }): LogEntry[] {
    return this.#entries.filter((entry) => entry.number > since && (!method || entry.method === method));
  }

  clear(): void {
    this.#entries = [];
  }
}

function mask(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(mask);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, SECRET.test(name) && member ? MASK : mask(member)]),
  );
}
