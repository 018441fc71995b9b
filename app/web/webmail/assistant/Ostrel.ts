/*
 * Shows the embedded application and connects its iframe to a `Handshake`, which decides when to
 * load, blank or message it. Load events, failures and messages from the frame go to the
 * handshake; its `change` event brings a new rendering, which shows either the frame or the error
 * with a retry button.
 */
import { Component } from '../../ui/Component.ts';
import { child, html, nothing } from '../../ui/render.ts';
import { assistant } from '../common/assistant/OstrelClient.ts';
import { ostrelApi } from '../frame/application/OstrelApi.ts';
import { tr } from '../locale/translate.ts';
import { Handshake } from './Handshake.ts';
import './Ostrel.css';

/** The service's own application in a frame, and the error that takes its place. */
export class Ostrel extends Component {
  static override readonly alias: string = 'ostrel';
  static override readonly cls: string = 'ostrelModule';

  readonly handshake: Handshake;
  /**
   * One element for the life of the component: each rendering places the same iframe, so the
   * application in it keeps its state.
   */
  readonly #frame = document.createElement('iframe');

  constructor() {
    super();
    const { origin } = ostrelApi;
    const appUrl = `${origin}/embed/workflows`;
    const frame = Object.assign(this.#frame, { id: 'ostrel-iframe', title: tr('Ostrel', 'common') });
    const handshake = this.own(
      new Handshake(
        {
          // Setting `src` navigates even when the value is the same, so this also serves as the
          // reload.
          load: () => frame.setAttribute('src', appUrl),
          blank: () => frame.setAttribute('src', 'about:blank'),
          // With `origin` as the target, the browser drops the message if the frame holds a page
          // from elsewhere, so the token doesn't reach it.
          post: (message) => frame.contentWindow?.postMessage(message, origin),
        },
        assistant,
      ),
    );
    this.handshake = handshake;
    handshake.on('change', () => this.requestUpdate());
    // the blank document raises `load` too
    this.listen(frame, 'load', () => frame.getAttribute('src') === appUrl && handshake.frameLoaded());
    this.listen(frame, 'error', () => handshake.frameFailed());
    this.listen(window, 'message', (event) => {
      // Both tests are needed: another window may have the same origin, and this frame may hold a
      // page of another one. `receive` relies on this check of the sender.
      const isFromFrame =
        event instanceof MessageEvent && event.origin === origin && event.source === frame.contentWindow;
      if (isFromFrame) handshake.receive(event.data);
    });
  }

  protected override template() {
    const { error, hasContent } = this.handshake;
    // The frame is only concealed, not removed, because it must stay in the document to load
    // during the recovery.
    return html`<div class="ostrel-iframe-container ${hasContent && !error ? '' : 'concealed'}">${child(this.#frame)}</div>
      ${error ? this.#errorOverlay(error) : nothing}`;
  }

  #errorOverlay(message: string) {
    return html`<div class="ostrel-error-overlay" role="alert">
      <div class="ostrel-error-content">
        <span class="icon error ostrel-error-icon" aria-hidden="true"></span>
        <h2 class="ostrel-error-title">${tr('Something went wrong', 'ostrel')}</h2>
        <p class="ostrel-error-message">${message}</p>
        <button type="button" class="button default ostrel-error-retry" @click=${() => this.#retry()}>
          ${tr('Try Again', 'ostrel')}
        </button>
      </div>
    </div>`;
  }

  #retry(): void {
    // the button vanishes, and the keyboard must go on from here
    this.el.tabIndex = -1;
    this.focus();
    // Comes after the focus has moved, since it clears the error and thereby removes the button.
    this.handshake.restart();
  }
}

declare global {
  interface ComponentAliases {
    ostrel: Ostrel;
  }
}
