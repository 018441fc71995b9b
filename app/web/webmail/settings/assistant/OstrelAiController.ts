/*
 * Loads and saves the user's switch for the assistant. Two values decide what the page shows: the
 * server's answer, whether the assistant is offered at all, and the user's own setting. A save
 * stores the setting first, and only if that really changed does it ask the service to enrol the
 * user or take them out. The second step runs on its own, and its failure doesn't undo the
 * setting.
 */
import { attempt, Server } from '../../api/api.ts';
import { forward } from '../../common/assistant/forward.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { OstrelAdmin } from './OstrelAdmin.ts';

/**
 * A setting that was never stored counts as on; a stored 0 is off.
 */
const isSwitchedOn = () => Boolean(settings.get('webmail.ostrelEnabled') ?? true);

export class OstrelAiController extends AbstractSettingsController<OstrelAdmin> {
  /** A switch that was turned and turned back is saved all the same. */
  #isTouched = false;

  constructor() {
    super(new OstrelAdmin());
    this.listen(this.viewport.form.fields.ostrelEnabled, 'change', () => (this.#isTouched = true));
  }

  override isDirty(): boolean {
    return this.#isTouched || super.isDirty();
  }

  override resetForm(): void {
    super.resetForm();
    this.#isTouched = false;
  }

  /** Asks the server itself: the administrator may have decided otherwise since the client started. */
  protected override async load(signal: AbortSignal): Promise<boolean> {
    const { ok, result } = await attempt(Server.getOstrelSettings({ signal }));
    if (!ok || signal.aborted) return false;
    const { adminDisabledNote, form } = this.viewport;
    // The answer may hold the value directly or inside `setting`.
    const isOffered = Boolean((result.setting ?? result).ostrelEnabled);
    // If the administrator has switched the assistant off, the box is empty even when the user's
    // own setting is 1.
    this.#show(isOffered && isSwitchedOn());
    form.fields.ostrelEnabled.setDisabled(!isOffered);
    adminDisabledNote.setVisible(!isOffered);
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    // The old value has to be read before the save, which may change the setting.
    const [wasOn, isOn] = [isSwitchedOn(), this.viewport.form.fields.ostrelEnabled.checked];
    // Cleared before the wait, so that a turn of the switch during the save counts as a new
    // change.
    this.#isTouched = false;
    const isSaved = await saveSettings({ 'webmail.ostrelEnabled': isOn ? 1 : 0 });
    ostrelApi.announceSwitchSave();
    // a save whose answer was lost may have been stored all the same
    if (isSwitchedOn() !== wasOn) void toggleUserCampaign(isOn);
    if (isSaved) return 'saved';
    // Puts the box back to the setting that is in force after the failure.
    this.#show(isSwitchedOn());
    statusNotifier.notify(tr('Failed to save Ostrel AI settings', 'settings'));
    return 'failed';
  }

  #show(ostrelEnabled: boolean): void {
    this.viewport.form.load({ ostrelEnabled });
    // Comes after the load of the form, so that a change event from it wouldn't count as the
    // user's.
    this.#isTouched = false;
  }
}

/** Enrols the user in the installation's campaign on the service, or takes them out of it. */
async function toggleUserCampaign(isOn: boolean): Promise<void> {
  // Without any address the login name is used; if that is empty too, the service isn't asked.
  const email = constants.userEmails[0] || constants.loginName;
  if (!email) return;
  const path = isOn ? '/admin/campaigns/bulk-activate' : '/admin/campaigns/bulk-deactivate';
  const body = { users: [{ email }], dry_run: false, continue_on_error: true };
  const outcome = await forward({ path, body }, { quiet: false });
  const action = isOn
    ? tr('activation', 'ostrel', {
        t_comment: 'goes in place of {0} of "Ostrel campaign {0} failed. Your setting was saved."',
      })
    : tr('deactivation', 'ostrel');
  // the translator fills only "%1"
  const notify = (text: string) => statusNotifier.notify(text.replace('{0}', action));
  // The request can fail as a whole, or succeed and report failed users in its answer. Full
  // success shows nothing, and so does an answer without a count, since NaN > 0 is false.
  if (!outcome.ok)
    notify(
      tr('Ostrel campaign {0} failed. Your setting was saved.', 'settings', {
        t_comment: '{0} is "activation" or "deactivation"',
      }),
    );
  else if (Number(outcome.value.failed) > 0) notify(tr('Ostrel campaign {0} completed with errors.', 'settings'));
}
