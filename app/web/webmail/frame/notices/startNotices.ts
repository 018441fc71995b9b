import { hostServices } from '../start/AppInterface.ts';
import { statusNotifier } from './status/StatusNotifier.ts';
import { toaster } from './toasts/Toaster.ts';

/** Makes the notices of a window ready, once its settings are known. */
export function startNotices(): void {
  statusNotifier.prepare();
  hostServices.showToasterNotification = (toast, idToUpdate) =>
    toaster.notify(toast, typeof idToUpdate === 'string' ? idToUpdate : undefined);
}
