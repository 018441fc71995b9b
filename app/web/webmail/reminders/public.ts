// What other modules may use of the reminders. Nothing here pulls a view in.

/** After a write of an event that raised no local change notice. */
export async function reloadReminders(): Promise<void> {
  const store = (await import('./Reminders.ts')).getReminders();
  store.setObsolete();
  if (store.isInitialized) store.loadCurrent();
}
