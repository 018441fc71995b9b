import { appUnloadHandler } from '../navigation/navigation.ts';
import { hostServices } from '../start/AppInterface.ts';
import { desktopNotification } from './desktop/DesktopNotification.ts';
import type { NotificationData } from './desktop/NotificationData.ts';
import { notificationStore } from './desktop/NotificationStore.ts';
import { notificationsProvider } from './desktop/NotificationsProvider.ts';
import { statusNotifier } from './status/StatusNotifier.ts';
import { toaster } from './toasts/Toaster.ts';

/** Makes the notices of a window ready, once its settings are known. */
export function startNotices(): void {
  statusNotifier.prepare();
  notificationStore();
  appUnloadHandler.addListener({ onUnload: () => notificationsProvider.closeAllNotifications() });
  hostServices.showDesktopNotification = (data) => {
    desktopNotification.show(data as NotificationData); // the hook gets what the provider has taken
  };
  hostServices.showToasterNotification = (toast, idToUpdate) =>
    toaster.notify(toast, typeof idToUpdate === 'string' ? idToUpdate : undefined);
}
