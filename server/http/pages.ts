import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { pagePolicy } from '../../app/platform/contentPolicy.ts';
import { ErrorCodeAccessDenied } from '../../app/web/webmail/api/catalogue/consts.ts';
import { ServerError } from '../api/errors.ts';
import { findUser } from '../api/session.ts';
import type { Account } from '../world/account.ts';
import {
  type Answer,
  cookie,
  cookiesOf,
  headerOf,
  readBody,
  redirect,
  rpcAnswer,
  SESSION_COOKIE,
  STEP_COOKIE,
  TOKEN_COOKIE,
  textAnswer,
} from './answer.ts';
import { bootstrapRecord, signInValues } from './bootstrap.ts';
import { failure, sessionExpired } from './rpc.ts';
import type { Services } from './services.ts';
import { bareSignInPage } from './signInPage.ts';

/** Where users go after the password who need a code as well. */
export const CODE_PAGE = '/webmail/login/2fa';

/** The page of the client, or the way to the sign-in page. */
export function clientPage(services: Services, request: IncomingMessage, isSecure: boolean): Answer {
  const session = services.world.sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]);
  if (!session) return redirect('/webmail/login/');
  const { account } = session;
  const theme = String(account.data.settings.webmail?.userStyle ?? '').replace(/-dark$/, '');
  const page = services.client.page('index.html', bootstrapRecord(services, account, request, isSecure), theme);
  return pageAnswer(page, services.world.pictureOrigin);
}

/** The same record that the page carries, for clients that bring their own page. */
export function bootstrapAnswer(services: Services, request: IncomingMessage, isSecure: boolean): Answer {
  if (!services.hasBootstrap) return textAnswer(404, 'Not found.');
  const { sessions } = services.world;
  const session =
    sessions.withToken(headerOf(request, 'X-Token')) ?? sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]);
  if (!session) return rpcAnswer(failure('', sessionExpired()));
  const record = rpcAnswer(bootstrapRecord(services, session.account, request, isSecure));
  return { ...record, headers: { ...record.headers, 'Content-Type': 'application/json' } };
}

export function signInPage(services: Services, request: IncomingMessage, url: URL, isSecure: boolean): Answer {
  const { [SESSION_COOKIE]: secret, [TOKEN_COOKIE]: present } = cookiesOf(request);
  const session = services.world.sessions.withSecret(secret);
  if (session) {
    // other windows work with the token, so it stays; a page of the client without the right one would come back here
    return redirect('/webmail/', session.token === present ? [] : [cookie(TOKEN_COOKIE, session.token, isSecure)]);
  }
  // a token in use is good enough against forged forms, and another window still works with it
  const token = services.world.sessions.withToken(present) && present ? present : randomUUID();
  const page =
    services.client.page('login.html', signInValues(services, request, token)) ??
    bareSignInPage(token, url.searchParams.get('reason'));
  const answer = pageAnswer(page, services.world.pictureOrigin);
  return { ...answer, headers: { ...answer.headers, 'Set-Cookie': cookie(TOKEN_COOKIE, token, isSecure) } };
}

/** Takes the sign-in form. The place inside the client that the user wanted travels as `hash` and is kept either way. */
export async function signIn(
  services: Services,
  request: IncomingMessage,
  url: URL,
  isSecure: boolean,
): Promise<Answer> {
  const { fields, hash, isOwn } = await readForm(request, url);
  const back = (reason: string) => redirect(`/webmail/login/?reason=${reason}${hash}`);
  if (!isOwn) return back('expired');
  try {
    const account = findUser(services.world, fields.get('dedov_username') ?? '', fields.get('dedov_password') ?? '');
    if (account.data.secondFactor) {
      const step = services.secondSteps.begin(account);
      return redirect(CODE_PAGE + hash, [cookie(STEP_COOKIE, step, isSecure)]);
    }
    return letIn(services, account, hash, isSecure);
  } catch (error) {
    if (error instanceof ServerError) return back(error.code === ErrorCodeAccessDenied ? 'denied' : 'failure');
    throw error;
  }
}

/** What a sign-in page has sent, and the place inside the client that the user wanted. */
export async function readForm(request: IncomingMessage, { searchParams }: URL) {
  const fields = new URLSearchParams((await readBody(request, 100_000))?.toString('utf8'));
  const wanted = searchParams.get('hash');
  const token = cookiesOf(request)[TOKEN_COOKIE];
  return {
    fields,
    hash: wanted ? `#${wanted.replace(/[^\x21-\x7e]/gu, encodeURIComponent)}` : '',
    /** Other sites can send such a form, too, but don't know the token. */
    isOwn: Boolean(token) && fields.get('csrf_token') === token,
  };
}

export function letIn({ world }: Services, account: Account, hash: string, isSecure: boolean): Answer {
  const session = world.sessions.open(account);
  return redirect(`/webmail/${hash}`, [
    cookie(TOKEN_COOKIE, session.token, isSecure),
    cookie(SESSION_COOKIE, session.secret, isSecure),
  ]);
}

export function pageAnswer(page: string | undefined, frameOrigin: string): Answer {
  if (!page) return textAnswer(503, 'The web client has not been built yet: run "npm run build" first.');
  const policy = pagePolicy({ frames: frameOrigin });
  const answer = textAnswer(200, page, 'text/html; charset=utf-8');
  return { ...answer, headers: { ...answer.headers, 'Content-Security-Policy': policy } };
}
