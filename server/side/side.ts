import type { IncomingMessage, ServerResponse } from 'node:http';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { ServerError } from '../api/errors.ts';
import { deliver } from '../api/mailWrite.ts';
import { kindNamed } from '../data/mails.ts';
import { cookie, readBody, rpcAnswer, SESSION_COOKIE, send, TOKEN_COOKIE, textAnswer } from '../http/answer.ts';
import { failure, runMethod } from '../http/rpc.ts';
import type { Services } from '../http/services.ts';
import type { Account } from '../world/account.ts';
import type { MailContent } from '../world/mail.ts';
import { codeAt } from '../world/oneTimeCode.ts';
import type { FaultOrder } from './faults.ts';

type Body = Record<string, unknown>;
type Command = (services: Services, body: Body, response: ServerResponse) => unknown;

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

const COMMANDS: Record<string, Command> = {
  /** Any method of the API as another session of that user: another client, another person. */
  as: async (services, { user, method, params = {} }) => {
    const { world } = services;
    const account = userOf(services, user);
    const session = world.sessions.of(account).find((one) => one.isSide) ?? world.sessions.open(account, true);
    const call = { method: String(method), params: params as Body }; // the catalogue's check comes next
    return (await runMethod(services, session, call, new AbortController().signal)).result;
  },

  /**
   * Mails that arrive: `kind` names one of the mailbox's kinds of mails, `mail` gives one in the API's form, and `files`
   * what is attached to it, with plain text as `content`.
   */
  deliver: async (services, { to, kind, mail, files, count = 1, interval = 0, folder, seen = false }) => {
    const { world } = services;
    const account = userOf(services, to);
    const target = folder === undefined ? undefined : world.folder(String(folder));
    const sent: string[] = [];
    for (let number = 0; number < Number(count); number++) {
      if (number > 0 && Number(interval) > 0) await new Promise((resolve) => setTimeout(resolve, Number(interval)));
      const content = kind
        ? kindNamed(String(kind), account, world)
        : toContent(mail as ApiRecord<'Mail'>, files as GivenFile[] | undefined, services);
      const mailbox = target ?? account.mailbox.find('FSubInbox');
      if (!content || !mailbox) throw new Error(`There is no mail "${kind}", or no folder for it.`);
      const [arrived] = deliver(world, { ...content, sentAt: world.clock.now() }, { folder: mailbox, isSeen: !!seen });
      sent.push(`${mailbox.id.replace('/folder/', '/mail/')}/${arrived.number}`);
      world.wake();
    }
    return { ids: sent };
  },

  /** Notices in any order and form, also ones that the server never sends by itself. */
  notices: (services, { user, list }) => {
    const { world } = services;
    world.feedOf(userOf(services, user)).add(list as ApiRecord<'Change'>[]);
  },

  fault: ({ faults }, order) => {
    if (order.kind === 'release') faults.release(order.name as string | undefined);
    else faults.add(order as FaultOrder); // tests are trusted to order what exists
  },

  /** `expire` ends the user's sessions; `rotate` opens a new one, as a login in another window does. */
  session: (services, { user, do: action, logoutURL }, response) => {
    const { sessions } = services.world;
    const account = userOf(services, user);
    if (action === 'expire') {
      for (const session of sessions.of(account)) sessions.close(session, logoutURL as string | undefined);
      return {};
    }
    if (action !== 'rotate') throw new Error('A session can "expire" or "rotate".');
    const session = sessions.open(account);
    response.setHeader('Set-Cookie', [
      cookie(TOKEN_COOKIE, session.token, false),
      cookie(SESSION_COOKIE, session.secret, false),
    ]);
    return { token: session.token };
  },

  /** Sets what no method of the API can set. */
  state: (services, { user, quota, certStoreStatus, productVersion, constants, sandbox }) => {
    if (user !== undefined) {
      const { data } = userOf(services, user);
      if (quota) Object.assign(data.quota, quota);
      if (certStoreStatus) data.certStoreStatus = certStoreStatus as typeof data.certStoreStatus;
    }
    if (productVersion) Object.assign(services.world.productVersion, productVersion);
    if (constants) Object.assign(services.constants, constants);
    if (sandbox !== undefined) services.sandboxesDownloads = sandbox !== false;
  },

  /** Moves the server's clock; requests that have waited long enough are answered. */
  clock: ({ world: { clock } }, { advance, now }) => {
    if (now !== undefined) clock.set(typeof now === 'number' ? now : Date.parse(String(now)));
    if (advance !== undefined) clock.set(clock.now() + Number(advance));
    return { now: new Date(clock.now()).toISOString() };
  },

  /** What the user's authenticator app shows now. */
  code: (services, { user }) => {
    const factor = userOf(services, user).data.secondFactor;
    if (!factor) throw new Error(`"${user}" needs no code.`);
    return { code: codeAt(factor.key, services.world.clock.now()) };
  },

  log: ({ log }, { since, method }) => ({
    list: log.read({ since: since as number | undefined, method: method as string | undefined }),
  }),

  /** Everything as it was at the start; clients stay signed in. */
  reset: (services) => {
    services.world.reset();
    services.faults.clear();
    services.log.clear();
    services.constants = {};
    services.sandboxesDownloads = true;
  },
};

function userOf({ world }: Services, name: unknown): Account {
  const account = world.account(String(name));
  if (!account) throw new Error(`There is no user "${name}".`);
  return account;
}

interface GivenFile {
  name: string;
  contentType?: string;
  contentId?: string;
  content?: string;
}

function toContent(mail: ApiRecord<'Mail'>, given: readonly GivenFile[] = [], { world }: Services): MailContent {
  const { from = {}, to = [], cc = [], subject = '', priority = 'Normal', displayableParts = [] } = mail;
  const parts = displayableParts.map(({ contentType = 'ctTextPlain', content = '' }) => ({ contentType, content }));
  const files = given.map(({ name, contentType = 'text/plain', contentId = '', content = '' }, index) => {
    return { part: index + 1, name, contentType, contentId, content: Buffer.from(content) };
  });
  const { sender, notificationTo, replyTo = [] } = mail;
  const messageId = `<${world.newWatermark()}@${world.domain}>`;
  const rest = { bcc: [], replyTo, sender, notificationTo, files, requestDSN: false };
  return { from, to, cc, subject, priority, parts, messageId, sentAt: world.clock.now(), ...rest };
}
