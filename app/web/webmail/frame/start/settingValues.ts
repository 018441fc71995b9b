import type * as api from '../../api/catalogue/types.ts';
import type { SignatureImage } from './signatureImages.ts';

/**
 * The user's settings by their keys, with the types in which the server stores them. A key that the server never sent
 * reads as null, so code that reads a setting needs a default.
 */
export interface SettingValues {
  'webmail.calendarViewType': string;
  'webmail.click2call.defaultLine': string;
  'webmail.click2call.showDialog': boolean;
  'webmail.countOfVisibleWeeks': number;
  'webmail.darkMode': boolean | number;
  'webmail.dateFormat': string;
  'webmail.defaultFontFamily': string;
  'webmail.defaultFontSize': string;
  'webmail.deliveryReceipt': boolean;
  'webmail.ostrelEnabled': boolean | number;
  'webmail.ostrelIntroShownAt': unknown;
  'webmail.ostrelPromoBannerDismissed': boolean | number;
  'webmail.ostrelPromoBannerDismissedAt': unknown;
  'webmail.emailPreviewPlace': string;
  'webmail.firstWeekDay': number;
  'webmail.im.enabled': boolean;
  'webmail.im.filter': unknown;
  'webmail.im.infoMessage': boolean;
  'webmail.im.notifications': boolean;
  'webmail.im.soundEnabled': boolean;
  'webmail.lang': string;
  'webmail.langExtension': string;
  'webmail.mailFoldersFilters': unknown;
  'webmail.mailFoldersSort': unknown;
  'webmail.mailImgAllowRemote': boolean;
  'webmail.mailMarkAsRead': boolean;
  /** Milliseconds. */
  'webmail.mailMarkAsReadDelay': number;
  /** HTML; its images have the addresses at which the client shows them. */
  'webmail.mailSignature': string;
  'webmail.microsoftCalendars': unknown;
  'webmail.outOfOfficeDisableDialog': { show?: boolean; fingerprint?: number };
  'webmail.pageSize': number;
  'webmail.readReceipt': boolean;
  'webmail.remainder.daysBeforeStart': number;
  'webmail.remainder.isAllDay': boolean;
  'webmail.remainder.isSet': boolean;
  'webmail.remainder.minutesBeforeStart': number;
  'webmail.remainder.travelMinutes': number;
  'webmail.reminderEnabled': boolean;
  'webmail.reminderSoundEnabled': boolean;
  'webmail.selectFirstEmail': boolean;
  'webmail.showEventsNotifications': boolean;
  'webmail.showMailListBody': boolean;
  'webmail.showMailNotifications': boolean;
  'webmail.smime.mailAlwaysSign': boolean;
  'webmail.smime.mailDisplayDecrypted': boolean;
  'webmail.smime.usedLoginPassword': boolean;
  'webmail.timeFormat': string;
  'webmail.timeZone': string;
  /** The file of the theme. */
  'webmail.userStyle': string;
  /** 2 is the older look. */
  'webmail.webmailVersion': number;
  outOfOffice: api.OutOfOfficeSettings;
  'userDetails.preferredAddress': string;
  'userDetails.replyToAddress': string;
  mailSignatureImages: SignatureImage[];
}

export type SettingValue<K> = K extends keyof SettingValues ? SettingValues[K] | null : unknown;

export type SettingsOf<K extends readonly string[]> = { -readonly [I in keyof K]: SettingValue<K[I]> };
