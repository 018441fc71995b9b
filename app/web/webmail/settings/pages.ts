// The settings. This file lists the pages with their menu entries; each page is a folder with two files: its controller
// reads and saves the values (`AbstractSettingsController` has an example), its panel shows them, built of `sections.ts`
// and `SettingsRows.ts`. `SettingsController` opens a page, and asks before a changed one is left.
//
// A new page needs its id in `frame/application/settingsPages.ts`, and here a line in `LOADERS`, its name in
// `describePages` and a place in `ORDER`, without which the menu doesn't show it.

import { environment } from '../../ui/environment.ts';
import type { SettingsPage } from '../frame/application/settingsPages.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { constants } from '../frame/start/constants.ts';
import { tr } from '../locale/translate.ts';
import type { AbstractSettingsController } from './AbstractSettingsController.ts';

/** Fetches the code of a page, at its first visit. */
export type PageLoader = () => Promise<new () => AbstractSettingsController>;

/** An entry of the settings menu, as a host gets it in `modifySettingsPanelsList`. */
export interface PageEntry {
  /** The page's id in addresses. */
  itemId: string;
  text: string;
  /** Newer look: without an icon the entry is indented. */
  iconCls?: string;
  /** Not in the menu, though its address opens it. */
  hidden?: boolean;
  /** The id of the entry that unfolds this one. */
  group?: string;
  /** An entry without it isn't offered, unless it is a group with a page in it. */
  load?: PageLoader;
}

const LOADERS: Partial<Record<SettingsPage, PageLoader>> = {
  mailOptions: async () => (await import('./mail/MailOptionsController.ts')).MailOptionsController,
  chat: async () => (await import('./chat/ChatController.ts')).ChatController,
  click2Call: async () => (await import('./calls/Click2CallController.ts')).Click2CallController,
  outOfOfficeOptions: async () =>
    (await import('./outOfOffice/OutOfOfficeOptionsController.ts')).OutOfOfficeOptionsController,
  languageTimeOptions: async () =>
    (await import('./language/LanguageTimeOptionsController.ts')).LanguageTimeOptionsController,
  reminders: async () => (await import('./notifications/RemindersController.ts')).RemindersController,
  delegation: async () => (await import('./delegation/DelegationController.ts')).DelegationController,
  spam: async () => (await import('./spam/SpamController.ts')).SpamController,
  filterSettings: async () => (await import('./filters/FilterSettingsController.ts')).FilterSettingsController,
  syncFolders: async () => (await import('./syncFolders/SyncFoldersController.ts')).SyncFoldersController,
  microsoftAccount: async () =>
    (await import('./microsoftAccount/MicrosoftAccountController.ts')).MicrosoftAccountController,
  ostrelAi: async () => (await import('./assistant/OstrelAiController.ts')).OstrelAiController,
  changePassword: async () => (await import('./password/ChangePasswordController.ts')).ChangePasswordController,
  appPasswords: async () => (await import('./appPasswords/AppPasswordsController.ts')).AppPasswordsController,
  twoFASetup: async () => (await import('./twoFactor/TwoFASetupController.ts')).TwoFASetupController,
  certificates: async () => (await import('./certificates/CertificatesController.ts')).CertificatesController,
  devices: async () => (await import('./devices/DevicesController.ts')).DevicesController,
  quotaInfo: async () => (await import('./quota/QuotaInfoController.ts')).QuotaInfoController,
};

export const SECURITY_GROUP: SettingsPage = 'securitySettings';

// biome-ignore format: a row for each look
const ORDER: Record<typeof environment.look, readonly SettingsPage[]> = {
  older: [
    'mailOptions', 'chat', 'outOfOfficeOptions', 'delegation', 'spam', 'filterSettings', 'languageTimeOptions',
    'reminders', 'quotaInfo', 'syncFolders', 'changePassword', 'appPasswords', 'certificates', 'devices', 'click2Call',
    'twoFASetup', 'microsoftAccount',
  ],
  newer: [
    'chat', 'mailOptions', 'delegation', 'filterSettings', 'syncFolders', 'languageTimeOptions', 'reminders',
    'microsoftAccount', 'quotaInfo', 'outOfOfficeOptions', 'devices', 'spam', 'securitySettings', 'twoFASetup',
    'appPasswords', 'changePassword', 'certificates', 'click2Call', 'ostrelAi',
  ],
};

function describePages(): Record<SettingsPage, Omit<PageEntry, 'itemId' | 'load'>> {
  const isNewer = environment.look === 'newer';
  const group = isNewer ? SECURITY_GROUP : undefined;
  return {
    mailOptions: { text: tr('Email', 'settings'), iconCls: 'mail-icon' },
    chat: { text: tr('Chat', 'settings'), iconCls: 'chat-icon', hidden: !constants.IS_INSTANT_MESSAGING_ENABLED },
    outOfOfficeOptions: { text: tr('Out of Office', 'settings'), iconCls: 'outOfOffice-icon' },
    delegation: {
      text: tr('Delegation', 'settings', { t_comment: 'name of a page: who may act for the user' }),
      iconCls: 'delegation-icon',
    },
    spam: { text: isNewer ? tr('Spam settings', 'settings') : tr('Spam', 'settings'), iconCls: 'spam-icon' },
    filterSettings: {
      text: tr('Filters', 'settings', { t_comment: 'name of a page: rules for incoming mails' }),
      iconCls: 'filters-icon',
    },
    languageTimeOptions: {
      text: isNewer ? tr('Language & Timezone', 'settings') : tr('Language & Region', 'settings'),
      iconCls: 'language-icon',
    },
    reminders: { text: tr('Notifications', 'settings'), iconCls: 'notifications-icon' },
    quotaInfo: { text: tr('My Quota', 'settings'), iconCls: 'quota-icon' },
    syncFolders: { text: tr('Folders to Sync', 'settings'), iconCls: 'folderSync-icon' },
    devices: { text: tr('Mobile Devices', 'settings'), iconCls: 'mobileDevices-icon' },
    microsoftAccount: { text: tr('Microsoft Account', 'settings'), iconCls: 'microsoft-icon' },
    securitySettings: { text: tr('Security', 'settings'), iconCls: 'security-icon' },
    twoFASetup: { text: tr('2FA Setup', 'settings'), group },
    appPasswords: { text: tr('App Passwords', 'settings'), group },
    changePassword: { text: tr('Password Change', 'settings'), group },
    certificates: { text: tr('Secure Messages', 'settings'), group },
    click2Call: { text: tr('Click to Call', 'settings'), iconCls: 'call', hidden: !constants.IS_FONVEL_INTEGRATED },
    // shown by `SettingsMenu.showEntry` once the server has said that the user has an assistant
    ostrelAi: { text: tr('Ostrel AI', 'settings'), iconCls: 'ostrelAi-icon', hidden: true },
  };
}

/** The entries of the menu in the order of the present look, with the host's changes. */
export function pageEntries(): PageEntry[] {
  const pages = describePages();
  const entries = appInterface.modifySettingsPanelsList<PageEntry>(
    ORDER[environment.look].map((itemId) => ({ itemId, ...pages[itemId], load: LOADERS[itemId] })),
  );
  return entries.filter(({ itemId, load }) => load || entries.some((other) => other.group === itemId && other.load));
}
