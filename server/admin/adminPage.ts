/*
 * Answers a request for the administration's page. The cookie leads to the session, and without
 * one the browser is sent to the login. Otherwise the values for the page are picked from the same
 * sign-in and bootstrap records that the webmail uses, and are filled into the HTML.
 */
import type { IncomingMessage } from 'node:http';
import { type Answer, cookiesOf, redirect, SESSION_COOKIE } from '../http/answer.ts';
import { bootstrapRecord, signInValues } from '../http/bootstrap.ts';
import { pageAnswer } from '../http/pages.ts';
import type { Services } from '../http/services.ts';
import { ADMIN_API } from './api.ts';

export const ADMIN_PAGE = '/admin/';

/** A stand-in for the web administration, on which the widget library can be tried. Any signed-in user may open it. */
export function adminPage(services: Services, request: IncomingMessage): Answer {
  const session = services.world.sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]);
  if (!session) return redirect('/webmail/login/');
  const { ACCEPT_LANGUAGES, SUPPORTED_LANGUAGES } = signInValues(services, request, '');
  const { constants, userDetails } = bootstrapRecord(services, session, request);
  // `host.ts` reads `settings`, `reports` and the two language members by these names, and spreads
  // `reports` whole into the options of `t_webAssist`, so its keys must be the ones expected
  // there.
  const values = {
    ACCEPT_LANGUAGES,
    SUPPORTED_LANGUAGES,
    settings: { admin: session.account.data.settings.admin ?? {} },
    reports: {
      t_isEnabled: constants.IS_WEBASSIST_ENABLED,
      t_isSwitchOffPossible: !constants.IS_WEBASSIST_FORCED,
      t_switchOffUrl: ADMIN_API,
      t_serverOs: constants.OS,
      t_language: constants.DETECTED_LANGUAGE,
      t_email: userDetails.emails[0],
    },
  };
  return pageAnswer(services.pages.page('admin/index.html', values), services.world.pictureOrigin);
}
