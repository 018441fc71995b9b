/*
 * Turns one HTTP request into one JSON-RPC call and its answer. `serveCall` parses the body, finds
 * the session by its token, and lets `faults.serve` wrap the work, so that a test can upset the
 * answer. A login is done here; other calls go to the `run` of the address, by default
 * `runMethod`, which checks the parameters and then calls the method from the table. What is
 * thrown on the way ends in `failure`, which shapes the error for the client. Uploads and the
 * integration pages use the same error builders.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { checkParams } from '../../app/web/webmail/api/catalogue/checkParams.ts';
import {
  ErrorCodeInternalError,
  ErrorCodeInvalidParams,
  ErrorCodeInvalidRequest,
  ErrorCodeMethodNotFound,
  ErrorCodeParseError,
  ErrorCodeRequestEntityTooLarge,
  ErrorCodeSessionExpired,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord, MethodName } from '../../app/web/webmail/api/catalogue/shape.ts';
import { Call } from '../api/call.ts';
import { ServerError } from '../api/errors.ts';
import { findUser } from '../api/session.ts';
import { isSecondStep, owesCode } from '../api/twoFactor.ts';
import { methodNamed } from '../areas.ts';
import type { ChatLine } from '../chat/ChatSocket.ts';
import type { Fault } from '../side/faults.ts';
import type { Session, Sessions } from '../world/session.ts';
import { type Answer, cookie, headerOf, readBody, rpcAnswer, SESSION_COOKIE } from './answer.ts';
import type { Services } from './services.ts';
import { checkTargetUser } from './targetUser.ts';

const LONGEST_CALL = 64_000_000; // bytes; drafts carry their pictures apart, so no honest call comes near

export interface RpcRequest {
  id: unknown;
  method: string;
  params: Record<string, unknown>;
}

/** The methods at one address. */
export interface Api {
  /**
   * It has the type of `runMethod`, so another address can put a check of its own in front and
   * pass the arguments on unchanged.
   */
  run: typeof runMethod;
  offersLogin: boolean;
  /** Whose tokens open it, where those aren't the web client's. */
  sessionsOf?(world: Services['world']): Sessions;
}

const clientApi: Api = { run: runMethod, offersLogin: true };

/** Serves one call: reads it, does it, answers it and writes it down. */
export async function serveCall(
  services: Services,
  request: IncomingMessage,
  response: ServerResponse,
  isSecure: boolean,
  api = clientApi,
): Promise<void> {
  const started = performance.now();
  const { world, faults, log } = services;
  const body = await readBody(request, LONGEST_CALL);
  let call: RpcRequest;
  try {
    call = readCall(body);
  } catch (error) {
    // An unreadable call has no id to repeat and no method that a fault could match, so the answer
    // carries the id null, no fault is taken, and nothing is logged.
    return faults.serve(undefined, { method: '' }, response, async () => rpcAnswer(failure(null, error)));
  }
  const { id, method, params } = call;
  const token = headerOf(request, 'X-Token');
  const sessions = api.sessionsOf?.(world) ?? world.sessions;
  // A session that is found only by `owingCode` counts for the methods of the second step. For
  // other methods `session` stays undefined, and the call ends in the error of an invalid session.
  const session = sessions.withToken(token) ?? (isSecondStep(method) ? sessions.owingCode(token) : undefined);
  // A login has no session yet, so its name comes from parameters that haven't been checked at
  // this point; `String` makes text of whatever was sent.
  const user = session?.account.login ?? (method === 'Session.login' ? String(params.userName) : undefined);
  const targetUser = headerOf(request, 'Target-User');
  // The fallback to the user's own address is for matching faults. `checkTargetUser` below gets
  // the bare header and has a fallback of its own.
  const target = { id, method, user, params, targetUser: targetUser ?? session?.account.principal.mailAddress };
  const fault = faults.take(target);
  const closed = new AbortController();
  // Node emits `close` after a finished answer as well as after a broken connection, so an aborted
  // signal doesn't by itself mean that the client has gone away.
  response.on('close', () => closed.abort());

  // The callback leaves its outcome in these two, and they are read after `faults.serve` has been
  // awaited. The code stays 0 when the call succeeds.
  let code = 0;
  let hasChanged = false;
  await faults.serve(fault, target, response, async (): Promise<Answer> => {
    try {
      // This comes before the login and the session check, so a test can make any call fail, even
      // one without a session.
      if (fault?.kind === 'error') throw orderedError(fault);
      if (method === 'Session.login' && api.offersLogin) return logIn(services, call, isSecure);
      if (!session) throw sessionExpired(world.sessions.logoutUrlOf(token));
      // `??` passes over a missing constant only, so a test that sets it to false switches the
      // check off even on a multi-server set-up.
      if (services.constants.IS_MULTI_SERVER ?? services.isMultiServer)
        checkTargetUser(world, session.account, targetUser, call);
      const done = await api.run(services, session, { ...call, isSecure }, closed.signal, fault);
      hasChanged = done.hasChanged;
      if (fault && hasChanged) world.wake(); // this answer may be late or lost, others mustn't wait for it
      return rpcAnswer({ jsonrpc: '2.0', id, result: done.result });
    } catch (error) {
      hasChanged = true; // a failed change may have got halfway
      const failed = failure(id, error);
      code = failed.error.code;
      return rpcAnswer(failed);
    }
  });
  log.add({ method, user, params, headers: request.headers, code, duration: performance.now() - started });
  // the answer goes first: a client must have the stamp of its own change before the change notice
  if (hasChanged) setImmediate(() => world.wake());
}

