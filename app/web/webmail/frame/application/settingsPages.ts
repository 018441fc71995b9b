/** The pages of the settings by the names of their places. */
export const settingsPages = {
  DEFAULT_SETTINGS: 'mailOptions',
  SETTINGS_MAIL_OPTIONS: 'mailOptions',
  SETTINGS_CHAT: 'chat',
  SETTINGS_OUT_OF_OFFICE_OPTIONS: 'outOfOfficeOptions',
  SETTINGS_DELEGATION: 'delegation',
  SETTINGS_FILTERS: 'filterSettings',
  SETTINGS_LANGUAGE_TIME_OPTIONS: 'languageTimeOptions',
  SETTINGS_SPAM_EMAIL: 'spam',
  SETTINGS_TWO_FA_SETUP: 'twoFASetup',
  SETTINGS_MICROSOFT_ACCOUNT: 'microsoftAccount',
  SETTINGS_REMINDERS: 'reminders',
  SETTINGS_QUOTA_INFO: 'quotaInfo',
  SETTINGS_SYNC_FOLDERS: 'syncFolders',
  SETTINGS_CHANGE_PASSWORD: 'changePassword',
  SETTINGS_APP_PASSWORDS: 'appPasswords',
  SETTINGS_CERTIFICATES: 'certificates',
  SETTINGS_DEVICES: 'devices',
  SETTINGS_CLICK2CALL: 'click2Call',
  /** Newer look only. */
  SETTINGS_OSTREL_AI: 'ostrelAi',
  SETTINGS_SECURITY: 'securitySettings',
} as const;

/**
 * The union of the values, not of the keys. `as const` keeps them literal; without it this would
 * be plain `string`. `mailOptions` stands under two keys but counts once, and a page added to the
 * table joins the type by itself.
 */
export type SettingsPage = (typeof settingsPages)[keyof typeof settingsPages];
