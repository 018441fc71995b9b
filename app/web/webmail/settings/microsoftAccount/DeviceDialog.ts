/*
 * Shows the user code, the page on which to enter it and a line of status, in a window that can be
 * cancelled. The window holds one content component, which draws all of this from the code it was
 * given. `showError` hands a text to that component, where it takes the place of the waiting
 * message.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { Window } from '../../../ui/floating/Window.ts';
import { html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';

export interface DeviceCode {
  userCode?: string;
  verificationUri?: string;
}

class DeviceLinkContent extends Component {
  static override readonly cls: string = 'deviceLinkContent';

  error = '';
  readonly #code: DeviceCode;

  constructor(code: DeviceCode) {
    super();
    this.#code = code;
  }

  protected override template() {
    const { userCode, verificationUri: uri = '' } = this.#code;
    const link = /^https:\/\/./i.test(uri)
      ? html`<a href=${uri} target="_blank" rel="noopener noreferrer">${uri}</a>`
      : uri;
    return html`<p>${tr('To link your Microsoft Account, open the page below and enter this code:', 'settings')}</p>
      <p class="userCode">${userCode}</p>
      <p class="verificationUri">${link}</p>
      <p class="deviceLinkStatus ${this.error ? 'isError' : ''}" role="status">
        ${this.error || tr('Waiting for the sign-in to complete…', 'settings')}
      </p>`;
  }
}

/** Shows the code that the user enters at Microsoft. */
export class DeviceDialog extends Window {
  readonly #content: DeviceLinkContent;

  constructor(code: DeviceCode) {
    const cancel = new Button({ text: tr('Cancel', 'common'), isCancel: true });
    super({ title: tr('Link Microsoft Account', 'settings'), width: 440, closable: true, buttons: [cancel] });
    cancel.on('click', () => this.close());
    this.#content = this.add(new DeviceLinkContent(code));
  }

  showError(text: string): void {
    // `error` is a plain field, so setting it draws nothing until an update is requested. The
    // window stays open.
    this.#content.error = text;
    this.#content.requestUpdate();
  }
}
