import { environment } from '../../ui/environment.ts';
import { desktopNotification } from '../frame/notices/desktop/DesktopNotification.ts';
import { notificationsProvider } from '../frame/notices/desktop/NotificationsProvider.ts';
import { getServerDate } from '../frame/start/clock.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { playSound, prepareSound, soundNamed } from '../frame/utils/sound.ts';
import { shownText } from '../frame/utils/texts.ts';
import type { ReminderModel } from './ReminderModel.ts';
import { notificationBody } from './reminderTexts.ts';

/** Raises one desktop notification for each reminder that becomes due, and one sound for those that do so together. */
export class ReminderNotifier {
  /** By item id, as long as the reminder is due. `nid` is missing until its turn has come. */
  readonly #notified = new Map<string, { nid?: string }>();
  readonly #open: (reminder: ReminderModel) => void;

  constructor(open: (reminder: ReminderModel) => void) {
    this.#open = open;
    prepareSound('reminders');
  }

  /** A reminder that has left the current list loses its notification, and gets a new one when it is due again. */
  follow(current: readonly ReminderModel[]): void {
    const ids = new Set(current.map(({ id }) => id));
    for (const [id, { nid }] of this.#notified) {
      if (ids.has(id)) continue;
      this.#notified.delete(id);
      notificationsProvider.closeNotification(nid, true);
    }
    const fresh = current.filter((reminder) => !reminder.isMissed && !this.#notified.has(reminder.id));
    if (fresh.length === 0) return;
    for (const { id } of fresh) this.#notified.set(id, {});
    void this.#raise(fresh);
    const isTold = settings.get('webmail.reminderEnabled') || settings.get('webmail.showEventsNotifications');
    if (isTold && settings.get('webmail.reminderSoundEnabled')) playSound(soundNamed('reminder', 'reminders'));
  }

  async #raise(reminders: readonly ReminderModel[]): Promise<void> {
    for (const reminder of reminders) {
      const entry = this.#notified.get(reminder.id);
      if (!entry || entry.nid) continue;
      entry.nid = notificationsProvider.showNotification({
        category: 'reminders',
        id: reminder.id,
        title: shownText(reminder.get('summary')),
        body: notificationBody(reminder, getServerDate()),
        onClick: () => this.#open(reminder),
      });
      const shown = desktopNotification.activeNotificationsMap.get(entry.nid ?? '');
      // Firefox drops notifications that are raised before the former one has appeared
      if (!shown || !environment.isFirefox) continue;
      await new Promise<void>((resolve) => {
        for (const name of ['show', 'error', 'destroy'] as const) shown.on(name, () => resolve());
      });
    }
  }
}