/** Carries out a method for a session, once its parameters have passed the catalogue's check. */
export async function runMethod(
  { world, client }: Pick<Services, 'world' | 'client'>,
  session: Session,
  { method, params, isSecure }: Omit<RpcRequest, 'id'> & { isSecure?: boolean },
  closed: AbortSignal,
  fault?: Fault,
  line?: ChatLine,
): Promise<{ result: unknown; hasChanged: boolean }> {
  const run = methodNamed(method);
  if (!run) throw methodNotFound(method);
  const wrong = checkParams(method as MethodName, params); // the table of methods has it
  if (wrong) throw invalidParams(method, params, wrong);
  const call = new Call(world, client, session, closed, line, isSecure);
  // For a partial fault the method sees the shortened list, and `join` later puts the ordered
  // errors back at the places of the inputs left out.
  const partial = fault?.kind === 'partial' ? leaveOut(params, fault.indexes) : undefined;
  try {
    const result = await run(call, (partial?.params ?? params) as Parameters<typeof run>[1]); // checked above
    return {
      result: partial && fault?.kind === 'partial' ? partial.join(result, fault) : result,
      hasChanged: call.done(),
    };
  } finally {
    // After a success this is the second `done`, after a throw the first, so the call is closed
    // either way and `done` must bear being called twice.
    call.done();
  }
}

/** The JSON-RPC form of a failure. Anything unexpected is reported here and hidden from the client. */
export function failure(id: unknown, error: unknown): { jsonrpc: '2.0'; id: unknown; error: RpcError } {
  const known = error instanceof ServerError ? error : new ServerError(ErrorCodeInternalError, 'Server error.');
  if (known !== error) console.error(error);
  const { code, message, messageParameters, data } = known;
  // `data` is spread last, so `messageParameters` inside it replace those taken from the error
  // itself.
  return { jsonrpc: '2.0', id, error: { code, message, data: { messageParameters, ...data } } };
}

interface RpcError {
  code: number;
  message: string;
  data: { messageParameters: ApiRecord<'LocalizableMessageParameters'> };
}

export function methodNotFound(method: string): ServerError {
  // "Notes.get" gives the family "Notes" and the name "get". Without a dot the name is empty, and
  // what follows a second dot is dropped.
  const [family, name = ''] = method.split('.');
  return new ServerError(ErrorCodeMethodNotFound, 'Class "%1" does not contain method "%2".', family, name);
}

export function sessionExpired(logoutURL?: string): ServerError {
  const error = new ServerError(ErrorCodeSessionExpired, 'Invalid session.');
  if (logoutURL) error.data = { logoutURL };
  return error;
}

export function readCall(body: Buffer | undefined): RpcRequest {
  // Here a missing body stands for one beyond the limit. The checks then go from the outside in:
  // size, JSON syntax, shape.
  if (!body) throw new ServerError(ErrorCodeRequestEntityTooLarge, 'The file is bigger than the allowed maximum.');
  let call: unknown;
  try {
    call = JSON.parse(body.toString('utf8'));
  } catch {
    throw new ServerError(ErrorCodeParseError, 'Parse error.');
  }
  // `isRecord` turns arrays down, so a batch of calls is an invalid request, and so is a call
  // without `params`. A missing id is let through and becomes null.
  if (!isRecord(call) || typeof call.method !== 'string' || !isRecord(call.params)) {
    throw new ServerError(ErrorCodeInvalidRequest, 'Invalid request.');
  }
  return { id: call.id ?? null, method: call.method, params: call.params };
}

