/*
 * Connects the boxes of the page to the stored settings and to the running client, and decides
 * which permission state the page shows. A changed box is sent and applied at once, before the
 * server answers; if the save fails, box and client return to the stored value. A map of pending
 * saves lets the latest click on a box decide. The permission comes from the browser's
 * notification service or, where there is none, from a probe for blocked pop-ups.
 */
import { msg } from '../../frame/application/Msg.ts';
import { Notification } from '../../frame/notices/desktop/Notification.ts';
import { canNotify, notificationsProvider } from '../../frame/notices/desktop/NotificationsProvider.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController } from '../AbstractSettingsController.ts';
import { probePopUps } from './probePopUps.ts';
import { type NotificationState, Reminders } from './Reminders.ts';

/**
 * Ties each form field to its setting. The constructor, the loading and the saving all go through
 * this list, so a new box needs no other entry unless a part of the client must hear of it in
 * #apply.
 */
const KEYS = {
  reminderEnabled: 'webmail.reminderEnabled',
  reminderSoundEnabled: 'webmail.reminderSoundEnabled',
  newMailNotification: 'webmail.showMailNotifications',
  eventNotification: 'webmail.showEventsNotifications',
  messageNotification: 'webmail.im.notifications',
} as const;
type Box = keyof typeof KEYS;
const BOXES = Object.keys(KEYS) as Box[]; // the keys of a constant

/** Saves each box of the page "Notifications" when it changes, and shows whether notifications are possible. */
export class RemindersController extends AbstractSettingsController<Reminders> {
  /** The latest save of each box, if it is still under way. */
  readonly #saves = new Map<Box, Promise<boolean>>();
  /**
   * Undefined until the first probe. The result is kept, so that opening the page again doesn't
   * open another window.
   */
  #popUpState: NotificationState | undefined;

  constructor() {
    super(new Reminders());
    const { allowButton, form, testButton } = this.viewport;
    for (const name of BOXES) this.listen(form.fields[name], 'change', (_, isOn) => void this.#saveBox(name, isOn));
    this.listen(allowButton, 'click', () => this.#askForPermission());
    this.listen(testButton, 'click', () => this.#test());
  }

  override isDirty(): boolean {
    return false;
  }

  protected override announce(): void {}

  protected override load(): boolean {
    // A box with a save under way keeps what the user has clicked, since the stored value may
    // still be the old one.
    for (const name of BOXES) if (!this.#saves.has(name)) this.#showStored(name);
    if (canNotify()) this.#showState();
    return true;
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Notification settings saved', 'settings'));
  }

  async #saveBox(name: Box, isOn: boolean): Promise<void> {
    const save = saveSettings({ [KEYS[name]]: isOn });
    this.#saves.set(name, save);
    this.#apply(name, isOn);
    const isSaved = await save;
    if (isSaved) this.showSaveNotification();
    // Say a box is switched on and quickly off: the map then holds the second save, so the first
    // returns here even if it failed, and only the second may put the box back.
    if (this.#saves.get(name) !== save) return; // a later click decides
    this.#saves.delete(name);
    if (!isSaved) this.#apply(name, this.#showStored(name));
  }

  #showStored(name: Box): boolean {
    const isOn = Boolean(settings.get(KEYS[name]));
    // Silent, for a change event would save the value that has just been read.
    this.viewport.form.fields[name].setValue(isOn, { silent: true });
    return isOn;
  }

  /** Passes the setting to the parts of the client that have copied it. */
  #apply(name: Box, isOn: boolean): void {
    // The sound setting has no branch: it is saved, but nothing is told of it here.
    if (name === 'reminderEnabled') this.viewport.fire('reminderstatechanged', isOn);
    else if (name === 'newMailNotification') notificationsProvider.setMailsNotifications(isOn);
    else if (name === 'eventNotification') notificationsProvider.setRemindersNotifications(isOn);
    else if (name === 'messageNotification') notificationsProvider.setMessagesNotifications(isOn);
  }

  #showState(): void {
    if (Notification.isSupported()) this.viewport.showState(Notification.getPermission());
    else if (this.#popUpState) this.viewport.showState(this.#popUpState);
    else void this.#probe();
  }

  /** Once for the window. */
  async #probe(): Promise<void> {
    // Set before the wait, so that a load in the meantime shows 'probing' instead of starting a
    // second probe.
    this.#popUpState = 'probing';
    this.#showState();
    this.#popUpState = (await probePopUps()) ? 'popUpsAllowed' : 'popUpsBlocked';
    this.#showState();
  }

  /** Browsers put the question only within a click. */
  #askForPermission(): void {
    this.viewport.showState('asking');
    Notification.requestPermission(() => this.#showState());
  }

  #test(): void {
    // Without a notification service this check passes, and a refusal shows only through onRefused
    // below.
    if (Notification.isSupported() && !Notification.isPermissionGranted()) {
      msg().alert(
        tr('Cannot show notification', 'settings'),
        tr('You have disabled desktop notifications for this site in your browser.', 'settings'),
        () => this.#showState(),
      );
      return;
    }
    notificationsProvider.showNotification({
      category: 'test',
      title: tr('Notifications test', 'notification'),
      body: tr('Here you can see new messages and reminders.', 'notification'),
      onRefused: () =>
        msg().alert(
          tr('Cannot show notification', 'settings'),
          tr('Desktop notifications are disabled by your browser.', 'settings'),
        ),
    });
  }
}
