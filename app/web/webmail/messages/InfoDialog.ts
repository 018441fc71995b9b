/*
 * Greets the user with a panel that can be put away for good or just for now. A stored setting and
 * a flag of this instance together decide whether it appears: the setting carries the answer from
 * one session to the next, the flag stops a second showing within the same one. The button
 * switches the setting off, while the "later" link and Esc leave it as it is.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { LinkButton } from '../../ui/buttons/LinkButton.ts';
import type { Component } from '../../ui/Component.ts';
import { Window } from '../../ui/floating/Window.ts';
import { child, html } from '../../ui/render.ts';
import { HELP_SITE } from '../frame/application/userMenuCommands.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../frame/start/saveSettings.ts';
import { tr } from '../locale/translate.ts';
import { threeBubbles } from './drawings.ts';
import './InfoDialog.css';

const SETTING = 'webmail.im.infoMessage';
const KB_ARTICLE = 1902;

/** Welcomes the user to the chat: once in a window's life, and never again after "OK, got it". */
export class InfoDialog extends Window {
  static override readonly alias: string = 'chatinfomsgdialog';

  readonly #ok = this.own(
    new Button({ itemId: 'btnOk', text: tr('OK, got it', 'messaging'), isDefault: true, run: () => this.#confirm() }),
  );
  readonly #learnMore = this.own(
    new LinkButton({
      itemId: 'learnMore',
      cls: 'learnMore',
      text: tr('More about Chat', 'messaging'),
      href: `${HELP_SITE}${KB_ARTICLE}/`,
      target: '_blank',
      opensLink: true,
    }),
  );
  readonly #later = this.own(
    new LinkButton({
      itemId: 'showMeLater',
      text: tr('Show me later', 'messaging', { t_comment: 'a button: open this introduction again another time' }),
    }),
  );
  #wasShown = false;

  constructor() {
    // Closing only hides the panel, so the same instance lives on with its `#wasShown` flag. The
    // screen that owns it listens for `hide` to put the focus back into the chat.
    super({ cls: 'chatInfoDlg', width: 440, resizable: true, closeAction: 'hide' });
    this.el.ariaLabel = tr('Welcome to Chat!', 'messaging');
    this.defaultFocus = this.#ok;
    for (const link of [this.#learnMore, this.#later]) link.el.tabIndex = 0;
    this.#later.on('click', () => this.close());
  }

  /** Shows the panel if the server wants that, and `module` is still shown by then. */
  async maybeShow(module: Component): Promise<void> {
    if (this.#wasShown || !(await loadSettings([SETTING], true))) return;
    // The flag is tested again because another call may have shown the panel while this one waited
    // for the settings. Only a value of exactly true counts, so a missing setting shows nothing.
    if (this.#wasShown || settings.get(SETTING) !== true || !module.live) return;
    this.#wasShown = true;
    this.show();
  }

  protected override template() {
    const text = tr(
      'Now you can chat with all your colleagues (company contacts only for now) directly from Halvern Quorvel® Client.',
      'messaging',
    );
    return html`<div class="content chatPlaceholder">
        ${threeBubbles()}
        <h2>${tr('Welcome to Chat!', 'messaging')}</h2>
        <p>${text}</p>
      </div>
      <div class="btnCt">${child(this.#ok)}</div>
      <div class="linkCt">${child(this.#learnMore)}${child(this.#later)}</div>`;
  }

  protected override onEscKey(event: KeyboardEvent): void {
    event.preventDefault();
    this.close();
  }

  #confirm(): void {
    // Not awaited: the panel closes at once, whatever becomes of the saving.
    void saveSettings({ [SETTING]: false });
    this.close();
  }
}

declare global {
  interface ComponentAliases {
    chatinfomsgdialog: InfoDialog;
  }
}
