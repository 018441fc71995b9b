// The pages of the second factor: one asks for the code, the other enrols the user's authenticator app first.

import { encode } from 'uqr';
import type { PageSetup } from '../channels.ts';
import { EventBus, IpcEvents } from '../desktop/channel.ts';
import { addSignInTexts } from '../desktop/shellPage.ts';
import { pageAt } from '../pages.ts';
import { plainSigns } from '../web/ui/inputMethods.ts';
import { html, type Markup, nothing } from '../web/ui/render.ts';
import { t_browserInfo } from '../web/weblib/int/lib/browserInfo.ts';
import { type Attempt, attempt } from '../web/webmail/api/api.ts';
import { ErrorCodeSessionExpired } from '../web/webmail/api/catalogue/consts.ts';
import { translateServerError } from '../web/webmail/frame/utils/errors.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import { type ErrorCode, messageOf } from '../web/webmail/login/messages.ts';
import { type CardMessage, drawCard, entry, field, link, startCardPage, submitButton } from './card.ts';
import { goTo, QUIET, shellApi } from './signIn.ts';

const { Session } = shellApi;

/**
 * Statuses of the recovery call that have their own message; #recover() maps all others to
 * "recovery-email-problem".
 */
const RECOVERY_ANSWERS: Record<string, ErrorCode> = {
  TFARSuccess: 'recovery-sent',
  TFARNoPrimaryEmailError: 'recovery-no-primary-email',
};

class SecondStepPage {
  readonly #setup: PageSetup;
  /**
   * The address decides once which of the two pages this is; entries, hint and submit call follow
   * from it.
   */
  readonly #isEnrolling = pageAt(location.href) === 'setup';
  #secretKey = '';
  #isBusy = false;
  #error: string | undefined;
  #message: CardMessage | undefined;

  constructor(setup: PageSetup) {
    this.#setup = setup;
    this.#draw();
    // Must follow the draw, which creates the input. Seven signs leave room for a code typed as
    // "123 456"; #submit() takes the space out.
    Object.assign(field('code'), { inputMode: 'numeric', maxLength: 7 }).focus();
    if (this.#isEnrolling) void this.#enrol();
  }

  #draw(): void {
    const submit = (event: Event) => {
      event.preventDefault();
      void this.#submit();
    };
    const hint = this.#isEnrolling
      ? tr('Add this key to your authenticator app, then enter the code that it shows.', 'wlibLoginPage')
      : tr('Please enter 2FA Code using Google or Microsoft Authenticator Apps', 'wlibLoginPage');
    drawCard(
      this.#setup,
      this.#message,
      html`<p class="cardHint">${hint}</p>
        ${this.#secretKey ? this.#keyToScan() : nothing}
        <form id="container" novalidate @submit=${submit}>
          ${entry({ id: 'code', label: tr('2FA Code', 'wlibLoginPage'), error: this.#error })}
          ${entry({ id: 'recovery', label: tr('Recovery Email', 'wlibLoginPage'), hidden: !this.#isEnrolling })}
          ${submitButton(tr('Submit 2FA Code', 'wlibLoginPage'), this.#isBusy)}
        </form>
        <p class="cardLinks">
          ${this.#isEnrolling ? nothing : link(tr('Send a recovery code', 'login'), () => this.#recover())}
          ${link(tr('Cancel', 'common'), () => this.#giveUp())}
        </p>`,
    );
  }

