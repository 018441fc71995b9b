/** The signed-in user's account, settings and devices. */
export const enums = {
  'mobile.DeviceStatus': [
    'OK',
    'DeviceNotProvisioned',
    'DeviceWipeInitiated',
    'DeviceWipeInProgress',
    'DeviceWipeFinished',
    'DeviceConnected',
    'DeviceDisconnected',
    'AccountOnlyWipeInitiated',
    'AccountOnlyWipeInProgress',
    'AccountOnlyWipeFinished',
  ],
  'mobile.FolderIcon': ['FIMail', 'FIContact', 'FICalendar', 'FITodo', 'FIJournal', 'FINote', 'FIInbox', 'FIDeleted'],
  'mobile.SyncMethod': ['ServerWins', 'ClientWins'],
  'mobile.ProtocolType': ['protocolASync', 'protocolWPX'],
} as const;

export const records = {
  /** A folder as a device synchronises it; `SyncFolder` is a folder as offered for synchronisation. */
  MobileSyncFolder: {
    folderName: 'string',
    folderTypeIcon: 'mobile.FolderIcon',
    lastSyncDate: 'json',
    lastSyncDateIso: 'date',
  },
  MobileDevice: {
    protocolType: 'mobile.ProtocolType',
    deviceId: 'string',
    protocolVersion: 'string',
    registrationDate: 'json',
    registrationDateIso: 'date',
    lastSyncDate: 'json',
    lastSyncDateIso: 'date',
    folderList: 'MobileSyncFolder[]',
    status: 'mobile.DeviceStatus',
    method: 'mobile.SyncMethod',
    remoteHost: 'string',
    os: 'string',
    platform: 'string',
    deviceIcon: 'string',
  },
  Image: { url: 'string', id: 'string' },
  UserInfo: {
    id: 'string',
    loginName: 'string',
    fullName: 'string',
    emails: 'string[]',
    preferredAddress: 'string',
    replyToAddress: 'string',
  },
  OutOfOfficeSettings: {
    isEnabled: 'boolean',
    text: 'string',
    isTimeRangeEnabled: 'boolean',
    timeRangeStart: 'date',
    timeRangeEnd: 'date',
  },
  SpamSettings: {
    isEnabled: 'boolean',
    whiteListContacts: 'boolean',
    autoupdateWhiteList: 'boolean',
    whiteList: 'string[]',
  },
  /** `creationDate` in seconds since 1970; 0 for a password that the client adds. */
  AppPassword: { description: 'string', creationDate: 'int', password: 'string' },
  /** Limits of 0 or less mean no limit; space in bytes. */
  QuotaInfo: {
    messagesLimit: 'int',
    messagesUsed: 'int',
    spaceLimit: 'int',
    spaceUsed: 'int',
    percentLimitForWarning: 'int',
  },
  PasswordPolicy: { isEnabled: 'boolean', minLength: 'int' },
} as const;

export const methods = {
  'Session.canUserChangePassword': { input: {}, output: { isEligible: 'boolean' } },
  'Session.getAvailableTimeZones': { input: {}, output: { zones: 'string[]' } },
  'Session.getAvailableTimeZonesIncludeUnixZones': { input: {}, output: { zones: 'string[]' } },
  'Session.getAvailableLanguages': { input: {}, output: { languages: 'LangDescription[]' } },
  'Session.getOutOfOffice': { input: {}, output: { settings: 'OutOfOfficeSettings' } },
  'Session.getQuotaInformation': { input: {}, output: { quotaInfo: 'QuotaInfo' } },
  /** `query` names each setting by its path: "webmail.lang" is ["webmail", "lang"]. */
  'Session.getSettings': { input: { query: 'string[][]' }, output: { settings: 'object' } },
  'Session.getSpamSettings': { input: {}, output: { settings: 'SpamSettings' } },
  'Session.getAppPasswords': { input: {}, output: { appPasswords: 'AppPassword[]' } },
  'Session.getUserVoiceUrl': { input: {}, output: { accessUrl: 'string' } },
  'Session.login': {
    input: { userName: 'string', password: 'string', application: 'ApiApplication' },
    output: { token: 'string' },
  },
  'Session.logout': { input: {}, output: { redirectUrl: 'string?' } },
  'Session.setOutOfOffice': { input: { settings: 'OutOfOfficeSettings' }, output: {} },
  'Session.setPassword': { input: { currentPassword: 'string', newPassword: 'string' }, output: {} },
  /** `settings` holds only the branches that changed; the others stay as stored. */
  'Session.setSettings': { input: { settings: 'object' }, output: {} },
  'Session.setSpamSettings': { input: { settings: 'SpamSettings' }, output: {} },
  'Session.setAppPasswords': { input: { appPasswords: 'AppPassword[]' }, output: {} },
  'Session.setUserInfo': { input: { userDetails: 'UserInfo' }, output: {} },
  'Session.whoAmI': { input: {}, output: { userDetails: 'UserInfo' } },
  'Session.getMobileDeviceList': {
    input: { query: 'SearchQuery?' },
    output: { list: 'MobileDevice[]', totalItems: 'int' },
  },
  'Session.removeMobileDevice': { input: { deviceId: 'string' }, output: {} },
  'Session.wipeMobileDevice': { input: { deviceId: 'string', password: 'string' }, output: {} },
  'Session.wipeMobileAccount': { input: { deviceId: 'string', password: 'string' }, output: {} },
  'Session.cancelWipeMobileDevice': { input: { deviceId: 'string' }, output: {} },
  'Session.getSignatureImageList': { input: {}, output: { list: 'Image[]' } },
  'Session.addSignatureImage': { input: { ids: 'string[]' }, output: { errors: 'Error[]?', result: 'Image[]' } },
  'Session.removeSignatureImage': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Session.recoverUserTwoFASecret': { input: {}, output: { status: 'jsonapi.TwoFARecoveryRequestStatus' } },
  /** `status` false: `performStatus` says why, and there is no secret. */
  'Session.setupUserTwoFA': {
    input: {},
    output: {
      status: 'boolean',
      secretKey: 'string?',
      primaryEMailAddress: 'string?',
      performStatus: 'jsonapi.TwoFAPerformStatus?',
    },
  },
  'Session.isTwoFAEnabled': {
    input: { storedToken: 'string' },
    output: {
      twoFAEnabled: 'boolean',
      twoFAEnforced: 'boolean',
      twoFAExpirationDays: 'int',
      performStatus: 'jsonapi.TwoFAPerformStatus',
    },
  },
  'Session.submitUserTwoFA': {
    input: { token: 'string', primaryEMailAddress: 'string' },
    output: { status: 'jsonapi.TwoFAAuthenticationStatus', noOfAttempts: 'int', tokenToCaller: 'string?' },
  },
  'Session.authenticateUserTwoFA': {
    input: { token: 'string' },
    output: {
      status: 'jsonapi.TwoFAAuthenticationStatus',
      noOfAttempts: 'int',
      shouldWaitFor: 'number?',
      tokenToCaller: 'string?',
    },
  },
} as const;
