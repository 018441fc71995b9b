/*
 * Builds the data with which an account starts, chosen by its login alone. Most logins get plain
 * defaults; a few stand for a special case, such as a denied sign-in, a second factor or another
 * language. Anna's data also has a quota, a signature and settings for single folders. The parts
 * are put together by `accountData`, which passes language and user kind on to the settings.
 */
import { themesOf } from '../../app/web/webmail/styles/themes.ts';
import { SIGNATURE_IMAGE } from '../api/signatureImages.ts';
import type { Account, AccountData, SecondFactor } from '../world/account.ts';
import { folderId } from '../world/ids.ts';
import type { World } from '../world/world.ts';
import { isAnna, PASSWORD } from './people.ts';

/** The initial login, settings and quota of a user. */
export function accountData(account: Account, world: World): AccountData {
  // Besides the quota, this decides on sorting, filters and signature. It also turns
  // `usedLoginPassword` off, in accord with `seedStore`, where Anna's certificates don't open with
  // her login.
  const hasAnnasData = isAnna(account.login);
  // The login "lang-de" gives "de". `\w` matches no hyphen, so "lang-pt-br" doesn't match at all
  // and falls back to "en", like any ordinary login.
  const language = /^lang-(\w+)$/.exec(account.login)?.[1] ?? 'en';
  return {
    password: PASSWORD,
    isDenied: account.login === 'denied',
    secondFactor: secondFactorOf(account),
    preferredAddress: '',
    replyToAddress: '',
    settings: { webmail: webmailSettings(account, world, language, hasAnnasData), shared: { webassist: true } },
    // 82 % of two gigabytes, most of it older than what the mailbox shows
    quota: hasAnnasData ? { limit: 2_000_000_000, elsewhere: 1_634_000_000 } : { limit: 0, elsewhere: 0 },
  };
}

/** One user has an authenticator app already, another one is asked to set it up. */
function secondFactorOf({ login }: Account): SecondFactor | undefined {
  // Undefined means that the user has no second factor at all, unlike "enrol", who has one that
  // isn't set up yet.
  if (login !== 'code' && login !== 'enrol') return undefined;
  const isEnrolled = login === 'code';
  // Authenticator apps expect keys in Base32, so a replacement may use only the letters A to Z and
  // the digits 2 to 7.
  const key = isEnrolled ? 'NORTHERN2LIGHTS3OVER4THE5HARBOUR' : 'QUAY7GARDEN2LIBRARY3BRIDGE4TOWER';
  const recoveryAddress = isEnrolled ? 'oskar@south.example' : '';
  return { key, isEnrolled, isEnforced: true, recoveryAddress, failures: 0, closedUntil: 0 };
}

function webmailSettings(account: Account, world: World, language: string, hasAnnasData: boolean) {
  // Folder ids contain the domain and the login, so they have to be built for each account and
  // can't be constants.
  const own = (segment: string) => folderId(world.domain, account.login, segment);
  // English alone gets a region: "en" becomes "en-us", while "de" stays "de". Language, date and
  // time formats share this value; the first day of the week is 0 for English and 1 otherwise.
  const locale = language === 'en' ? 'en-us' : language;
  return {
    webmailVersion: 3,
    darkMode: 0,
    userStyle: themesOf('newer')[0].file,
    lang: language,
    langExtension: locale,
    dateFormat: locale,
    timeFormat: locale,
    firstWeekDay: language === 'en' ? 0 : 1,
    timeZone: world.timeZone,
    emailPreviewPlace: 'right',
    pageSize: 50,
    selectFirstEmail: true,
    showMailListBody: true,
    mailMarkAsRead: true,
    mailMarkAsReadDelay: 1000,
    mailImgAllowRemote: false,
    mailFoldersSort: hasAnnasData
      ? [
          { id: own('suppliers'), columnName: 'subject', direction: 'Asc', address: 'from', columnList: ['to'] },
          {
            id: own('projects'),
            columnName: 'receiveDate',
            direction: 'Desc',
            address: 'from',
            columnList: ['to', 'size'],
          },
        ]
      : [],
    mailFoldersFilters: hasAnnasData ? [{ id: own('invoices'), columnList: ['hasAttachment'] }] : [],
    mailSignature: hasAnnasData ? SIGNATURE : '',
    readReceipt: false,
    deliveryReceipt: false,
    defaultFontFamily: '',
    defaultFontSize: '13px',
    calendarViewType: 'weekView',
    countOfVisibleWeeks: 5,
    remainder: { isAllDay: false, isSet: true, minutesBeforeStart: 15, daysBeforeStart: 1, travelMinutes: 0 },
    microsoftCalendars: [],
    reminderEnabled: true,
    reminderSoundEnabled: true,
    showMailNotifications: true,
    showEventsNotifications: true,
    im: { enabled: true, soundEnabled: true, notifications: true, filter: 'all', infoMessage: true },
    click2call: { defaultLine: '', showDialog: true },
    smime: { mailAlwaysSign: false, mailDisplayDecrypted: false, usedLoginPassword: !hasAnnasData },
    ostrelEnabled: 1,
    ostrelIntroShownAt: 0,
    ostrelPromoBannerDismissedAt: 0,
  };
}

/**
 * Declared below its use, which works because it is read only when `accountData` runs. A call
 * while this module is still loading would throw.
 */
const SIGNATURE = `<div>Anna Berg<br>Project lead, Harbour Library<br><br><img src="${SIGNATURE_IMAGE}" alt="North" width="120" height="36"><br><span style="color: #5d6779;">North · Quay 7 · +47 55 00 12 34</span></div>`;
