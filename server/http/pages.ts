import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { type ForeignSources, pagePolicy } from '../../app/platform/contentPolicy.ts';
import { ErrorCodeAccessDenied } from '../../app/web/webmail/api/catalogue/consts.ts';
import { languageOf } from '../../app/web/webmail/locale/loadLanguage.ts';
import { ServerError } from '../api/errors.ts';
import { findUser } from '../api/session.ts';
import type { Account } from '../world/account.ts';
import {
  type Answer,
  cookie,
  cookiesOf,
  headerOf,
  INTEGRATION_COOKIE,
  readBody,
  redirect,
  rpcAnswer,
  SESSION_COOKIE,
  STEP_COOKIE,
  TOKEN_COOKIE,
  textAnswer,
  withCookies,
} from './answer.ts';
import { bootstrapRecord, signInValues } from './bootstrap.ts';
import { failure, sessionExpired } from './rpc.ts';
import type { Services } from './services.ts';
import { bareSignInPage } from './signInPage.ts';

/** The second step for users who need a code after the password. */
export const CODE_PAGE = '/webmail/login/2fa';

/** What a user signs in to, and the place inside the client. */
export interface Destination {
  target: 'webmail' | 'integration';
  hash: string;
}

/** The page of the client, or a redirect to the sign-in page. */
export function clientPage(services: Services, request: IncomingMessage): Answer {
  const session = services.world.sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]);
  if (!session) return redirect('/webmail/login/');
  const { account } = session;
  const theme = String(account.data.settings.webmail?.userStyle ?? '').replace(/-dark$/, '');
  const record = bootstrapRecord(services, session, request);
  const page = services.client.page('index.html', record, theme);
  const language = languageOf(record.settings.webmail.lang, record.constants.DETECTED_LANGUAGE);
  return pageAnswer(page && withTexts(page, services, language), services.world.pictureOrigin);
}

/** Lets the browser fetch the texts beside the client's script, which asks for them as soon as it runs. */
function withTexts(page: string, { client }: Services, language: string): string {
  if (language === 'en' || !client.languages.some(({ code }) => code === language)) return page;
  const build = /<html[^>]*\bdata-build="(\w+)"/.exec(page)?.[1];
  const link = `<link rel="preload" as="fetch" crossorigin href="translations/${language}.js?v=${build}">`;
  return page.replace('<script', `${link}\n    <script`);
}

/** The same record that the page carries, for clients that bring their own page. */
export function bootstrapAnswer(services: Services, request: IncomingMessage): Answer {
  if (!services.hasBootstrap) return textAnswer(404, 'Not found.');
  const { sessions } = services.world;
  const session =
    sessions.withToken(headerOf(request, 'X-Token')) ?? sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]);
  if (!session) return rpcAnswer(failure('', sessionExpired()));
  const record = rpcAnswer(bootstrapRecord(services, session, request));
  return { ...record, headers: { ...record.headers, 'Content-Type': 'application/json' } };
}

/** @param draw another page in place of the usual one */
export function signInPage(
  services: Services,
  request: IncomingMessage,
  url: URL,
  isSecure: boolean,
  draw = (token: string) => usualSignInPage(services, request, url, token),
): Answer {
  const { [SESSION_COOKIE]: secret, [TOKEN_COOKIE]: present } = cookiesOf(request);
  const session = services.world.sessions.withSecret(secret);
  if (!session) return signInForm(services, request, isSecure, draw);
  // other windows work with the token, so it stays; a page of the client without the right one would come back here
  return redirect('/webmail/', session.token === present ? [] : [cookie(TOKEN_COOKIE, session.token, isSecure)]);
}

/** A page that asks for a password, with the token that keeps other sites from sending its form. */
export function signInForm(
  { world }: Services,
  request: IncomingMessage,
  isSecure: boolean,
  draw: (token: string) => Answer,
): Answer {
  const present = cookiesOf(request)[TOKEN_COOKIE];
  // a token in use is good enough against forged forms, and another window still works with it
  const token = world.sessions.withToken(present) && present ? present : randomUUID();
  return withCookies(draw(token), [cookie(TOKEN_COOKIE, token, isSecure)]);
}

