import type { IncomingMessage, ServerResponse } from 'node:http';
import { ServerError } from '../api/errors.ts';
import { AREAS } from '../areas.ts';
import { readBody, rpcAnswer, send, textAnswer } from '../http/answer.ts';
import { failure, runMethod } from '../http/rpc.ts';
import type { Services } from '../http/services.ts';
import { type Body, type Commands, type StateSetters, userOf } from './command.ts';

/**
 * What tests and demonstrations do beside the API: POST /test/<command> with a JSON body. The header and the check of
 * the host keep foreign pages and shown mails away from it.
 */
export async function serveSide(
  services: Services,
  request: IncomingMessage,
  response: ServerResponse,
  name: string,
): Promise<void> {
  const host = (request.headers.host ?? '').replace(/:\d+$/, '');
  const isAllowed = request.method === 'POST' && request.headers['x-test'] === '1' && services.hosts.has(host);
  const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined;
  if (!isAllowed || !command) return send(response, textAnswer(isAllowed ? 404 : 403, 'Not allowed.'));
  try {
    const text = (await readBody(request, 10_000_000))?.toString('utf8');
    const result = (await command(services, text ? JSON.parse(text) : {}, response)) ?? {};
    send(response, { ...rpcAnswer(result), headers: { 'Content-Type': 'application/json' } });
  } catch (error) {
    const isKnown = error instanceof ServerError;
    const { code, message, data } = failure('', isKnown ? error : undefined).error;
    const told = isKnown ? { code, message, data } : { message: String(error) };
    send(response, { ...textAnswer(400, JSON.stringify({ error: told }), 'application/json') });
  }
  services.world.wake();
}

const STATE: StateSetters = Object.assign({}, ...AREAS.map((area) => area.state));

const COMMANDS: Commands = {
  /** Any method of the API as another session of that user: another client, another person. */
  as: async (services, { user, method, params = {} }) => {
    const { world } = services;
    const account = userOf(services, user);
    const session = world.sessions.of(account).find((one) => one.isSide) ?? world.sessions.open(account, true);
    const call = { method: String(method), params: params as Body, isSecure: true }; // the catalogue's check comes next
    return (await runMethod(services, session, call, new AbortController().signal)).result;
  },

  /** Sets what no method of the API can set. */
  state: (services, { user, ...values }) => {
    const target = {
      services,
      get account() {
        return userOf(services, user);
      },
    };
    for (const [name, value] of Object.entries(values)) {
      if (!Object.hasOwn(STATE, name)) throw new Error(`There is no state "${name}".`);
      STATE[name](value as never, target); // tests are trusted to send what the setter takes
    }
  },
};
Object.assign(COMMANDS, ...AREAS.map((area) => area.commands));
