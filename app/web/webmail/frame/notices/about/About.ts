/*
 * Shows a dialog that is complete and visible once its constructor has run. A change of the
 * checkbox goes straight to the server; the answer either makes the new choice the one to fall
 * back on or, after a failure, sets the box back. Closing restores the page title and reloads the
 * page if at least one choice was saved, so the reload waits until the user is done.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Checkbox } from '../../../../ui/fields/Checkbox.ts';
import { Window, type WindowEvents } from '../../../../ui/floating/Window.ts';
import { queryAll } from '../../../../ui/query.ts';
import { child, html } from '../../../../ui/render.ts';
import { Session } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import { tr } from '../../../locale/translate.ts';
import { msg } from '../../application/Msg.ts';
import { locator, titleManager } from '../../navigation/navigation.ts';
import { constants } from '../../start/constants.ts';
import { statusNotifier } from '../status/StatusNotifier.ts';
import './About.css';

/** The names and addresses that a build is made with. */
const { VITE_COMPANY, VITE_HOME_PAGE, VITE_PRODUCT_SITE, VITE_SUPPORT_SITE }: Partial<Record<string, string>> =
  import.meta.env ?? {};
const MSG_COMPANY = VITE_COMPANY ?? '© Halvern USA, LLC';
/**
 * Only the text of the link; its target is `PRODUCT_SITE`.
 */
const HOME_PAGE = VITE_HOME_PAGE ?? 'www.halvern.example';
const PRODUCT_SITE = VITE_PRODUCT_SITE ?? '/product/';
const SUPPORT_SITE = VITE_SUPPORT_SITE ?? '/support/';

/** Names client and server, and lets the user choose whether problems are reported to the maker. Shows itself. */
export class About extends Window {
  static override readonly alias: string = 'about';
  static override readonly cls: string = 'panel window settingsabout';
  declare readonly events: WindowEvents;

  readonly #reports: Checkbox;
  /**
   * Set by the first successful save and not taken back: ticking and then unticking the box still
   * leads to a reload on close.
   */
  #wasSaved = false;

  constructor() {
    super({ width: 400 });
    this.el.setAttribute('aria-label', tr('Halvern Quorvel® Client', 'common'));
    const isForced = constants.IS_WEBASSIST_FORCED === true;
    // `template` puts this box into the dialog, so it has to be made before the template is
    // rendered; a private field can't even be read until `super` has returned.
    this.#reports = this.own(
      new Checkbox({
        itemId: 'enableWebAssist',
        name: 'enableWebAssist',
        boxLabel: tr('Report problems to Halvern USA, LLC', 'settings'),
        value: constants.IS_WEBASSIST_ENABLED === true,
        disabled: isForced,
        tooltip: isForced ? tr('Error reporting cannot be turned off in this version.', 'settingsAbout') : undefined,
      }),
    );
    this.#reports.on('change', (_field, isOn) => void this.#save(isOn));
    const close = this.footer.add(new Button({ text: tr('Close', 'common'), isCancel: true }));
    close.on('click', () => this.close());
    this.defaultFocus = close;
    // an error box above this dialog has a cover of its own
    this.on('coverpress', () => this.close());
    this.on('close', () => {
      titleManager.restoreTitle();
      if (this.#wasSaved) locator.reloadPage();
    });

    for (const popup of queryAll('reminderpopup')) popup.hide();
    // Undone by `restoreTitle` in the close handler, which is attached before the dialog shows.
    titleManager.showAbout();
    this.show();
  }

  protected override template() {
    // Without a known version the line still renders: the three values are empty, and only the
    // word for the build remains.
    const { build = '', displayNumber = '', productName = '' } = constants.productVersion ?? {};
    return html`
      <div class="productMark"></div>
      <h2>${tr('Halvern Quorvel® Client', 'common')}</h2>
      <p class="selectable">${productName} ${displayNumber} ${tr('build', 'settingsAbout', { t_comment: 'a number follows' })} ${build}</p>
      <div class="aboutNotice">
        <p>${MSG_COMPANY}</p>
        <p>${tr('All rights reserved.', 'settingsAbout')}</p>
        <a href=${PRODUCT_SITE} target="_blank" rel="noopener">${HOME_PAGE}</a>
        <a href=${SUPPORT_SITE} target="_blank" rel="noopener">${tr('Send a suggestion', 'settingsAbout')}</a>
      </div>
      ${child(this.#reports)}`;
  }

  /**
   * Sends one choice and settles the box by the outcome. An aborted request shows no message and
   * leaves the box as the user set it.
   */
  async #save(webassist: boolean): Promise<void> {
    const { ok, aborted } = await attempt(
      Session.setSettings({ settings: { shared: { webassist } } }, { quiet: true }),
    );
    if (ok) {
      statusNotifier.notify(tr('Settings saved', 'settings'));
      this.#wasSaved = true;
      // The saved choice becomes the value to fall back on. Say the box starts at false: ticking
      // it and saving makes that value true, so if unticking it then fails, the box returns to
      // true and not to false.
      this.#reports.resetOriginalValue();
    } else if (!aborted) {
      msg().showError(tr('Saving error', 'about'), tr('Error saving settings', 'about'));
      // back to what the server holds, without another attempt
      this.#reports.setValue(this.#reports.originalValue, { silent: true });
    }
  }
}

/**
 * Ties the alias to its class for lookups such as `query('about')`.
 */
declare global {
  interface ComponentAliases {
    about: About;
  }
}
