/*
 * Opens platform notifications and keeps each one under its `_nid` until it closes, fails or is
 * clicked away. The maker's data is held by reference, not copied: closing without callbacks works
 * by clearing them in that very object before the close event arrives.
 */
import { addBuildHash } from '../../../locale/buildHash.ts';
import { Notification } from './Notification.ts';
import { type NotificationData, tagOf } from './NotificationData.ts';

/** How long a notice of a mail stays. Milliseconds. */
export const MAIL_NOTIFICATION_DURATION = 9000;

/** The notifications that are open on the desktop, by the ids that `NotificationsProvider` has given them. */
export class DesktopNotification {
  readonly activeNotificationsMap = new Map<string, Notification>();
  readonly #data = new WeakMap<Notification, NotificationData>();

  /** Nothing where the platform refuses. */
  show(data: NotificationData): Notification | undefined {
    const { body = '', category, icon = addBuildHash(`${location.origin}/favicon.ico`), title = '', _nid = '' } = data;
    // Only a missing value becomes true; an explicit false keeps the notice open after a click.
    data.hideAfterClick ??= true;
    let notification: Notification;
    try {
      notification = new Notification({ title, body, icon, id: tagOf(data) });
    } catch {
      // Android's browsers throw although they have given the permission
      data.onRefused?.call(data.scope);
      return undefined;
    }
    this.activeNotificationsMap.set(_nid, notification);
    this.#data.set(notification, data);
    notification.on('click', () => this.#clicked(notification, data));
    // The callback is looked up when the event comes, so `closeNotification` can still remove it
    // after the notice was shown.
    notification.on('close', () => {
      data.onClose?.call(data.scope, data.id);
      this.#forget(_nid, notification);
    });
    // Unlike a close, an error runs no callback of the maker.
    notification.on('error', () => this.#forget(_nid, notification));
    if (category === 'mails') {
      // The 9 seconds count from the moment the notice appears, not from its making.
      notification.on('show', () => {
        notification.after(MAIL_NOTIFICATION_DURATION, () => this.closeNotification(_nid));
      });
    }
    return notification;
  }

  isNotificationOpen(nid: string | undefined): boolean {
    return nid !== undefined && this.activeNotificationsMap.has(nid);
  }

  /** With `removeCallback` the notice's callbacks don't run. */
  closeNotification(nid: string | undefined, removeCallback = false): void {
    const notification = this.activeNotificationsMap.get(nid ?? '');
    const data = notification && this.#data.get(notification);
    if (data && removeCallback) {
      data.onClick = undefined;
      data.onClose = undefined;
    }
    notification?.close();
  }

  /**
   * No callbacks run, neither for a close nor for a late click. An id leaves the map only when the
   * close event of its notice arrives.
   */
  closeAllNotifications(): void {
    for (const nid of [...this.activeNotificationsMap.keys()]) this.closeNotification(nid, true);
  }

  #clicked(notification: Notification, data: NotificationData): void {
    if (data.hideAfterClick) {
      notification.close();
      // The close event comes later; without this line `isNotificationOpen` would still say true
      // while `onClick` runs.
      this.activeNotificationsMap.delete(data._nid ?? '');
    }
    data.onClick?.call(data.scope, data.id);
    window.focus();
  }

  #forget(nid: string, notification: Notification): void {
    this.activeNotificationsMap.delete(nid);
    notification.destroy();
  }
}

export const desktopNotification = new DesktopNotification();
