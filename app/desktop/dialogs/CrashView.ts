/*
 * Draws the crash dialog and sends the user's report by a form post. The state of the report lives
 * in the view, not in the dialog state from the shell: sending changes it and calls the redraw
 * callback, which leads back to `view`. Quitting and restarting are left to the shell, by a
 * message.
 */
import type { DialogState, PageSetup } from '../../channels.ts';
import { html, type Markup, nothing } from '../../web/ui/render.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import { IpcEvents } from '../channel.ts';
import { button, details, heading } from './views.ts';

type Crash = DialogState & { page: 'crash' };

const SEND_TIMEOUT = 30_000;

/** Shown when the shell has failed; offers a report and a restart. */
export class CrashView {
  readonly #setup: PageSetup;
  readonly #redraw: () => void;
  /**
   * After `failed` the form stays and can be sent again; only `sent` takes it away.
   */
  #report: 'open' | 'sending' | 'sent' | 'failed' = 'open';

  constructor(setup: PageSetup, redraw: () => void) {
    this.#setup = setup;
    this.#redraw = redraw;
  }

  /**
   * The fields are hidden rather than left out, and `#send` reads what was typed from the document
   * by their ids.
   */
  view(crash: Crash): Markup {
    const quit = (restart: boolean) => () => IpcEvents.sendFromRender('quitProcess', restart);
    document.title = tr('Sorry, something went wrong.', 'crashDialog');
    // An empty address means that there is nowhere to report to, so only the two ways to quit
    // remain.
    const canReport = crash.reportAddress !== '' && this.#report !== 'sent';
    const sendText = this.#report === 'sending' ? tr('Sending…', 'crashDialog') : tr('Send report', 'crashDialog');
    const outcomes = {
      sent: tr('Thank you for report.', 'common'),
      failed: tr('The report could not be sent.', 'desktop'),
      open: tr('Please report this issue to your administrator.', 'crashDialog'),
    };
    return html`${heading('error', tr('Sorry, something went wrong.', 'crashDialog'))}
      <p role="status">${outcomes[this.#report === 'sending' ? 'open' : this.#report]}</p>
      <label ?hidden=${!canReport}>
        ${tr('What were you doing when this happened?', 'crashDialog')}<textarea class="textbox" id="userComment"></textarea>
      </label>
      <label ?hidden=${!canReport}>
        ${tr('Email address (optional):', 'crashDialog')}<input class="textbox" id="userEmail" type="email" />
      </label>
      ${details(html`<pre tabindex="0">${`${this.#setup.productName} ${this.#setup.version}, ${crash.platform}\n${crash.stack || crash.message}`}</pre>`)}
      <footer class="shellButtons">
        ${canReport ? button(sendText, () => this.#send(crash)) : nothing} ${button(tr('Quit', 'menu'), quit(false))}
        ${button(tr('Restart Quorvel', 'desktop'), quit(true), true)}
      </footer>`;
  }

  /**
   * The button stays clickable while a report is on its way, so a second click has to end here or
   * it would post twice.
   */
  async #send({ message, platform, reportAddress, stack }: Crash): Promise<void> {
    if (this.#report === 'sending') return;
    const typed = (id: string) => document.querySelector<HTMLInputElement>(`#${id}`)?.value ?? '';
    const body = new URLSearchParams({
      userComment: typed('userComment'),
      userEmail: typed('userEmail'),
      productName: this.#setup.productName,
      version: this.#setup.version,
      module: 'Desktop',
      userAgent: navigator.userAgent,
      platform,
      language: this.#setup.language,
      errorMessage: message,
      callStack: stack,
    });
    this.#report = 'sending';
    this.#redraw();
    try {
      // `no-cors` lets the post reach another origin without its consent, at the price of an
      // opaque answer whose `ok` is false even on success.
      const options = { method: 'POST', mode: 'no-cors', body, signal: AbortSignal.timeout(SEND_TIMEOUT) } as const;
      const { ok, type } = await fetch(reportAddress, options);
      // what a service of another origin has answered can't be read
      this.#report = ok || type === 'opaque' ? 'sent' : 'failed';
    } catch {
      // Reached when the network fails or the 30 seconds run out.
      this.#report = 'failed';
    }
    this.#redraw();
  }
}
