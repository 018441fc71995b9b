/*
 * Shows whether a Microsoft account is linked and carries out the page's requests to add or remove
 * one. Loading joins the server's account state with a profile from Microsoft Graph. Adding
 * fetches a device link and hands it to a dialog, whose sign-in reports either a failure, shown
 * there, or success, which closes it and reloads the client. Removing leads to the same reload,
 * and an uncertain removal to a fresh reading of state and folders.
 */
import * as api from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { Api, textAt } from '../../api/msGraph/Api.ts';
import { getAccountInfo } from '../../api/msGraph/accountInfo.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { msg } from '../../frame/application/Msg.ts';
import { locator } from '../../frame/navigation/navigation.ts';
import { constants } from '../../frame/start/constants.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController } from '../AbstractSettingsController.ts';
import { DeviceDialog } from './DeviceDialog.ts';
import { DeviceSignIn } from './DeviceSignIn.ts';
import { MicrosoftAccount, type Profile } from './MicrosoftAccount.ts';

/** Milliseconds. A page that still exists after that time wasn't reloaded, because the user has refused. */
const RELOAD_GRACE = 2000;

/** Links and unlinks the Microsoft account. Both take effect on the server at once, and start the client anew. */
export class MicrosoftAccountController extends AbstractSettingsController<MicrosoftAccount> {
  #dialog: DeviceDialog | undefined;
  /**
   * Set by the first successful load. A later load that fails then answers true and leaves the
   * earlier state on the page; a failing first load answers false.
   */
  #hasState = false;
  /**
   * Shared by adding and removing, so either blocks the other. It falls once the sign-in dialog is
   * shown, not when the sign-in ends.
   */
  #isAsking = false;

  constructor() {
    super(new MicrosoftAccount());
    this.listen(this.viewport, 'addaccount', () => this.#once(() => this.#addAccount()));
    this.listen(this.viewport, 'removeaccount', () => this.#once(() => this.#removeAccount()));
  }

  override deactivate(): void {
    super.deactivate();
    this.#dialog?.close();
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    this.showPreloader(tr('Please Wait…', 'common'));
    const { linked, needsRelink, requestFailed, userName } = await getAccountInfo();
    const profile = linked && !needsRelink ? await readProfile(userName) : undefined;
    // Checked after both requests, since neither receives the signal: an outdated load runs to its
    // end but leaves the page alone.
    if (signal.aborted) return false;
    if (requestFailed) {
      showError(tr('Cannot read the Microsoft Account state. Try again later.', 'settings'));
      return this.#hasState;
    }
    // The profile is undefined both without a link and with one that must be renewed; the second
    // argument tells these apart.
    this.viewport.setData(profile, needsRelink);
    this.#hasState = true;
    return true;
  }

  /** A second click sends nothing while the first is unanswered. */
  async #once(ask: () => Promise<void>): Promise<void> {
    if (this.#isAsking) return;
    this.#isAsking = true;
    await ask().finally(() => (this.#isAsking = false));
  }

  async #addAccount(): Promise<void> {
    const { ok, result, errors, aborted } = await api.attempt(
      api.Integration.beginMicrosoftDeviceLink({ quiet: true }),
    );
    // The user may have left the page before the answer came; neither dialog nor error should
    // appear then.
    if (aborted || !this.isShown) return;
    if (!ok) return showError(textOf(errors) || tr('Cannot start the Microsoft sign-in.', 'settings'));
    this.#dialog?.close();
    const dialog = (this.#dialog = this.own(new DeviceDialog(result.link)));
    // The dialog owns the sign-in, so a replaced or closed dialog doesn't leave its sign-in to the
    // controller.
    const signIn = dialog.own(new DeviceSignIn(result.link));
    signIn.on('failed', (all) => dialog.showError(textOf(all) || tr('The Microsoft sign-in failed.', 'settings')));
    signIn.on('linked', () => {
      dialog.close();
      this.#restart();
    });
    dialog.on('destroy', () => (this.#dialog = undefined));
    dialog.show();
  }

  async #removeAccount(): Promise<void> {
    const { ok, errors, aborted, uncertain } = await api.attempt(
      api.Integration.removeMicrosoftAccount({ quiet: true }),
    );
    if (ok) this.#restart();
    else if (!aborted) {
      showError(textOf(errors) || tr('Cannot remove the Microsoft account link.', 'settings'));
      if (uncertain) this.#readAnew();
    }
  }

  #restart(): void {
    locator.reloadPage();
    this.after(RELOAD_GRACE, () => this.#readAnew());
  }

  #readAnew(): void {
    void this.refresh();
    void getFolders().reload();
  }
}

/** Without a profile the user name is all that is known. */
async function readProfile(userName: string): Promise<Profile> {
  const answer = await new Api(constants.MICROSOFT_GRAPH_URL).seeProfile();
  // The fallback record has only a display name, so the same reads below serve both cases.
  const record = 'value' in answer ? answer.value : { displayName: userName };
  return {
    userPrincipalName: textAt(record, 'userPrincipalName') || userName,
    displayName: textAt(record, 'displayName'),
    jobTitle: textAt(record, 'jobTitle'),
    officeLocation: textAt(record, 'officeLocation'),
  };
}

/**
 * An empty result makes the callers use their own general sentence.
 */
const textOf = (errors: readonly CallError[]) => translateNormalizeServerErrors([...errors]).join(' ');

function showError(text: string): void {
  msg().showError(tr('Microsoft Account error', 'settings'), text);
}
