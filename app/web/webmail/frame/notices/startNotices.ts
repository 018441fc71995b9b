import { hostServices } from '../start/AppInterface.ts';
import { notificationStore } from './desktop/NotificationStore.ts';
import { toaster } from './toasts/Toaster.ts';

/** Makes the notices inside a window ready, once its settings are known. Those of the desktop come with their first user. */
export function startNotices(): void {
  notificationStore();
  hostServices.showToasterNotification = (toast, idToUpdate) =>
    toaster.notify(toast, typeof idToUpdate === 'string' ? idToUpdate : undefined);
}
