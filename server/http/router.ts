/*
 * Sends each request to the code that answers it, by method and path. The order of the tests
 * matters: POST calls and forms come first, then handlers that see any method, then a barrier that
 * lets only GET and HEAD through to downloads, updates and pages. Some handlers write the response
 * themselves; others return an `Answer`, which is sent here.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { ADMIN_PAGE, adminPage } from '../admin/adminPage.ts';
import { ADMIN_API, adminApi } from '../admin/api.ts';
import { INTEGRATION_API, integrationApi } from '../integration/api.ts';
import { isIntegrationPage, serveIntegration } from '../integration/pages.ts';
import { GRAPH_PATH, serveGraph } from '../microsoft/graph.ts';
import { serveSide } from '../side/side.ts';
import { loginPage, takeAssertion } from '../sso/page.ts';
import { CONSUMER_PATH } from '../sso/providers.ts';
import { type Answer, addressOf, redirect, send, textAnswer } from './answer.ts';
import { builtFile } from './builtFiles.ts';
import { codePage, takeCode } from './codePage.ts';
import { serveDownload } from './downloads.ts';
import { bootstrapAnswer, CODE_PAGE, clientPage, signIn } from './pages.ts';
import { plainPage } from './plainPages.ts';
import { PLUGINS_PATH, pluginFile } from './plugins.ts';
import { serveReport } from './reports.ts';
import { serveCall } from './rpc.ts';
import type { Services } from './services.ts';
import { serveUpload } from './uploads.ts';

const CLIENT = '/webmail/';
const API = `${CLIENT}api/jsonrpc/`;
/**
 * A POST to either address is the sign-in form. A GET of the first one draws the page instead, in
 * `page` below.
 */
const SIGN_IN_FORMS = [`${CLIENT}login/`, `${CLIENT}login/dologin`];

/** Answers every request of the server's own origin. */
export async function route(
  services: Services,
  request: IncomingMessage,
  response: ServerResponse,
  isSecure: boolean,
): Promise<void> {
  const url = addressOf(request);
  const path = url.pathname;
  const isPost = request.method === 'POST';
  if (isPost && path === API) return serveCall(services, request, response, isSecure);
  // The same call handler as above, but with another set of methods; the integration calls below
  // work likewise.
  if (isPost && path === ADMIN_API) return serveCall(services, request, response, isSecure, adminApi);
  if (isPost && path === `${API}attachment-upload`) return serveUpload(services, request, response, false);
  if (isPost && path === `${API}image-upload`) return serveUpload(services, request, response, true);
  if (isPost && path === INTEGRATION_API) return serveCall(services, request, response, isSecure, integrationApi);
  if (isPost && path === '/report/') return serveReport(services, request, response);
  // Stands before the method barrier, so integration pages receive their own POST requests too.
  if (isIntegrationPage(path)) return serveIntegration(services, request, response, url, isSecure);
  if (isPost && SIGN_IN_FORMS.includes(path)) return send(response, await signIn(services, request, url, isSecure));
  if (isPost && path === CODE_PAGE) return send(response, await takeCode(services, request, url, isSecure));
  // Also before the barrier: the side handler gets every method, and the path without its prefix.
  if (path.startsWith('/test/')) return serveSide(services, request, response, path.slice('/test/'.length));
  // Everything below may rely on the method being GET or HEAD. A POST that matched nothing above
  // ends here with 405.
  if (request.method !== 'GET' && request.method !== 'HEAD') return send(response, textAnswer(405, 'Not allowed.'));
  // Compared by prefix, unlike the calls above, because the kind and id of the file follow in the
  // path.
  if (path.startsWith(`${CLIENT}api/download/`)) return serveDownload(services, request, response, url, isSecure);
  if (path.startsWith(`${GRAPH_PATH}/`)) return serveGraph(services, request, response, url, isSecure);
  // A true result means that the request has been taken over, so nothing more may be sent.
  if (services.updates.serve(request, response, url, isSecure)) return;
  send(response, page(services, request, url, isSecure));
}

function page(services: Services, request: IncomingMessage, url: URL, isSecure: boolean): Answer {
  switch (url.pathname) {
    case '/':
    case '/webmail':
      // The slash matters: the client's page refers to files by relative addresses such as
      // "translations/de.js", which resolve below "/webmail/" only with it.
      return redirect(CLIENT);
    case CLIENT:
      return clientPage(services, request);
    case `${CLIENT}login/`:
      return loginPage(services, request, url, isSecure);
    case CONSUMER_PATH:
      return takeAssertion(services, request, url, isSecure);
    case '/integration':
      return redirect('/integration/');
    case CODE_PAGE:
      return codePage(services, request);
    case `${CLIENT}login`:
      // Keeps the query, so that a `reason` or a wanted `hash` survives the redirect.
      return redirect(`${CLIENT}login/${url.search}`);
    case '/admin':
      return redirect(ADMIN_PAGE);
    case ADMIN_PAGE:
      return adminPage(services, request);
    case `${CLIENT}bootstrap`:
      return bootstrapAnswer(services, request);
  }
  if (url.pathname.startsWith(PLUGINS_PATH)) return pluginFile(services, url.pathname);
  // The built files come last because `builtFile` answers 404 itself and leaves nothing to fall
  // back on.
  return plainPage(url.pathname) ?? builtFile(services, request, url);
}
