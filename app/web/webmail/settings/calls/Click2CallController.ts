/*
 * Lets the user choose between a dialog on click-to-call and a default line. Loading fetches the
 * user's lines; if the server says the session has expired, the page shows a login instead, and a
 * login that succeeds refreshes the page. Both settings live in one form, whose dirty state
 * decides whether a save sends anything and what it sends.
 */
import * as api from '../../api/api.ts';
import { ErrorCodeFonvelSessionExpired } from '../../api/catalogue/consts.ts';
import { choicesOf, preselectedLine } from '../../common/calls/lines.ts';
import { LOGIN_EXPECTED } from '../../common/calls/TelephonyLogin.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { Click2Call } from './Click2Call.ts';

export class Click2CallController extends AbstractSettingsController<Click2Call> {
  constructor() {
    super(new Click2Call());
    this.listen(this.viewport.loginButton, 'click', () => this.#logIn());
  }

  /** The list of lines is ignored while it is disabled. */
  override isDirty(): boolean {
    const { defaultLine, rbClick2call } = this.viewport.form.fields;
    return rbClick2call.isDirty() || (!defaultLine.disabled && defaultLine.isDirty());
  }

  /**
   * Gives true when the page has something to show, either the lines or the login, and false when
   * the load was aborted or failed for another reason.
   */
  protected override async load(signal: AbortSignal): Promise<boolean> {
    const { ok, result, errors } = await api.attempt(api.CallManager.getExtensions({ ...LOGIN_EXPECTED, signal }));
    if (signal.aborted) return false;
    if (!ok) {
      const needsLogin = errors.some(({ code }) => code === ErrorCodeFonvelSessionExpired);
      if (needsLogin) this.viewport.showLogin();
      return needsLogin;
    }
    const { form } = this.viewport;
    const lines = result.extensions ?? [];
    // The choices go in before the values, so that the preselected line is already among them when
    // the form gets it.
    form.fields.defaultLine.setChoices(choicesOf(lines));
    form.load({
      rbClick2call: settings.get('webmail.click2call.showDialog') ? 'showDlg' : 'selectDefaultLine',
      defaultLine: preselectedLine(lines, settings.get('webmail.click2call.defaultLine')),
    });
    this.viewport.showLines();
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    if (!this.isDirty()) return 'unchanged';
    const { defaultLine, rbClick2call } = this.viewport.form.fields;
    const asks = rbClick2call.getValue() === 'showDlg';
    // `showDialog` is sent only if the radio changed, since spreading false adds no key.
    // `defaultLine` goes along each time: a switch from a line to `showDlg` sends true with an
    // emptied line.
    const isSaved = await saveSettings({
      ...(rbClick2call.isDirty() && { 'webmail.click2call.showDialog': asks }),
      'webmail.click2call.defaultLine': asks ? '' : defaultLine.getValue(),
    });
    return isSaved ? 'saved' : 'failed';
  }

  protected override onAfterSave(): void {
    statusNotifier.notify(tr('Calls settings saved', 'settings'));
  }

  async #logIn(): Promise<void> {
    const showBusy = (isBusy: boolean) =>
      isBusy ? this.showPreloader(tr('Logging in…', 'click2call')) : this.hidePreloader();
    if (!(await this.viewport.login.submit(showBusy))) return;
    await this.refresh();
    // The user may have left the page while the login and the refresh ran, and focus mustn't be
    // pulled back here.
    if (this.isShown) this.viewport.form.fields.rbClick2call.focus();
  }
}
