// The sign-in page of the desktop program.

import type { PageSetup } from '../channels.ts';
import { IpcEvents } from '../desktop/channel.ts';
import { shell } from '../desktop/shell.ts';
import { plainSigns } from '../web/ui/inputMethods.ts';
import { html } from '../web/ui/render.ts';
import { translateServerError } from '../web/webmail/frame/utils/errors.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import { type CardMessage, drawCard, entry, field, link, startCardPage, submitButton } from './card.ts';
import { goTo, signIn } from './signIn.ts';

/**
 * Each name is also the id of the entry on the card, which lets #submit() hand a key of #errors to
 * field().
 */
type FieldName = 'email' | 'password' | 'server';

/** "Basic" finds the server by the mail address's domain; "Advanced" has a field for it. */
class LoginPage {
  readonly #setup: PageSetup;
  /**
   * Starts on when a server is already configured, and is switched on when none can be found or
   * reached.
   */
  #isAdvanced: boolean;
  #isBusy = false;
  #errors: Partial<Record<FieldName, string>> = {};
  #message: CardMessage | undefined;

  constructor(setup: PageSetup) {
    const query = new URLSearchParams(location.search);
    this.#setup = setup;
    this.#isAdvanced = setup.server !== '';
    if (query.has('refused')) this.#message = { kind: 'error', text: tr('Authorization failed', 'login') };
    if (query.has('wrongPassword')) this.#errors.password = tr('Invalid credentials', 'login');
    // The inputs exist only after this draw, so the fields are filled below it. The server entry
    // is drawn in Basic mode as well, merely hidden.
    this.#draw();
    field('email').value = setup.username;
    // the client has asked for the encrypted address of the same host
    const server = query.has('secure') && setup.server ? new URL(setup.server).hostname : setup.server;
    field('server').value = query.has('secure') ? `https://${server}` : server.replace(/^https:\/\//, '');
    field(setup.username ? 'password' : 'email').focus();
  }

  #draw(): void {
    const { email, password, server } = this.#errors;
    const submit = (event: Event) => {
      event.preventDefault();
      void this.#submit();
    };
    drawCard(
      this.#setup,
      this.#message,
      html`<form id="container" novalidate @submit=${submit}>
          ${entry({ id: 'email', label: tr('Email', 'login'), error: email })}
          ${entry({ id: 'password', label: tr('Password', 'login'), type: 'password', error: password })}
          ${entry({ id: 'server', label: tr('Server', 'login'), error: server, hidden: !this.#isAdvanced })}
          ${submitButton(tr('Login', 'login', { t_comment: 'a button: sign in' }), this.#isBusy)}
        </form>
        <p class="cardLinks">
          ${link(this.#isAdvanced ? tr('Basic', 'login', { t_comment: 'simple form of the sign-in, by an email address' }) : tr('Advanced', 'login', { t_comment: 'form of the sign-in that also asks for the server' }), () => this.#toggleAdvanced())}
        </p>`,
    );
  }

  #toggleAdvanced(): void {
    this.#isAdvanced = !this.#isAdvanced;
    this.#errors = {};
    this.#draw();
    if (this.#isAdvanced) field('server').focus();
  }

  /**
   * Locks the form, runs one attempt and shows its outcome. On success #isBusy stays set, so that
   * nothing can be submitted while the page leaves.
   */
  async #submit(): Promise<void> {
    if (this.#isBusy) return;
    this.#isBusy = true;
    this.#errors = {};
    this.#message = undefined;
    this.#draw();
    if (await this.#logIn()) return;
    this.#isBusy = false;
    // Drawn before the focus is set: #logIn() may have switched to Advanced, and a server field
    // that is still hidden can't take the focus.
    this.#draw();
    const [wrong] = Object.keys(this.#errors);
    if (!wrong) return;
    field(wrong).focus();
    field(wrong).select();
  }

  /** True when the page is leaving. */
  async #logIn(): Promise<boolean> {
    // Basic needs exactly one "@" with text on both sides, so "anna" passes only in Advanced. The
    // password is not trimmed, since spaces can belong to it.
    const [username, password] = [plainSigns(field('email').value).trim(), field('password').value];
    // a user name without a domain is possible when the server is given
    if (!(this.#isAdvanced ? /^\S+$/ : /^[^\s@]+@[^\s@]+$/).test(username)) {
      return this.#refuse('email', tr('Invalid email address', 'login'));
    }
    if (!password) return this.#refuse('password', tr('Invalid email and/or password', 'login'));
    const server = this.#isAdvanced ? field('server').value : await this.#findServer(username);
    if (server === undefined) return false;
    // signIn() takes no server, so the account must be set before it runs.
    if (!(await IpcEvents.ask('setAccount', { server, username }))) {
      return this.#refuse('server', tr('Invalid server value', 'login'));
    }

    const outcome = await signIn(username, password, this.#setup.version);
    switch (outcome.kind) {
      case 'wrongPassword':
        await shell.passwordStore.delete('login');
        return this.#refuse('password', tr('Invalid email and/or password', 'login'));
      case 'unreachable':
        this.#isAdvanced = true;
        // Fills in the server that was found by the domain, but keeps what the user has typed.
        field('server').value ||= server;
        return this.#refuse(
          'server',
          (await IpcEvents.ask('isCertificateRejected'))
            ? tr('Invalid certificate', 'login')
            : tr('Server was not found', 'login'),
        );
      case 'refused':
        this.#message = { kind: 'error', text: translateServerError(outcome.error) };
        return false;
      default:
        // The password was right even if a second step follows, so it is stored in all these
        // cases, and before goTo() replaces the page.
        await shell.passwordStore.set('login', password);
        // "code" and "setup" are page names as they stand; only "signedIn" has to become "start".
        goTo(outcome.kind === 'signedIn' ? 'start' : outcome.kind, location.hash);
        return true;
    }
  }

  async #findServer(address: string): Promise<string | undefined> {
    const { isTimedOut, server } = await IpcEvents.ask('findServer', address.split('@')[1]);
    if (server) return server;
    const text = isTimedOut ? tr('Timed out while searching', 'login') : tr('Unable to locate your account.', 'login');
    this.#message = { kind: 'warning', text };
    this.#isAdvanced = true;
    this.#refuse('server', tr('Please enter server manually.', 'login'));
    return undefined;
  }

  /**
   * Replaces all earlier errors, so at most one field is marked. The constant false lets #logIn()
   * return the call directly.
   */
  #refuse(name: FieldName, text: string): false {
    this.#errors = { [name]: text };
    return false;
  }
}

void startCardPage().then((setup) => new LoginPage(setup));