/**
 * The new session is answered with two different keys: `secret` goes into the cookie, and `token`
 * into the result, from where the client sends it back as `X-Token`.
 */
function logIn({ world }: Services, { id, method, params }: RpcRequest, isSecure: boolean): Answer {
  const wrong = checkParams('Session.login', params);
  if (wrong) throw invalidParams(method, params, wrong);
  const session = world.sessions.open(findUser(world, String(params.userName), String(params.password)));
  session.owesCode = owesCode(session.account, params.application);
  const cookies = { 'Set-Cookie': cookie(SESSION_COOKIE, session.secret, isSecure) };
  return rpcAnswer({ jsonrpc: '2.0', id, result: { token: session.token } }, cookies);
}

export function invalidParams(method: string, params: unknown, fault: string): ServerError {
  // Reads the name and the expected type out of the text of `checkParams`. From `"ids[0]" must be
  // string.` come `ids[0]` and `string`; a text without a quoted name leaves both defaults.
  const [, name = 'params', expected = 'value'] = /"([^"]+)"(?: must be (.+)\.$)?/.exec(fault) ?? [];
  // Walks along the name to the value that was sent. `ids[0]` splits into "ids", "0" and "", and
  // the empty key keeps the node as it is; with `ids: [5]` the walk ends at 5, reported as
  // "number".
  const given = name
    .split(/[.[\]]+/)
    .reduce<unknown>(
      (node, key) => ((isRecord(node) || Array.isArray(node)) && key ? (node as Record<string, unknown>)[key] : node),
      params,
    );
  const text = 'Invalid parameter. Parameter "%1" of unexpected type (expected "%2", "%3" given) in "%4::%5"';
  const [family, short = ''] = method.split('.');
  return new ServerError(ErrorCodeInvalidParams, text, name, expected, typeof given, family, short);
}

/** The error that a test has asked for. */
export function orderedError(fault: Fault & { kind: 'error' }): ServerError {
  const { code, message, parameters = [], plurality = 1, data } = fault;
  // tests may send any text, also one without a translation
  const error = new ServerError(code, (message ?? 'Server error.') as ServerError['message'], ...parameters);
  // Set as `data`, these parameters and their plurality win over the ones that `failure` would
  // take from the error.
  error.data = { messageParameters: { positionalParameters: parameters, plurality }, ...data };
  return error;
}

/** Takes inputs out of a call that has a list of them, and puts errors in their places afterwards. */
function leaveOut(params: Record<string, unknown>, indexes: number[]) {
  // The first parameter that is an array counts as the list of inputs, in the order in which the
  // client sent them.
  const [name, inputs] = Object.entries(params).find(([, value]) => Array.isArray(value)) ?? ['', []];
  // Maps new positions to old ones. With four inputs and `indexes` [1] it is [0, 2, 3], so the
  // method gets three inputs, and its `inputIndex` 1 goes back to the client as 2.
  const places = (inputs as unknown[]).map((_, index) => index).filter((index) => !indexes.includes(index));
  const restore = (entry: { inputIndex?: number }) =>
    entry.inputIndex === undefined ? entry : { ...entry, inputIndex: places[entry.inputIndex] };
  return {
    params: { ...params, [name]: places.map((index) => (inputs as unknown[])[index]) },
    join: (result: object, { code, message = 'Server error.' }: { code: number; message?: string }) => {
      const { result: good = [], errors = [] } = result as { result?: object[]; errors?: object[] };
      const messageParameters = { positionalParameters: [], plurality: 1 };
      // These already have the client's own positions, so they mustn't go through `restore`. They
      // follow the errors of the method itself, and the list isn't sorted by input.
      const ordered = indexes.map((inputIndex) => ({ inputIndex, code, message, messageParameters }));
      return { ...result, result: good.map(restore), errors: [...errors.map(restore), ...ordered] };
    },
  };
}

function isRecord(value: unknown): value is Record<string, unknown> {
  // `typeof` says "object" for null and for arrays too, hence the two further conditions.
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