function usualSignInPage(services: Services, request: IncomingMessage, url: URL, token: string): Answer {
  const values = {
    ...signInValues(services, request, token),
    ...(services.site.hasProbe && probeOf(services, request)),
  };
  const page = services.client.page('login.html', values) ?? bareSignInPage(token, url.searchParams.get('reason'));
  return pageAnswer(page, services.world.pictureOrigin);
}

/** The picture comes from the encrypted address where there is one: it loads once the browser trusts the certificate. */
function probeOf({ ports }: Services, { headers }: IncomingMessage) {
  const origin = ports.https ? `https://${headers.host?.replace(/:\d+$/, '')}:${ports.https}` : '';
  return { t_isSsoEnabled: true, t_ssoProbeUrl: `${origin}/logo.png`, t_ssoSolveUrl: `${origin}/certificate/` };
}

/** Takes the sign-in form. The place inside the client that the user wanted travels as `hash` and is kept either way. */
export async function signIn(
  services: Services,
  request: IncomingMessage,
  url: URL,
  isSecure: boolean,
  target: Destination['target'] = 'webmail',
): Promise<Answer> {
  const { fields, hash, isOwn } = await readForm(request, url);
  const back = (reason: string) => backToSignIn({ target, hash }, reason);
  if (!isOwn) return back('expired');
  try {
    const account = findUser(services.world, fields.get('dedov_username') ?? '', fields.get('dedov_password') ?? '');
    return afterFirstStep(services, account, { target, hash }, isSecure);
  } catch (error) {
    if (error instanceof ServerError) return back(error.code === ErrorCodeAccessDenied ? 'denied' : 'failure');
    throw error;
  }
}

export function backToSignIn({ hash, target }: Destination, reason: string): Answer {
  return redirect(`${target === 'integration' ? '/integration/' : '/webmail/login/'}?reason=${reason}${hash}`);
}

/** Every way in ends here, so that none passes by the second factor. */
export function afterFirstStep(services: Services, account: Account, to: Destination, isSecure: boolean): Answer {
  if (!account.data.secondFactor) return letIn(services, account, to, isSecure);
  return redirect(codePageFor(to), [cookie(STEP_COOKIE, services.secondSteps.begin(account), isSecure)]);
}

/** The page of codes sends the parameters of its address on, and `target` with them. */
export function codePageFor({ hash, target }: Destination, told: Record<string, string> = {}): string {
  const query = String(new URLSearchParams(target === 'webmail' ? told : { ...told, target }));
  return `${CODE_PAGE}${query && '?'}${query}${hash}`;
}

/** What a sign-in page has sent, and the place inside the client that the user wanted. */
export async function readForm(request: IncomingMessage, { searchParams }: URL) {
  const fields = new URLSearchParams((await readBody(request, 100_000))?.toString('utf8'));
  const wanted = searchParams.get('hash');
  const token = cookiesOf(request)[TOKEN_COOKIE];
  return {
    fields,
    hash: wanted ? `#${wanted.replace(/[^\x21-\x7e]/gu, encodeURIComponent)}` : '',
    /** other sites can send such a form too, but don't have the token */
    isOwn: Boolean(token) && fields.get('csrf_token') === token,
  };
}

export function letIn({ world }: Services, account: Account, { hash, target }: Destination, isSecure: boolean): Answer {
  if (target === 'integration') {
    const { token } = world.integrationSessions.open(account);
    return redirect('/integration/', [cookie(INTEGRATION_COOKIE, token, isSecure)]);
  }
  const session = world.sessions.open(account);
  return redirect(`/webmail/${hash}`, [
    cookie(TOKEN_COOKIE, session.token, isSecure),
    cookie(SESSION_COOKIE, session.secret, isSecure),
  ]);
}

export function pageAnswer(page: string | undefined, frameOrigin: string, more: ForeignSources = {}): Answer {
  if (!page) return textAnswer(503, 'The web client has not been built yet: run "npm run build" first.');
  const policy = pagePolicy({ frames: frameOrigin, media: frameOrigin, ...more });
  const answer = textAnswer(200, page, 'text/html; charset=utf-8');
  return { ...answer, headers: { ...answer.headers, 'Content-Security-Policy': policy } };
}