  #keyToScan(): Markup {
    const { productName, username } = this.#setup;
    const account = encodeURIComponent(`${productName}:${username}`);
    const address = `otpauth://totp/${account}?${new URLSearchParams({ secret: this.#secretKey, issuer: productName })}`;
    // The border of 4 modules is the quiet zone that scanners need around a QR code.
    const { data, size } = encode(address, { border: 4 });
    // One path holds a unit square per dark module: column 5 in row 4 gives "M5 4h1v1h-1z". Light
    // modules add nothing.
    const path = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : ''))).join('');
    // The viewBox counts in modules, so every module is 3 pixels wide. The key is split for typing
    // by hand, "ABCDEFGHIJ" into "ABCD EFGH IJ"; the lookahead keeps a space from being added
    // after the last group.
    return html`<svg class="qrCode" width=${size * 3} height=${size * 3} viewBox="0 0 ${size} ${size}" aria-hidden="true">
        <path d=${path} shape-rendering="crispEdges" />
      </svg>
      <code class="secretKey">${this.#secretKey.replace(/.{4}(?=.)/g, '$& ')}</code>`;
  }

  /**
   * Runs after the first draw, so the recovery field is there to be filled. On failure #resultOf()
   * has set the message and no key is shown.
   */
  async #enrol(): Promise<void> {
    const result = this.#resultOf(await attempt(Session.setupUserTwoFA(QUIET)));
    this.#secretKey = result?.secretKey ?? '';
    field('recovery').value = result?.primaryEMailAddress ?? '';
    if (result && !result.status) this.#message = { kind: 'error', text: tr('Authorization failed', 'login') };
    this.#draw();
  }

  async #submit(): Promise<void> {
    const token = plainSigns(field('code').value).replace(/\s/g, '');
    if (this.#isBusy || !token) return;
    this.#isBusy = true;
    this.#error = this.#message = undefined;
    this.#draw();
    const result = this.#resultOf<{ status: string; noOfAttempts: number; shouldWaitFor?: number }>(
      await (this.#isEnrolling
        ? attempt(
            Session.submitUserTwoFA({ token, primaryEMailAddress: plainSigns(field('recovery').value).trim() }, QUIET),
          )
        : attempt(Session.authenticateUserTwoFA({ token }, QUIET))),
    );
    // #isBusy stays set, so no second code goes out while the page leaves or closes.
    if (result?.status === 'TFAASuccess') {
      this.#finish();
      return;
    }
    const numbers = { attempts: result?.noOfAttempts?.toString(), for: result?.shouldWaitFor?.toString() };
    // A wrong code is shown at the field, any other status on the card. Without a result neither
    // branch runs, because #resultOf() has set the message already.
    if (result?.status === 'TFAAInvalidTokenError') this.#error = messageFor('invalid-token', numbers).text;
    else if (result)
      this.#message = messageFor(result.status === 'TFAAMustWaitError' ? 'must-wait' : 'access-denied', numbers);
    this.#isBusy = false;
    this.#draw();
    // With the old code selected, the next one typed replaces it.
    field('code').focus();
    field('code').select();
  }

  /** In a window of its own the page renews the session of a main window that is still open. */
  #finish(): void {
    if (this.#setup.isMainWindow) {
      goTo('start', location.hash);
      return;
    }
    // Must come before close(), which ends this page.
    EventBus.dispatch({ type: 'session/renewed' });
    window.close();
  }

  async #recover(): Promise<void> {
    const result = this.#resultOf(await attempt(Session.recoverUserTwoFASecret(QUIET)));
    if (result) this.#message = messageFor(RECOVERY_ANSWERS[result.status] ?? 'recovery-email-problem');
    this.#draw();
  }

  /**
   * In a window of its own the page just closes and leaves the session alone. In the main window
   * the result of the logout is not looked at, so a refusal does not keep the user here, and a
   * timeout of 3000 instead of the 600,000 in QUIET keeps the wait short.
   */
  async #giveUp(): Promise<void> {
    if (!this.#setup.isMainWindow) {
      window.close();
      return;
    }
    await attempt(Session.logout({ quiet: true, timeout: 3000 }));
    await IpcEvents.ask('closeSession');
    goTo('login');
  }

  /** Nothing after a failure, which the card then shows. */
  #resultOf<R>(answer: Attempt<R>): R | undefined {
    // A failed answer may carry no error, hence the fallback text below.
    const [error] = answer.errors;
    if (answer.ok) return answer.result;
    if (error?.code === ErrorCodeSessionExpired) this.#message = messageFor('session-expired');
    else
      this.#message = {
        kind: 'error',
        text: error ? translateServerError(error) : tr('Authorization failed', 'login'),
      };
    return undefined;
  }
}

/** In the words of the web client's code page. */
function messageFor(code: ErrorCode, numbers?: { attempts?: string; for?: string }): CardMessage {
  const { headline, kind } = messageOf(code, {}, t_browserInfo, numbers);
  return { kind, text: headline };
}

void startCardPage().then(async (setup) => {
  // Awaited first, because the constructor draws at once with these texts.
  await addSignInTexts(setup);
  return new SecondStepPage(setup);
});
