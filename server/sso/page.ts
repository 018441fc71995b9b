/*
 * Serves the login page with single sign-on and takes the provider's answer. A relay state links
 * the two: `loginPage` puts it into a cookie and into the providers' parameters, the ticket keeps
 * it, and `takeAssertion` redeems the ticket only with the cookie of the same browser.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { SsoRecord } from '../../app/web/shared/sso_login/settings.ts';
import { type Answer, cookie, cookiesOf, RELOGIN_COOKIE, redirect, withCookies } from '../http/answer.ts';
import { signInValues } from '../http/bootstrap.ts';
import { afterFirstStep, pageAnswer, signInPage } from '../http/pages.ts';
import type { Services } from '../http/services.ts';
import { CONSUMER_PATH, identityProviders } from './providers.ts';

/** Ties a provider's answer to the browser that has asked for it. */
const STATE_COOKIE = 'SSO_QUORVEL_WEBMAIL';

/** The page of single sign-on where that is switched on, else the usual one. */
export function loginPage(services: Services, request: IncomingMessage, url: URL, isSecure: boolean): Answer {
  const { reloginId, singleSignOn } = services.site;
  if (!singleSignOn) return signInPage(services, request, url, isSecure);
  return signInPage(services, request, url, isSecure, (token) => {
    const { csrfToken, ...languages } = signInValues(services, request, token);
    // An existing state is kept, so a login page opened earlier in another tab still matches the
    // cookie. A value with other characters than letters, digits, `_` and `-`, such as `a b`, is
    // dropped for a new UUID.
    const relayState = /^[\w-]+$/.exec(cookiesOf(request)[STATE_COOKIE] ?? '')?.[0] ?? randomUUID();
    const own = new URL(`${isSecure ? 'https' : 'http'}://${request.headers.host}`);
    const reloginPort = services.ports.https;
    const record: SsoRecord = {
      csrfToken,
      constants: { ...singleSignOn.branding, ...languages },
      ssoLogin: {
        offerUsernamePassword: singleSignOn.offer ?? 'link',
        identityProviders: [...identityProviders(services, relayState), ...(singleSignOn.moreProviders ?? [])],
        AssertionConsumerURL: own.origin + CONSUMER_PATH,
        reloginPort,
      },
    };
    const { pictureOrigin } = services.world;
    const sources = { forms: pictureOrigin, requests: `wss://${own.hostname}:${reloginPort ?? 2443}` };
    return withCookies(pageAnswer(services.client.page('sso.html', record), pictureOrigin, sources), [
      cookie(STATE_COOKIE, relayState, isSecure),
      ...(reloginId ? [cookie(RELOGIN_COOKIE, reloginId, isSecure)] : []),
    ]);
  });
}

/** Accepts a provider's answer. It replaces the password only: the second factor is still needed. */
export function takeAssertion(services: Services, request: IncomingMessage, url: URL, isSecure: boolean): Answer {
  // Redeeming comes first and uses the ticket up, even when the account turns out to be denied or
  // single sign-on has been switched off meanwhile. A missing ticket is looked up as an empty id
  // and ends as expired.
  const account = services.sso.redeem(url.searchParams.get('ticket') ?? '', cookiesOf(request)[STATE_COOKIE]);
  if (!account || !services.site.singleSignOn) return redirect('/webmail/login/?reason=expired');
  if (account.data.isDenied) return redirect('/webmail/login/?reason=denied');
  return afterFirstStep(services, account, { target: 'webmail', hash: '' }, isSecure);
}
