/*
 * Serves the pages on which users choose the folders to synchronize, and the sign-in in front of
 * them. `serveIntegration` picks the answer from the session, the path and the HTTP method. A
 * shown page gets its folders from `readFolders` and its rows as ready markup through `page`. A
 * posted phone form goes to `savePhoneForm`, which writes the differences and then redirects, or
 * shows the form again with an error. Reading and writing both go through `runMethod`, so the
 * API's parameter checks hold here too.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Result } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { SyncFolder } from '../../app/web/webmail/api/catalogue/types.ts';
import { ServerError } from '../api/errors.ts';
import {
  type Answer,
  cookiesOf,
  INTEGRATION_COOKIE,
  readBody,
  redirect,
  SESSION_COOKIE,
  send,
} from '../http/answer.ts';
import { languagesOf, signInValues } from '../http/bootstrap.ts';
import { pageAnswer, signIn, signInForm } from '../http/pages.ts';
import { orderedError, runMethod } from '../http/rpc.ts';
import type { Services } from '../http/services.ts';
import type { Session } from '../world/session.ts';
import { dialogRows, phoneRows } from './rows.ts';

const HOME = '/integration/';
const PHONE = '/integration/mobile/';
const DIALOG = '/integration/mobile/dialog';
const WRITE = 'Integration.setASyncFolderList';

/** The sign-in page is in another folder here, and the client isn't loaded after it. */
const SIGN_IN = { t_pathToTranslations: '/webmail/translations', t_preloadScripts: [], t_lowerMessage: '' };

export const isIntegrationPage = (path: string): boolean => [HOME, PHONE, DIALOG].includes(path);

/** The three pages of sync folders. They take the login of the web client, or one of their own. */
export async function serveIntegration(
  services: Services,
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  isSecure: boolean,
): Promise<void> {
  const { [SESSION_COOKIE]: secret, [INTEGRATION_COOKIE]: token } = cookiesOf(request);
  // The cookie of the web client is tried first. The integration token counts only if that one
  // opens no session.
  const session = services.world.sessions.withSecret(secret) ?? services.world.integrationSessions.withToken(token);
  const isPost = request.method === 'POST';
  // Signing in comes before the session checks, so it works without a session and also while an
  // older one is still open.
  if (url.pathname === HOME && isPost)
    return send(response, await signIn(services, request, url, isSecure, 'integration'));
  if (!session && url.pathname === HOME) return send(response, signInPage(services, request, isSecure));
  // A form sent after the session has ended gets a reason to show; someone who merely opens a page
  // is led to the sign-in without one.
  if (!session) return send(response, redirect(isPost ? `${HOME}?reason=expired` : HOME));
  if (url.pathname === PHONE && isPost) return savePhoneForm(services, session, request, response);

  const values = languagesOf(services, request, url.searchParams.get('lang'));
  if (url.pathname === HOME) return send(response, page(services, 'integration/index.html', values));
  const folders = await readFolders(services, session);
  // `saved` is in the address only after the redirect of a successful save, and makes the phone
  // page confirm it.
  send(
    response,
    url.pathname === DIALOG
      ? page(services, 'integration/mobile/dialog.html', values, { rows: dialogRows(folders) })
      : phonePage(services, session, folders, { ...values, isSaved: url.searchParams.has('saved') }),
  );
}

function signInPage(services: Services, request: IncomingMessage, isSecure: boolean): Answer {
  return signInForm(services, request, isSecure, (token) => {
    // `t_defaults` follows the spread, so `SIGN_IN` replaces any defaults among the sign-in
    // values.
    const values = { ...signInValues(services, request, token), t_defaults: SIGN_IN };
    return pageAnswer(services.client.page('login.html', values), services.world.pictureOrigin);
  });
}

/** The form holds nothing but boxes and its two buttons, which carry the token. Its faults are those of the method. */
async function savePhoneForm(
  services: Services,
  session: Session,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  // A missing body becomes an empty set of fields. It then has no token and is refused by the next
  // check.
  const fields = new URLSearchParams((await readBody(request, 10_000_000))?.toString('utf8'));
  // The page is shown again with the stored choice, not with the ticks just sent, since nothing in
  // this form is to be believed.
  if (fields.get('csrf_token') !== session.token) {
    const values = { ...languagesOf(services, request), error: { message: 'Invalid session.' } };
    return send(response, phonePage(services, session, await readFolders(services, session), values));
  }
  // a browser sends neither the boxes without a tick nor the disabled ones
  const ticked = new Set(fields.getAll('folder'));
  const held = await readFolders(services, session);
  // A disabled box is never sent, so its folder keeps the state it had; otherwise each save would
  // switch it off.
  const chosen = held.map((folder) =>
    folder.isSelectable ? { ...folder, synchronize: ticked.has(folder.id ?? '') } : folder,
  );
  // Only changed folders are written. If A is on and B is off, a form with just B ticked sends
  // both, and one with just A ticked sends an empty list. `chosen` is mapped from `held`, so the
  // same index means the same folder.
  const call = {
    method: WRITE,
    params: { folders: chosen.filter(({ synchronize }, n) => synchronize !== held[n].synchronize) },
  };
  const target = { ...call, user: session.account.login };
  const fault = services.faults.take(target);
  // Shows `chosen` rather than the stored state, so the user's ticks survive the error.
  const failed = ({ message, messageParameters }: { message?: string; messageParameters?: object }) =>
    phonePage(services, session, chosen, { ...languagesOf(services, request), error: { message, messageParameters } });

  await services.faults.serve(fault, target, response, async () => {
    try {
      if (fault?.kind === 'error') throw orderedError(fault);
      const { result } = await runMethod(services, session, call, session.ended, fault);
      // The method reports refused folders in its result instead of throwing. The page has room
      // for one message, so the first is shown.
      const [error] = (result as Result<typeof WRITE>).errors ?? []; // that method has just run
      // After the redirect, loading the page again repeats a plain read and not the form.
      return error ? failed(error) : redirect(`${PHONE}?saved`);
    } catch (error) {
      if (error instanceof ServerError) return failed(error);
      throw error;
    }
  });
}

async function readFolders(services: Services, session: Session): Promise<SyncFolder[]> {
  // `as const` keeps the method name a literal type, from which `Result` below finds the type of
  // the answer.
  const call = { method: 'Integration.getASyncFolderList', params: {} } as const;
  const { result } = await runMethod(services, session, call, session.ended);
  return (result as Result<typeof call.method>).list ?? []; // that method has just run
}

/**
 * The token goes into the form here and is compared with the session's when the form comes back.
 */
function phonePage(services: Services, { token }: Session, folders: readonly SyncFolder[], values: object): Answer {
  return page(services, 'integration/mobile/phone.html', values, { rows: phoneRows(folders), token });
}

/** @param parts markup for the places that the page marks as `<!--name-->` */
function page({ pages, world }: Services, name: `${string}.html`, values: object, parts: Record<string, string> = {}) {
  // The replacement is a function, so a `$` in a folder's name stays a plain character. A mark
  // without a part is removed.
  const filled = pages.page(name, values)?.replace(/<!--(\w+)-->/g, (_mark, part: string) => parts[part] ?? '');
  return pageAnswer(filled, world.pictureOrigin);
}
