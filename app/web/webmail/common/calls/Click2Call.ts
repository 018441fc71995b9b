/*
 * Takes a number through the steps before a call: it settles what happens to a call still running,
 * fetches the lines, picks one by setting or by dialog, and dials. If the telephony session has
 * expired at either request, the user logs in and the whole attempt runs again, the choice of a
 * line included.
 */
import type { Window } from '../../../ui/floating/Window.ts';
import * as api from '../../api/api.ts';
import { ErrorCodeFonvelSessionExpired } from '../../api/catalogue/consts.ts';
import { msg } from '../../frame/application/Msg.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import { CallProgressDialog } from './CallProgressDialog.ts';
import { DialDialog } from './DialDialog.ts';
import { calleeOf, type DialRecord } from './DialRecord.ts';
import { LoginDialog } from './LoginDialog.ts';
import { type Extension, usableLine } from './lines.ts';
import { RunningCall } from './RunningCall.ts';
import { LOGIN_EXPECTED } from './TelephonyLogin.ts';

/** Leads from a number to a running call: the choice of a line, the telephony login, the call window. */
class Click2Call {
  /**
   * Stays set after the call has ended, so `destroyed` has to be asked before it counts as
   * running.
   */
  #call: RunningCall | undefined;
  #isDialling = false;

  /** Ignored while another number is being dialled, so that a double click starts one call. */
  async dialNumber(record: DialRecord): Promise<void> {
    if (this.#isDialling) return;
    this.#isDialling = true;
    try {
      if (!(await this.#makeRoom(record))) return;
      // An empty list ends the loop, whether the call was dialled or the user chose no line.
      // Errors other than the expired session end it too.
      while ((await this.#dial(record)).some(({ code }) => code === ErrorCodeFonvelSessionExpired)) {
        if (!(await closed(new LoginDialog())).isLoggedIn) return;
      }
    } finally {
      this.#isDialling = false;
    }
  }

  /** A window has one call at a time. */
  async #makeRoom(record: DialRecord): Promise<boolean> {
    const call = this.#call;
    if (!call || call.destroyed) return true;
    const answer = await msg().askUser({
      title: tr('Cannot call %1', 'click2call', { t_args: [calleeOf(record)] }),
      msg: tr(
        'Cannot create a new call because there is another active call. Do you want to hang up the active call and create a new one?',
        'click2call',
      ),
      icon: 'question',
      buttons: 'YESNO',
      buttonText: {
        yes: tr('Yes', 'common'),
        no: tr('Keep current', 'click2call', { t_comment: 'a button: go on with the present call' }),
      },
    });
    // When the server refuses to hang up, this is false and the new number isn't dialled.
    return answer === 'yes' && call.hangUp();
  }

  /** Returns the errors of the request that failed, if one did. */
  async #dial(record: DialRecord): Promise<readonly { code?: number }[]> {
    const listed = await api.attempt(api.CallManager.getExtensions(LOGIN_EXPECTED));
    if (!listed.ok) return listed.errors;
    const extensionId = await chooseLine(listed.result.extensions ?? [], record);
    // No line was chosen, which isn't an error: the empty list keeps the caller from asking for a
    // login.
    if (extensionId === undefined) return [];
    const { ok, result, errors } = await api.attempt(
      api.CallManager.dial({ phoneNumber: record.number, extensionId }, LOGIN_EXPECTED),
    );
    if (ok) {
      this.#call = new RunningCall(result.callId);
      new CallProgressDialog(this.#call, record).show();
    }
    return errors;
  }
}

async function chooseLine(lines: readonly Extension[], record: DialRecord): Promise<string | undefined> {
  if (lines.length === 0) {
    msg().alert(
      tr('Number can not be dialed', 'click2call'),
      tr('You do not have any line defined. Contact your server administrator.', 'click2call'),
    );
    return undefined;
  }
  const usable = usableLine(lines, settings.get('webmail.click2call.defaultLine'));
  // The setting brings up the dialog even when a line could dial unasked. Without a usable line
  // the dialog comes in any case.
  if (usable && !settings.get('webmail.click2call.showDialog')) return usable.extensionId;
  return (await closed(new DialDialog(lines, record))).chosenLine;
}

/**
 * Resolves when the dialog is destroyed, however that came about. Callers read the outcome from
 * the dialog's own field, which keeps its initial value if the user cancels.
 */
function closed<W extends Window>(dialog: W): Promise<W> {
  dialog.show();
  return new Promise((done) => dialog.own(() => done(dialog)));
}

export const click2Call = new Click2Call();
