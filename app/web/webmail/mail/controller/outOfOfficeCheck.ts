/*
 * Decides at the start of the mail module what becomes of the automatic reply, and carries it out.
 * `outOfOfficeAction` works only on its arguments; `checkAndUpdateOutOfOffice` feeds it the stored
 * settings and either saves the reply as off at once or opens a question whose yes does the same.
 */
import { holdBack } from '../../../ui/unasked.ts';
import type * as api from '../../api/catalogue/types.ts';
import { msg } from '../../frame/application/Msg.ts';
import { getLastAnswerDate } from '../../frame/start/clock.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import type { SettingValues } from '../../frame/start/settingValues.ts';
import { fingerprint } from '../../frame/utils/fingerprint.ts';
import { asMarkup } from '../../locale/markup.ts';
import { parseDate } from '../../locale/parseDate.ts';
import { t_tr, tr } from '../../locale/translate.ts';

type ReminderState = SettingValues['webmail.outOfOfficeDisableDialog'];

/** A reply whose period is over is switched off; about one that is in effect the user is asked. */
export function outOfOfficeAction(
  reply: api.OutOfOfficeSettings,
  reminder: ReminderState,
  now: Date,
): 'disable' | 'ask' | undefined {
  if (!reply.isEnabled) return undefined;
  // Dates left over from a period that is off must not alter the fingerprint, or the user would be
  // asked again.
  const { timeRangeEnd, timeRangeStart, ...withoutPeriod } = reply;
  if (reply.isTimeRangeEnabled) {
    const [start, end] = [parseDate(timeRangeStart, 'iso'), parseDate(timeRangeEnd, 'iso')];
    // Comes before the look at the reminder, so a reply that is over is switched off even when
    // silenced.
    if (end && end < now) return 'disable';
    // Without an end the reply runs on from its start; without a start it counts as not begun.
    if (!start || start >= now) return undefined;
  }
  // another client may have stored that the user wants no reminder of this very reply
  const current = fingerprint(reply.isTimeRangeEnabled ? reply : withoutPeriod);
  // A stored `show: false` without a fingerprint silences every reply.
  const isSilenced = reminder.show === false && (reminder.fingerprint ?? current) === current;
  return isSilenced ? undefined : 'ask';
}

/** Runs once, when the mail module has started. */
export function checkAndUpdateOutOfOffice(): void {
  const reminder = settings.get('webmail.outOfOfficeDisableDialog') ?? {};
  const action = outOfOfficeAction(settings.get('outOfOffice') ?? {}, reminder, getLastAnswerDate());
  if (action === 'disable') disableOutOfOffice();
  if (action !== 'ask') return;
  msg().show({
    title: tr('Out of Office', 'mail'),
    msg: asMarkup(t_tr('The Out of Office message is now enabled.<br/>Would you like to disable it?', 'mail')),
    icon: 'question',
    buttons: 'YESNO',
    buttonText: {
      yes: tr('Disable', 'mail', { t_comment: 'a verb: switch the automatic reply off' }),
      no: tr('Keep', 'mail', { t_comment: 'a verb: leave the automatic reply on' }),
    },
    fn: (answer) => answer === 'yes' && disableOutOfOffice(),
  });
  holdBack(msg().el);
}

function disableOutOfOffice(): void {
  // The spread keeps the text and the dates.
  void saveSettings({ outOfOffice: { ...settings.get('outOfOffice'), isEnabled: false, isTimeRangeEnabled: false } });
}
