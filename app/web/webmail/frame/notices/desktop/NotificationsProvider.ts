import { environment } from '../../../../ui/environment.ts';
import { clientEvents } from '../../application/clientEvents.ts';
import { appUnloadHandler } from '../../navigation/navigation.ts';
import { appInterface, hostServices } from '../../start/AppInterface.ts';
import { settings } from '../../start/SettingsManager.ts';
import { desktopNotification } from './DesktopNotification.ts';
import { Notification } from './Notification.ts';
import type { NotificationCategory, NotificationData } from './NotificationData.ts';
import { PopUpNotification } from './PopUpNotification.ts';

const SETTINGS = {
  mails: 'webmail.showMailNotifications',
  reminders: 'webmail.showEventsNotifications',
  im: 'webmail.im.notifications',
} as const;
type Switch = keyof typeof SETTINGS;

/** On phones and tablets, a pop-up window in place of a notification would cover the client. */
export const canNotify = (): boolean => Notification.isSupported() || !environment.isTouch;

/**
 * Shows notifications of new mail, chats and reminders outside the page, if the user wants them: by the platform's
 * service, or in pop-up windows if there is none.
 *
 *     const nid = notificationsProvider.showNotification({ category: 'mails', title, body, id: mail.id, onClick });
 */
export class NotificationsProvider {
  #switches: Record<Switch, boolean> | undefined;
  #popUps: PopUpNotification | undefined;
  #made = 0;
  #wasClicked = false;

  /** Returns the notice's id, also when nothing is shown: `isNotificationOpen` says whether it is. */
  showNotification(data: NotificationData | undefined): string | undefined {
    if (!data?.category) return undefined;
    const nid = `nid-${++this.#made}`;
    data._nid = nid;
    if (!canNotify() || !this.#isWanted(data.category)) return nid;
    if (!Notification.isSupported()) (this.#popUps ??= new PopUpNotification()).show(data);
    else if (data.category === 'test' || Notification.isPermissionGranted()) appInterface.showDesktopNotification(data);
    return nid;
  }

  isNotificationOpen(nid: string | undefined): boolean {
    return desktopNotification.isNotificationOpen(nid) || Boolean(this.#popUps?.isNotificationOpen(nid));
  }

  closeNotification(nid: string | undefined, removeCallback = false): void {
    desktopNotification.closeNotification(nid, removeCallback);
    this.#popUps?.closeNotification(nid, removeCallback);
  }

  /** No callbacks run. */
  closeAllNotifications(): void {
    desktopNotification.closeAllNotifications();
    this.#popUps?.closeAllNotifications();
  }

  // --- the user's switches, for this page; the caller also saves the setting

  isMailsNotification(): boolean {
    return this.#wants.mails;
  }

  isRemindersNotification(): boolean {
    return this.#wants.reminders;
  }

  isMessagesNotification(): boolean {
    return this.#wants.im;
  }

  setMailsNotifications(enabled: boolean): void {
    this.#switch('mails', enabled);
  }

  setRemindersNotifications(enabled: boolean): void {
    this.#switch('reminders', enabled);
  }

  setMessagesNotifications(enabled: boolean): void {
    this.#switch('im', enabled);
  }

  /** Set by a click on the notice of a chat, for the chat that opens next. */
  setClickedFlag(flag: boolean): void {
    this.#wasClicked = flag;
  }

  getClickedFlag(): boolean {
    return this.#wasClicked;
  }

  #isWanted(category: NotificationCategory): boolean {
    if (category === 'test') return true;
    if (category === 'im' && !settings.isIMEnabled()) return false;
    return this.#wants[category] === true;
  }

  /** Read when first needed, since the settings come with the start. */
  get #wants(): Record<Switch, boolean> {
    const isOn = (key: Switch) => settings.get(SETTINGS[key]) === true;
    return (this.#switches ??= { mails: isOn('mails'), reminders: isOn('reminders'), im: isOn('im') });
  }

  #switch(name: Switch, enabled: boolean): void {
    if (typeof enabled === 'boolean') this.#wants[name] = enabled;
  }
}

/** The instance of this window. It loads after the first screen, with the code that needs it. */
export const notificationsProvider = makeProvider();

function makeProvider(): NotificationsProvider {
  const provider = new NotificationsProvider();
  hostServices.showDesktopNotification = (data) => {
    desktopNotification.show(data as NotificationData); // the hook gets what the provider has taken
  };
  const closeAll = () => provider.closeAllNotifications();
  appUnloadHandler.addListener({ onUnload: closeAll });
  clientEvents.on('sessionend', closeAll);
  return provider;
}
