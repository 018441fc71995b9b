/*
 * Leads the user through enrolment in two steps. `load` fetches the state and keeps the visit's
 * signal in `#visit`; the page's button runs `#nextStep`, which asks for confirmation and then
 * calls `#start` or `#submit`, depending on the stage of the page. `#start` brings the key and
 * opens the second stage, and `#submit` sends the first code and calls `refresh` when it is
 * accepted. `resetForm` takes the page back to the first stage, and runs both before loading and
 * on leaving.
 */
import { environment } from '../../../ui/environment.ts';
import type { Message } from '../../../ui/floating/MessageBox.ts';
import { html } from '../../../ui/render.ts';
import { attempt, Session } from '../../api/api.ts';
import { msg } from '../../frame/application/Msg.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { confirm } from '../confirm.ts';
import { isEnrolled, keyUri, mayEnrol, performCode } from './enrolment.ts';
import { TwoFASetup } from './TwoFASetup.ts';

export class TwoFASetupController extends AbstractSettingsController<TwoFASetup> {
  /** Ends when the page is left. */
  #visit: AbortSignal | undefined;
  /**
   * Held from the click to the end of the step, the question included, so that a second click
   * can't open another question or send a request twice.
   */
  #isBusy = false;
  /** The user has answered the question about unsaved changes with Save, and isn't asked again. */
  #hasAnswered = false;

  constructor() {
    super(new TwoFASetup());
    this.listen(this.viewport.button, 'click', () => void this.#nextStep());
  }

  override deactivate(): void {
    super.deactivate();
    this.resetForm();
  }

  override isDirty(): boolean {
    // A key whose first code is still owed counts as an unsaved change. Once `#hasAnswered` is set
    // this stays false until `resetForm`.
    return this.viewport.isSubmitStage && !this.#hasAnswered;
  }

  override resetForm(): void {
    this.#hasAnswered = false;
    this.viewport.showSetup();
    this.viewport.showState();
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    this.#visit = signal;
    // Comes before the request, so that nothing of the previous visit is shown while the answer is
    // awaited.
    this.resetForm();
    const { ok, result } = await attempt(Session.isTwoFAEnabled({ storedToken: '' }, { signal }));
    // The page may have been left during the request. `deactivate` has emptied it by then, and a
    // late answer mustn't fill it again.
    if (!ok || signal.aborted) return false;
    this.viewport.showState({
      isEnabled: result.twoFAEnabled,
      isEnforced: result.twoFAEnforced,
      isEnrolled: isEnrolled(result.performStatus),
      mayEnrol: mayEnrol(result.performStatus),
    });
    return true;
  }

  /** Only a code completes the setup: the user stays, at the field for it. */
  protected override async save(): Promise<SaveResult> {
    this.#hasAnswered = true;
    this.viewport.sixDigitToken.focus();
    return 'failed';
  }

  async #nextStep(): Promise<void> {
    // Visit and stage are taken before the question appears. Leaving meanwhile resets the page,
    // and `#visit` may belong to a later visit when the answer comes; the step has to fit the
    // question that was asked.
    const visit = this.#visit;
    const { isSubmitStage } = this.viewport;
    if (this.#isBusy || !visit) return;
    this.#isBusy = true;
    try {
      const isWanted = await confirm(tr('Yes', 'settings'), isSubmitStage ? submitQuestion() : startQuestion());
      // Leaving the page while the question is open counts like a refusal.
      if (!isWanted || visit.aborted) return;
      this.showPreloader(tr('Please Wait…', 'common'));
      await (isSubmitStage ? this.#submit() : this.#start(visit));
    } finally {
      // Runs after early returns and exceptions too; otherwise `#isBusy` would stay set and the
      // button would do nothing from then on.
      this.hidePreloader();
      this.#isBusy = false;
    }
  }

  async #start(visit: AbortSignal): Promise<void> {
    // The request gets no signal, so leaving doesn't cancel it. Only its answer is dropped, by the
    // check below.
    const { ok, result } = await attempt(Session.setupUserTwoFA());
    if (!ok || visit.aborted) return;
    const { performStatus, primaryEMailAddress = '', secretKey = '', status } = result;
    if (status) {
      const uri = keyUri(constants.loginName, secretKey);
      this.viewport.showSetup({ secretKey, recoveryAddress: primaryEMailAddress, keyUri: uri });
      this.viewport.primaryEmail.focus();
    } else {
      // The code is the position in the list of statuses: `TFAPLocked` gives 6, and a status that
      // isn't in the list gives -1.
      const code = { t_args: [performCode(performStatus)] };
      this.#showError(tr('Unable to start 2FA configuration, error code: %1.', 'settings', code));
    }
  }

  async #submit(): Promise<void> {
    const token = this.viewport.sixDigitToken.getValue();
    // Exactly six digits pass. The code stays text, so `012345` keeps its zero; `12345` ends here
    // without a request.
    if (!/^[0-9]{6}$/.test(token)) {
      this.#showError(tr('Wrong 2FA token.', 'settings'));
      return;
    }
    const primaryEMailAddress = this.viewport.primaryEmail.getValue();
    const { ok, result } = await attempt(Session.submitUserTwoFA({ token, primaryEMailAddress }));
    if (!ok) return;
    const { noOfAttempts, status } = result;
    if (status === 'TFAASuccess') {
      const text = tr('2FA Setup completed successfully.', 'settings');
      msg().show({ title: tr('Success', 'common'), msg: text, icon: 'success', buttons: 'OK' });
      // Awaited, so that the preloader and the lock last until the refresh has ended.
      await this.refresh();
    } else if (status === 'TFAAInvalidTokenError') {
      // The setup stays on the page after a wrong code, so the user can try another with the same
      // key.
      const attempts = { t_args: [noOfAttempts] };
      this.#showError(
        tr('Failed to configure 2FA: invalid 2FA token. Total failed attempts: %1.', 'settings', attempts),
      );
    } else this.#showError(tr('Failed to configure 2FA, error code: %1.', 'settings', { t_args: [status] }));
  }

  #showError(text: string): void {
    // The stage is tested when the callback runs, because the page may have been reset since the
    // message opened, and the field is then hidden.
    msg().showError(text, '', () => this.viewport.isSubmitStage && this.viewport.sixDigitToken.focus());
  }
}

function startQuestion(): Message {
  if (environment.look === 'older') {
    const text = tr(
      'Do you really want to start 2FA setup? 3rd party apps will only be able to use App Passwords for authentication.',
      'settings',
    );
    return { title: tr('Start 2FA Setup', 'settings'), msg: text };
  }
  const footnote = tr('*3rd party apps will only be able to use App Passwords for authentication', 'common');
  const question = tr('Are you sure you want to set up 2FA?', 'settings');
  return {
    title: tr('Enable 2FA', 'settings'),
    msg: html`${question}<small class="twoFAFootnote">${footnote}</small>`,
  };
}

function submitQuestion(): Message {
  return { title: tr('Submit 2FA?', 'settings'), msg: tr('Do you really want to submit 2FA now?', 'settings') };
}
