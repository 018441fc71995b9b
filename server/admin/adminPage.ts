import type { IncomingMessage } from 'node:http';
import { type Answer, cookiesOf, redirect, SESSION_COOKIE } from '../http/answer.ts';
import { signInValues } from '../http/bootstrap.ts';
import { pageAnswer } from '../http/pages.ts';
import type { Services } from '../http/services.ts';

export const ADMIN_PAGE = '/admin/';

/** A stand-in for the web administration, on which the widget library can be tried. Any signed-in user may open it. */
export function adminPage(services: Services, request: IncomingMessage): Answer {
  const session = services.world.sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]);
  if (!session) return redirect('/webmail/login/');
  const { ACCEPT_LANGUAGES, SUPPORTED_LANGUAGES } = signInValues(services, request, '');
  const values = {
    ACCEPT_LANGUAGES,
    SUPPORTED_LANGUAGES,
    settings: { admin: session.account.data.settings.admin ?? {} },
  };
  return pageAnswer(services.pages.page('admin/index.html', values), services.world.pictureOrigin);
}
