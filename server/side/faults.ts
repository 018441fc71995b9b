import type { ServerResponse } from 'node:http';
import { isRecord } from '../../app/web/webmail/api/calls/CallResponse.ts';
import { type Answer, rpcAnswer, send, textAnswer } from '../http/answer.ts';

export interface Target {
  /** Name of the method, "upload", "download" or "report". */
  method: string;
  user?: string;
  params?: unknown;
  /** The header `Target-User`; for a call without it the user's own address. */
  targetUser?: string;
  /** Id of the call, which every answer repeats. */
  id?: unknown;
}

interface Match {
  method?: string;
  user?: string;
  folderId?: string;
  /** Of the mail that is written. */
  subject?: string;
  /** The name of a setting that is written: the client saves others in the background. */
  setting?: string;
  /** The owner whose server is asked, where there are several. */
  targetUser?: string;
  /** A part of the path of a request to the assistant's service. */
  endpoint?: string;
  /** A part of the path of a download: pictures of people are downloads too. */
  path?: string;
  /** The first call that fails, counted from 1 among those that match otherwise. */
  nth?: number;
}

/** Failures for tests. Except where noted, the call is carried out at once, whatever happens to its answer. */
export type Fault =
  /** Nothing is done; the call fails with this error. */
  | { kind: 'error'; code: number; message?: string; parameters?: string[]; plurality?: number; data?: object }
  /** The inputs with these places fail, the others are carried out. */
  | { kind: 'partial'; indexes: number[]; code: number; message?: string }
  | { kind: 'delay'; ms: number }
  /** Uploads arrive, and answers leave, at this pace. */
  | { kind: 'slow'; bytesPerSecond: number }
  /** The answer waits until `release` is called with its name, or without one. */
  | { kind: 'hold'; name?: string }
  /** Nothing is done and nothing answered. */
  | { kind: 'never' }
  /** Nothing is done; the connection ends. */
  | { kind: 'drop' }
  /** The work is done, the answer lost. */
  | { kind: 'lost' }
  | { kind: 'empty' | 'badJson' | 'noResult' | 'foreignPage' | 'ownPage' | 'maintenance' }
  | { kind: 'status'; code: number };

export type FaultOrder = Fault & { match?: Match; times?: number };

const PAGE = '<!doctype html><title>Sign in to the network</title><h1>Welcome to the guest network</h1>';

/** Answers that need no work done. */
const BROKEN: Partial<Record<Fault['kind'], (target: Target) => Answer>> = {
  empty: () => ({ ...rpcAnswer(null), body: '' }),
  badJson: () => ({ ...rpcAnswer(null), body: '{"jsonrpc":"2.0","result":{"list":[' }),
  noResult: ({ id }) => rpcAnswer({ jsonrpc: '2.0', id }),
  foreignPage: () => {
    const page = textAnswer(200, PAGE, 'text/html');
    return { ...page, headers: { ...page.headers, Server: 'gateway' } };
  },
  ownPage: () => textAnswer(200, PAGE, 'text/html'),
  maintenance: () => {
    const page = textAnswer(502, PAGE, 'text/html');
    return { ...page, headers: { ...page.headers, 'Multi-Server': 'true' } };
  },
};

/** What tests have asked to go wrong. */
export class Faults {
  #orders: { order: FaultOrder; seen: number; left: number }[] = [];
  readonly #held = new Map<string, (() => void)[]>();

  add(order: FaultOrder): void {
    const { times = 1 } = order;
    this.#orders.push({ order, seen: 0, left: times === 0 ? Number.POSITIVE_INFINITY : times });
  }

  /** The fault that this call meets, if any. */
  take(target: Target): Fault | undefined {
    for (const entry of this.#orders) {
      if (entry.left <= 0 || !matches(entry.order.match ?? {}, target)) continue;
      if (++entry.seen < (entry.order.match?.nth ?? 1)) continue;
      entry.left--;
      return entry.order;
    }
    return undefined;
  }

  release(name?: string): void {
    for (const [key, waiting] of [...this.#held]) {
      if (name !== undefined && key !== name) continue;
      this.#held.delete(key);
      for (const go of waiting) go();
    }
  }

  clear(): void {
    this.#orders = [];
    this.release();
  }

  /** Does the work of a call and sends its answer, as the fault has it. */
  async serve(
    fault: Fault | undefined,
    target: Target,
    response: ServerResponse,
    work: () => Promise<Answer>,
  ): Promise<void> {
    if (!fault) return send(response, await work());
    const broken = BROKEN[fault.kind]?.(target);
    if (broken) return send(response, broken);
    switch (fault.kind) {
      case 'never':
        return;
      case 'drop':
        return cut(response);
      case 'status':
        return send(response, textAnswer(fault.code, ''));
    }
    const answer = await work();
    if (fault.kind === 'lost') return cut(response);
    if (fault.kind === 'slow') return trickle(response, answer, fault.bytesPerSecond);
    await this.holdBack(fault);
    send(response, answer);
  }

  /** Ends when the fault lets an answer leave. */
  async holdBack(fault: Fault | undefined): Promise<void> {
    if (fault?.kind === 'delay') await new Promise((resolve) => setTimeout(resolve, fault.ms));
    if (fault?.kind !== 'hold') return;
    const name = fault.name ?? '';
    await new Promise<void>((resolve) => this.#held.set(name, [...(this.#held.get(name) ?? []), resolve]));
  }
}

/** Ends the connection behind the head of an answer: browsers send a request again when nothing has come at all. */
function cut(response: ServerResponse): void {
  response.writeHead(200, { 'Content-Length': 2 });
  response.write('{', () => response.destroy());
}

function matches(
  { method, user, folderId, subject, setting, targetUser, endpoint, path }: Match,
  target: Target,
): boolean {
  if (method && method !== target.method) return false;
  if (user && user !== target.user) return false;
  if (targetUser && targetUser.toLowerCase() !== target.targetUser?.toLowerCase()) return false;
  const params = isRecord(target.params) ? target.params : {};
  if (endpoint && !String(params.endpoint).includes(endpoint)) return false;
  if (path && !String(params.path).includes(path)) return false;
  // the folder may be in a parameter of any of several names, also as the folder of an item
  return [folderId, subject, setting].every(
    (text) => !text || JSON.stringify(target.params ?? null).includes(JSON.stringify(text)),
  );
}

async function trickle(response: ServerResponse, { status, headers, body }: Answer, pace: number): Promise<void> {
  const bytes = Buffer.from(body);
  response.writeHead(status, { ...headers, 'Content-Length': bytes.length });
  const step = Math.max(1, Math.round(pace / 10));
  for (let at = 0; at < bytes.length && !response.destroyed; at += step) {
    response.write(bytes.subarray(at, at + step));
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  response.end();
}
