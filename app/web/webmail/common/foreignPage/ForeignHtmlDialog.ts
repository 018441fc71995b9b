import { Button } from '../../../ui/buttons/Button.ts';
import { Window } from '../../../ui/floating/Window.ts';
import { child, html, nothing, render } from '../../../ui/render.ts';
import { whenTypingPauses } from '../../../ui/typing.ts';
import { attempt, Session } from '../../api/api.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { tr } from '../../locale/translate.ts';
import { isSlowToPaint, removeStyles } from '../html/paintCost.ts';
import { filterHtml, MAIL_SCOPE } from '../html/strings/filterHtml.ts';
import './ForeignHtmlDialog.css';

export type ForeignPage = Pick<CallResponse, 'status' | 'statusText' | 'responseText' | 'getAllResponseHeaders'>;

/** Enough to see what it is; the rest would only cost time. */
const LONGEST_PAGE = 100_000;

/** In milliseconds. A server that starts anew is back within seconds. */
const ASKS_AGAIN_AFTER = 3000;

let shown: ForeignHtmlDialog | undefined;

/** All requests get the same page, so it is shown once. It takes the focus, and so waits until nobody is typing. */
export function showForeignPage(page: ForeignPage): void {
  if (shown && !shown.destroyed) return;
  const dialog = new ForeignHtmlDialog(page);
  shown = dialog;
  const callOff = whenTypingPauses(() => dialog.show());
  if (callOff) dialog.own(callOff);
}

/**
 * Shows a page that came in place of the server's answer, such as the login page of a hotel's network. It closes when the
 * server answers again.
 */
export class ForeignHtmlDialog extends Window {
  static override readonly alias: string = 'foreignhtmldialog';
  static override readonly cls: string = 'panel window foreignHtmlDialog';

  readonly #heading: string[];
  readonly #preview = document.createElement('div');
  readonly #nextQuestion = this.timer(() => void this.#askServer());

  constructor(page: ForeignPage, reload = () => location.reload()) {
    super({
      itemId: 'foreignHtmlDialog',
      title: tr('Unexpected response', 'common'),
      width: 580,
      height: 360,
      fitViewport: true,
      closable: true,
      alwaysOnTop: true,
      // not the default button: the dialog may open while the user is typing, and Enter would reload the page
      buttons: [new Button({ itemId: 'btnOk', text: tr('OK', 'common'), run: reload })],
    });
    const text = page.responseText.slice(0, LONGEST_PAGE);
    const status = page.status ? [page.status, page.statusText].filter(Boolean).join(': ') : '';
    this.#heading = [status, /<title>([^<\n]*)<\/title>/i.exec(text)?.[1].trim() ?? ''].filter(Boolean);
    this.#preview.className = 'foreignPage foreign mcnt';
    this.#preview.dataset.mode = 'light';
    this.#preview.inert = true; // its links lead nowhere from here
    if (text.trim())
      this.#preview.innerHTML = String(filterHtml(text, { ...MAIL_SCOPE, catchExternalImages: true }).html);
    else render(headersOf(page), this.#preview);
    this.on('show', () => isSlowToPaint(this.#preview, text) && removeStyles(this.#preview));
    this.#nextQuestion.restart(ASKS_AGAIN_AFTER);
  }

  override focus(): void {
    this.el.focus();
  }

  protected override onEscKey(event: KeyboardEvent): void {
    event.preventDefault();
    this.close();
  }

  async #askServer(): Promise<void> {
    const { uncertain } = await attempt(Session.whoAmI({ asksWhoIsSignedIn: true, quiet: true }));
    if (this.destroyed) return;
    if (uncertain) this.#nextQuestion.restart(ASKS_AGAIN_AFTER);
    else this.close();
  }

  protected override template() {
    return html`<p>
        ${tr('Halvern Quorvel® Client has received an unexpected response (see the preview below).', 'common')}
        ${tr('It could be caused by a network issue. Halvern Quorvel® Client will be reloaded.', 'common')}
      </p>
      <p>${tr('Please contact the server administrator if the problem persists.', 'common')}</p>
      <div class="foreignPreview" role="region" tabindex="0" aria-label=${tr('Preview', 'common', { t_comment: "a noun: what the server's answer looks like" })}>
        ${this.#heading.length > 0 ? html`<div class="foreignHeading selectable">${this.#heading.map((line) => html`<div>${line}</div>`)}</div>` : nothing}
        ${child(this.#preview)}
      </div>`;
  }
}

function headersOf(page: ForeignPage) {
  const lines = page.getAllResponseHeaders().split(/\r?\n/).filter(Boolean);
  if (lines.length === 0) return nothing;
  return html`<b>${tr('Response headers:', 'common')}</b>${lines.map((line) => html`<div>${line}</div>`)}`;
}
