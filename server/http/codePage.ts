/*
 * Shows and takes the second step of signing in, for accounts that need a code after the password.
 * The step cookie ties both requests to the entry in `services.secondSteps`. A refused code leads
 * back to the code page, an unknown step to the sign-in page, and an accepted code goes on to
 * `letIn`, which opens the session.
 */
import type { IncomingMessage } from 'node:http';
import { type Answer, cookiesOf, redirect, STEP_COOKIE, TOKEN_COOKIE } from './answer.ts';
import { signInValues } from './bootstrap.ts';
import { backToSignIn, codePageFor, type Destination, letIn, pageAnswer, readForm } from './pages.ts';
import type { Services } from './services.ts';

/** The page where people type the code of their authenticator app, or set the app up. */
export function codePage(services: Services, request: IncomingMessage): Answer {
  const { [STEP_COOKIE]: step, [TOKEN_COOKIE]: token = '' } = cookiesOf(request);
  const found = services.secondSteps.find(step);
  if (!found) return redirect('/webmail/login/?reason=expired');
  const { key, isEnrolled, recoveryAddress } = found.factor;
  // The key goes into the page only while the app isn't set up yet. `keyMessage` splits it into
  // groups of four without a trailing space: "ABCDEFGH" becomes "ABCD EFGH".
  const page = services.client.page('2fa.html', {
    ...signInValues(services, request, token),
    isSetup: !isEnrolled,
    t_defaults: isEnrolled ? {} : { primaryEmail: recoveryAddress, t_upperMessage: keyMessage(key) },
  });
  return pageAnswer(page, services.world.pictureOrigin);
}

export async function takeCode(
  services: Services,
  request: IncomingMessage,
  url: URL,
  isSecure: boolean,
): Promise<Answer> {
  const { fields, hash, isOwn } = await readForm(request, url);
  const { [STEP_COOKIE]: step = '' } = cookiesOf(request);
  const found = services.secondSteps.find(step);
  const to: Destination = { target: fields.get('target') === 'integration' ? 'integration' : 'webmail', hash };
  // Stands before the check, so that a form without the right token never gets a code tried.
  if (!found || !isOwn) return backToSignIn(to, 'expired');
  const { account, factor } = found;
  const refusal = services.secondSteps.check(step, factor, fields.get('dedov_2facode') ?? '');
  if (refusal) return redirect(codePageFor(to, refusal));
  // Changed only after the code was accepted. A blank or missing field keeps the old address.
  factor.recoveryAddress = fields.get('dedov_primaryemail')?.trim() || factor.recoveryAddress;
  return letIn(services, account, to, isSecure);
}

/** The page adds to `keyHint` what the key is for. */
const keyMessage = (key: string) =>
  `<p id="keyHint"></p>
  <p><code>${key.replace(/.{4}(?=.)/g, '$& ')}</code></p>`;
