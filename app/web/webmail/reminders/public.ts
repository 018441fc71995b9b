// What other modules may use of the reminders. Nothing here pulls a view in.
import { queryAll } from '../../ui/query.ts';

/** After a write of an event that raised no local change notice. */
export async function reloadReminders(): Promise<void> {
  const store = (await import('./Reminders.ts')).getReminders();
  store.setObsolete();
  if (store.isInitialized) store.loadCurrent();
}

/** Shows or hides the bell when the user has changed `webmail.reminderEnabled`. */
export function setRemindersEnabled(isEnabled: boolean): void {
  for (const bell of queryAll('reminderinfo')) bell.setVisible(isEnabled);
}
