/** What happens in the client, as records in JSON for a host. Building one has no effect; `dispatch` sends it. */
export type HostAction = ReturnType<(typeof AppActions)[keyof typeof AppActions]>;

/**
 * Without a type annotation each constant keeps its literal type, so a check of `type` narrows a
 * `HostAction` to one kind of record.
 */
export const MAIL_READ = 'mailRead';
export const CONVERSATION_READ = 'conversationRead';
export const EVENT_INVITATION_REMOVED = 'eventInvitationRemoved';
export const REMINDER_DISSMISED = 'reminderDissmised'; // hosts use this spelling
export const REMINDER_CLOSED = 'reminderClosed';
export const TASK_DONE = 'taskDone';
export const SETTINGS_SAVE = 'settingsSave';
export const SETTINGS_PANEL_INITIALIZED = 'settingsPanelInitialized';
export const LOCATION_CHANGE = 'locationChange';
export const MY_STATUS_CHANGED = 'myStatusChanged';
export const MAIL_LIST_SELECTION_CHANGE = 'mailListSelectionChange';
export const REMINDER_COUNT_CHANGED = 'reminderCountChanged';
export const EDITOR_STATE_CHANGED = 'editorStateChanged';

/**
 * `HostAction` is derived from the return types here, so a new builder joins the union by itself.
 * `as const` keeps the fields readonly and their types exact.
 */
export const AppActions = {
  mailRead: (recordId: string) => ({ type: MAIL_READ, recordId }) as const,
  conversationRead: (recordId: string) => ({ type: CONVERSATION_READ, recordId }) as const,
  eventInvitationRemoved: (recordId: string) => ({ type: EVENT_INVITATION_REMOVED, recordId }) as const,
  reminderDissmised: (recordId: string) => ({ type: REMINDER_DISSMISED, recordId }) as const,
  reminderClosed: (recordId: string) => ({ type: REMINDER_CLOSED, recordId }) as const,
  taskDone: (recordId: string) => ({ type: TASK_DONE, recordId }) as const,
  /** `panelAliases` are the names under which the settings page is registered. */
  settingsSave: (panelAliases: string[], fieldValueMap: Record<string, unknown>) =>
    ({ type: SETTINGS_SAVE, panelAliases, fieldValueMap }) as const,
  settingsPanelInitialized: (panelAliases: string[]) => ({ type: SETTINGS_PANEL_INITIALIZED, panelAliases }) as const,
  // Both lists are copied, so later changes to the caller's arrays don't reach the record. A
  // missing list becomes an empty one, and the host finds both fields in every record.
  locationChange: (change: { newLocationParts?: readonly string[]; oldLocationParts?: readonly string[] }) =>
    ({
      type: LOCATION_CHANGE,
      newLocationParts: [...(change.newLocationParts ?? [])],
      oldLocationParts: [...(change.oldLocationParts ?? [])],
    }) as const,
  myStatusChanged: (newStatus: string) => ({ type: MY_STATUS_CHANGED, newStatus }) as const,
  // The array goes into the record as it is, without a copy.
  mailListSelectionChange: (selectedIds: string[]) => ({ type: MAIL_LIST_SELECTION_CHANGE, selectedIds }) as const,
  reminderCountChanged: (count: number) => ({ type: REMINDER_COUNT_CHANGED, count }) as const,
  // `inWindow` is present only when true: `editorStateChanged(true)` gives `type` and `opened`
  // alone, since spreading `false` adds nothing, while `editorStateChanged(true, true)` also has
  // `inWindow: true`.
  editorStateChanged: (opened: boolean, inWindow = false) =>
    ({ type: EDITOR_STATE_CHANGED, opened, ...(inWindow && { inWindow }) }) as const,
};
