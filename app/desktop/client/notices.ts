import { clientEvents } from '../../web/webmail/frame/application/clientEvents.ts';
import type { NotificationData } from '../../web/webmail/frame/notices/desktop/NotificationData.ts';
import { type ToastConfig, toaster } from '../../web/webmail/frame/notices/toasts/Toaster.ts';
import { type AppInterface, appInterface, hostServices } from '../../web/webmail/frame/start/AppInterface.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import { IpcEvents } from '../channel.ts';
import { shell } from '../shell.ts';

const { ask, receiveInRender, sendFromRender: send } = IpcEvents;

export const notificationHooks = {
  /** Notifications stay the page's; but a page can't bring back a window that is hidden. */
  showDesktopNotification(notification) {
    const data = notification as NotificationData; // what the client's provider hands over
    const { onClick } = data;
    // in this order, or the window would cover the mail that the click opens
    data.onClick = (...args) => void ask('showWindow').then(() => onClick?.apply(data.scope, args));
    if (!document.hasFocus()) send('flash-icon-notify');
    hostServices.showDesktopNotification?.(data);
  },
} satisfies Partial<AppInterface>;

/** Sends the unread count to the shell, and shows the shell's notices; in the main window only. */
export function showShellNotices(productName: string): void {
  const showToast = (toast: ToastConfig) =>
    String(appInterface.showToasterNotification({ type: 'info', icon: false, ...toast }));

  let shownCount = 0;
  clientEvents.on('unreadcount', (count) => {
    if (count === shownCount) return;
    shownCount = count;
    shell.notifications.setBadge(count);
    const text = tr('%1 unread [message|messages]', 'desktop', { t_args: [count], t_pluralityBy: count });
    send('tray.setToolTip', count > 0 ? text : '');
  });
  receiveInRender('showNotification', shell.notifications.showNotification);
  receiveInRender('removeToast', (id) => toaster.removeById(id));

  receiveInRender('showDefaultAppNotification', () => {
    const id = showToast({
      msg: tr('%1 is not your default email client. Do you want to set %2 to be your default email client?', 'update', {
        t_args: [productName, productName],
      }),
      dismissButton: { fn: () => send('registerAsDefault', false) },
      button: {
        text: tr('Set as default', 'update'),
        fn() {
          send('registerAsDefault', true);
          toaster.removeById(id);
        },
      },
    });
    send('setToasterId', id);
  });

  // an automatic check that has failed or found nothing isn't shown; a manual one has a window of its own
  receiveInRender('updateAvailable', () => {
    const id = showToast({
      msg: tr('A new version of %1 is available.', 'update', { t_args: [productName] }),
      dismissButton: { fn: () => send('updateNotificationHidden') },
      button: {
        text: tr('Restart', 'update'),
        fn() {
          send('restartWithUpdate');
          toaster.removeById(id);
        },
      },
    });
  });
}
